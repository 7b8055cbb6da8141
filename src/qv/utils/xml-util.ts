// biome-ignore lint/suspicious/noControlCharactersInRegex: finding control characters is the purpose.
const RESTRICTED_CHARACTERS = /[\u0001-\u0008\u000B\u000C\u000E-\u001F\u007F-\u0084\u0086-\u009F]/g;

/** Reading, building and writing XML documents. */
export const XmlUtil = {
  /** Throws when the text is not well-formed. */
  parse(text: string): XMLDocument {
    const xml = new DOMParser().parseFromString(text, 'text/xml');
    const complaint = xml.querySelector('parsererror');
    if (complaint) throw new Error(`Invalid XML: ${complaint.textContent}`);
    return xml;
  },

  /** Every element of that name, in document order. */
  find(source: XMLDocument | string, tagName: string): Element[] {
    const xml = typeof source === 'string' ? XmlUtil.parse(source) : source;
    return [...xml.getElementsByTagName(tagName)];
  },

  createDocument(rootName: string, namespace = ''): XMLDocument {
    if (!document.implementation?.createDocument) {
      throw new Error('Browser does not support document.implementation.createDocument');
    }
    return document.implementation.createDocument(namespace, rootName);
  },

  /** Adds an element to the document's root, with one attribute for each member of `attributes`. */
  appendNewElement(xml: XMLDocument, name: string, attributes: object = {}): Element {
    const element = xml.createElement(name);
    for (const [attribute, value] of Object.entries(attributes)) element.setAttribute(attribute, String(value));
    return xml.documentElement.appendChild(element);
  },

  serialize(node: Node): string {
    return new XMLSerializer().serializeToString(node);
  },

  /** The text without the control characters that XML restricts. */
  sanitize(text?: string | null): string {
    return text?.replace(RESTRICTED_CHARACTERS, '') ?? '';
  },
};
