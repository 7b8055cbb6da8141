// The links that documents write into their texts. The app opens them, and both it and the engine show their labels.

/** A link and the text to show for it. */
export interface LabelledLink {
  label: string;
  href: string;
}

/** `[label](href)`. Either part may hold pairs of its own brackets. None may be open, which keeps the search linear. */
const MARKDOWN_LINK = /\[(?<label>(?:[^[\]\n]|\[[^[\]\n]*\])*)\]\((?<href>(?:[^()\n]|\([^()\n]*\))*)\)/;
const MARKDOWN_LINKS = new RegExp(MARKDOWN_LINK, 'g');
/** Looks for the end first, since it would otherwise do so again for each comma. */
const HYPERLINK_FORMULA = /^HYPERLINK\((?=.*["'|]\)$)["'|](?<href>.*)["'|], ?["'|](?<label>.*)["'|]\)$/;

/** The first Markdown link in a text, or the spreadsheet's HYPERLINK formula that the text is. */
export function findLabelledLink(text: string): LabelledLink | undefined {
  const { label, href } = (MARKDOWN_LINK.exec(text) ?? HYPERLINK_FORMULA.exec(text))?.groups ?? {};
  return href === undefined ? undefined : { label, href };
}

/** A text as it is meant to be read, with its links' labels in place of the links. A link without a label stays. */
export function readableText(text: string): string {
  if (!text.includes('(')) return text;
  const formula = HYPERLINK_FORMULA.exec(text)?.groups;
  if (formula) return formula.label || text;
  return text.replace(MARKDOWN_LINKS, (link, label: string) => label || link);
}
