import { $ } from 'platform/page';
import { memberOf } from 'qv/utils/member-of';

/** A page element, or a set of them. */
export type ElementSource = HTMLElement | JQuery;

/** Tells the page library's element sets from everything else. */
export function isElementSet(value: unknown): value is JQuery {
  return value instanceof $;
}

/** The value as a set, when it is an element or a set that is not empty. */
export function asElementSet(value: unknown): JQuery | undefined {
  if (value instanceof HTMLElement) return $(value);
  return isElementSet(value) && value.length > 0 ? value : undefined;
}

/** The elements of a view, or the value itself as a set. Anything else is refused with the complaint. */
export function elementsOf(value: unknown, complaint: string): JQuery {
  const $elements = asElementSet(value) ?? asElementSet(memberOf(value, '$el'));
  if (!$elements) throw new TypeError(complaint);
  return $elements;
}

/** The top-level elements of rendered markup, without the white space between them. Never runs as a selector. */
export function parseMarkup(markup: string): JQuery {
  return $('<div>').append($.parseHTML(markup.trim(), document)).children().detach();
}

/** Puts an element where another stands in the page. The old one loses its handlers. */
export function replaceElement($old: JQuery | undefined, $new: JQuery): void {
  if (!$old?.parent().length || $new.has($old[0]).length > 0) return;
  $old.first().before($new);
  $old.remove();
}

/** One group of an element's classes, which is exchanged as a whole and leaves the other classes alone. */
export class ClassGroup {
  private applied = '';

  apply($el: JQuery, classes = ''): void {
    $el.removeClass(this.applied).addClass(classes);
    this.applied = classes;
  }
}

/** Values by the names that follow "data-". */
export type DataAttributes = Record<string, string | number | boolean>;

/** Some of an element's data attributes, which are exchanged as a whole and leave the others alone. */
export class DataAttributeGroup {
  private applied: string[] = [];

  apply($el: JQuery, attributes: DataAttributes = {}): void {
    for (const name of this.applied) $el.removeAttr(`data-${name}`);
    for (const [name, value] of Object.entries(attributes)) $el.attr(`data-${name}`, String(value));
    this.applied = Object.keys(attributes);
  }
}

export const DEFAULT_STATE = 'default';

/** The classes by which the style sheets see a state and the one before it. */
export function stateClasses(state: string, lastState: string): string {
  return `state-${state} last-state-${lastState}`;
}

/** From "tap" or "tap .selector" to a handler, or to the name of one of the view's methods. */
export type EventMap = Record<string, string | ((event: JQuery.TriggeredEvent, ...args: never[]) => unknown)>;

/** Splits the key of an events map: "tap .part-close" names an event and a selector to delegate to. */
export function parseEventKey(key: string): { name: string; selector?: string } {
  const [name, selector] = key.split(' ');
  return { name, selector: selector || undefined };
}
