/** Ends an event here: no further handler hears of it, and the browser does not act on it. */
export function swallowEvent(event: Pick<Event, 'preventDefault' | 'stopImmediatePropagation'>): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
