/** How long after its nominal end an animation is taken as over, whether or not the page said so. */
const GRACE_MS = 200;

/**
 * Calls back once when the element's own CSS animation or transition has ended. The page reports no end for an element
 * that is hidden or has nothing to change, so a timer stands in. Returns a function that gives up the wait.
 */
export function afterCssEnd(
  element: HTMLElement,
  type: 'animationend' | 'transitionend',
  durationMs: number,
  callback: () => void,
): () => void {
  const timer = setTimeout(finish, durationMs + GRACE_MS);
  element.addEventListener(type, onEnd);
  return cancel;

  function onEnd(event: Event): void {
    if (event.target === element) finish();
  }

  function finish(): void {
    cancel();
    callback();
  }

  function cancel(): void {
    clearTimeout(timer);
    element.removeEventListener(type, onEnd);
  }
}
