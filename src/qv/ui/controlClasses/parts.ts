/** The elements with that "data-part-id", be it the root itself or its descendants. */
export function findPart($root: JQuery, partId: string): JQuery {
  const selector = `[data-part-id="${partId}"]`;
  return $root.find(selector).addBack(selector);
}
