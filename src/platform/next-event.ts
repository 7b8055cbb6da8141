/** The next event of a type. It listens while capturing, so it also hears a child's events that do not bubble. */
export function nextEvent(target: EventTarget, type: string): Promise<Event> {
  return new Promise((resolve) => target.addEventListener(type, resolve, { capture: true, once: true }));
}
