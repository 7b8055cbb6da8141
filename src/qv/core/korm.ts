import { toModuleId } from 'platform/module-id';
import { $ } from 'platform/page';
import { Modules } from 'qv/core/modules';
import { register } from 'qv/utils/register';
import { XmlUtil } from 'qv/utils/xml-util';

type Instances = Record<string, unknown>;

/** The built objects by their `instanceId`, and the page element of the root. */
export type InstanceMap<Named extends object = Instances> = Named & { el: HTMLElement };

const XML_DECLARATION = '<?xml version="1.0"?>\n';
/** What outside text can still bring in that no XML may hold: an escaped null, and the two non-characters. */
const NOT_XML = /&#0;|[\uFFFE\uFFFF]/g;
const HTML_NAMESPACE = 'http://www.w3.org/1999/xhtml';
const SVG_NAMESPACE = 'http://www.w3.org/2000/svg';
const PLAIN_TYPES = ['Object', 'Array', 'String', 'Number'];
const PRIMITIVE_TYPES = ['String', 'Number'];
const NAMEABLE_TAGS = ['qv_Class', 'qv_Object', 'qv_Array'];

/** Object-building markup: XML that describes class instances, objects, lists and values amid ordinary HTML. */
export const KORM = {
  /** Builds everything that the markup describes. The classes that it names must be loaded. */
  instantiate<Named extends object = Instances>(markup: string): InstanceMap<Named> {
    const instances: Instances = {};
    const root = build(parse(markup), instances);
    instances.el = root instanceof Element ? root : memberOf(root, 'el');
    return instances as InstanceMap<Named>;
  },
};

function parse(markup: string): Element {
  let text = XmlUtil.sanitize(markup).replace(NOT_XML, '');
  if (text && !text.startsWith('<?xml')) text = XML_DECLARATION + text;
  try {
    return XmlUtil.parse(text).documentElement;
  } catch (cause) {
    console.error(`KORM Error. Invalid XML.\n${text}`);
    throw new Error('KORM Error. Invalid XML.', { cause });
  }
}

function memberOf(value: unknown, name: string): unknown {
  return typeof value === 'object' && value !== null ? Reflect.get(value, name) : undefined;
}

function childrenNamed(element: Element, tagName: string): Element[] {
  return [...element.children].filter((child) => child.tagName === tagName);
}

function build(element: Element, instances: Instances): unknown {
  const result = create(element, instances);
  for (const { textContent } of childrenNamed(element, 'qv_script')) {
    // Markup comes from the app's own templates, which escape outside text.
    if (textContent) new Function(textContent).call(result);
  }
  const id = element.getAttribute('instanceId');
  if (id && NAMEABLE_TAGS.includes(element.tagName)) instances[id] = result;
  return result;
}

function create(element: Element, instances: Instances): unknown {
  switch (element.tagName) {
    case 'qv_Class': {
      const instance = construct(element, instances);
      return instance && populate(instance, element, instances);
    }
    case 'qv_Object':
      return populate({}, element, instances);
    case 'qv_Array':
      return buildChildren(element, instances);
    case 'qv_Number':
      return Number.parseFloat(element.textContent);
    case 'qv_String':
      return element.textContent;
    default:
      return createPageElement(element, instances);
  }
}

function buildChildren(element: Element, instances: Instances): unknown[] {
  return [...element.children].filter((child) => child.tagName !== 'qv_script').map((child) => build(child, instances));
}

function construct(element: Element, instances: Instances): object | null {
  const className = element.getAttribute('className') ?? '';
  const id = toModuleId(className);
  if (!Modules.has(id)) {
    throw (
      `KORM Error: Tried to require '${id}' but failed\n` +
      `The KORM class name provided was '${className}'\nVerify that this class name is correct`
    );
  }
  const Class = Modules.get(id);
  if (Class === null) {
    console.error(`KORM Error. Class does not exist: ${className}.\n`);
    return null;
  }
  if (typeof Class !== 'function') {
    throw new Error(`KORM fetched '${id}' but that script did not return anything. KORM expects modular code.`);
  }
  const [args] = childrenNamed(element, 'qv_arguments');
  return Reflect.construct(Class, args ? buildChildren(args, instances) : []);
}

function populate(target: object, element: Element, instances: Instances): object {
  for (const { localName, value } of element.attributes) {
    const isDirective = localName === 'instanceId' || (localName === 'className' && element.tagName === 'qv_Class');
    if (!isDirective) Reflect.set(target, localName, value);
  }
  for (const child of [...element.children]) {
    if (child.tagName === 'qv_property') setProperty(target, child, instances);
    else if (child.tagName !== 'qv_arguments' && child.tagName !== 'qv_script') build(child, instances);
  }
  const validate = memberOf(target, 'validate');
  if (typeof validate === 'function') validate.call(target);
  return target;
}

/** A property that gives no value, such as one filled from an empty field, leaves the member at its default. */
function setProperty(target: object, property: Element, instances: Instances): void {
  const value = propertyValue(property, instances);
  if (value === undefined) return;
  const id = property.getAttribute('instanceId');
  if (id && PRIMITIVE_TYPES.includes(property.getAttribute('type') ?? '')) {
    console.error('KORM Error. Instance ID specified for primitive type.');
  } else if (id) {
    instances[id] = value;
  }
  Reflect.set(target, property.getAttribute('name') ?? '', value);
}

function propertyValue(property: Element, instances: Instances): unknown {
  const text = property.getAttribute('value');
  const type = property.getAttribute('type');
  if (text) return type === 'Number' ? Number.parseFloat(text) : text;
  if (!type) return property.firstElementChild ? build(property.firstElementChild, instances) : undefined;

  const isPlain = PLAIN_TYPES.includes(type);
  const holder = property.ownerDocument.createElement(isPlain ? `qv_${type}` : 'qv_Class');
  if (!isPlain) holder.setAttribute('className', type);
  holder.append(...property.childNodes);
  return build(holder, instances);
}

function createPageElement(source: Element, instances: Instances): Element {
  const namespace = source.namespaceURI ?? (source.closest('svg') ? SVG_NAMESPACE : HTML_NAMESPACE);
  const element = document.createElementNS(namespace, source.tagName);
  for (const { name, value } of source.attributes) element.setAttribute(name, value);
  for (const node of [...source.childNodes]) {
    if (node instanceof Text) element.append(node.data);
    else if (node instanceof Element && node.tagName !== 'qv_script') append(element, build(node, instances));
  }
  return element;
}

function append(parent: Element, built: unknown): void {
  const content = memberOf(built, 'el') ?? built;
  if (content instanceof Node) parent.append(content);
  else if (content instanceof $)
    parent.append(
      ...$(content)
        .toArray()
        .filter((node) => node instanceof Node),
    );
  else if (typeof content === 'string' || typeof content === 'number') parent.append(String(content));
}

register('qv.core.KORM', KORM);
