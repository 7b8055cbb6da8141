// A touch goes on reporting to the element that it began on, even when that has left the page: a list may replace the row
// under the finger. Whoever follows the touch on the document would never hear of its release, so it is passed on there.

const FOLLOWING_TYPES = ['touchmove', 'touchend', 'touchcancel'] as const;
const PASSIVE = { passive: true };

function passOn(event: TouchEvent): void {
  const { type, target, currentTarget, touches, changedTouches } = event;
  // An element that leaves the page in answer to an event doesn't keep it from the document.
  const reachesDocument = event.composedPath().includes(document);
  if (reachesDocument || target !== currentTarget || event.applicationEvent) return;
  document.dispatchEvent(Object.assign(new Event(type, { cancelable: true }), { touches, changedTouches }));
}

document.addEventListener(
  'touchstart',
  ({ target }) => {
    for (const type of FOLLOWING_TYPES) (target as HTMLElement).addEventListener(type, passOn, PASSIVE);
  },
  { capture: true, ...PASSIVE },
);
