/** Something that floats above the screens: a popover, an alert, the tour or a lock. */
export interface Layer {
  element: HTMLElement;
  /** Its shade keeps the pointer from all that lies beneath, which then takes no keys either. */
  isModal: boolean;
  /** What Escape does while no other layer lies above. */
  onEscape?: () => void;
}

/** Lowest first. */
const layers: (Layer & { height: number })[] = [];

/**
 * Adds a layer that is in the page already. Returns what takes it off again, as soon as it begins to leave. One that was
 * opened with a key takes the focus, and gives it back.
 */
export function raiseLayer(options: Layer): () => void {
  const opener = document.querySelector<HTMLElement>(':focus-visible:not(input, textarea)');
  const layer = Object.assign(options, { height: heightOf(options.element) });
  if (layers.length === 0) document.addEventListener('keydown', onKeyDown);
  layers.splice(layers.findLastIndex(({ height }) => height <= layer.height) + 1, 0, layer);
  coverPage();
  if (opener && !layer.element.contains(opener)) {
    if (!layer.element.hasAttribute('tabindex')) layer.element.tabIndex = -1;
    layer.element.focus({ preventScroll: true });
  }
  return () => {
    const index = layers.indexOf(layer);
    if (index < 0) return;
    layers.splice(index, 1);
    if (layers.length === 0) document.removeEventListener('keydown', onKeyDown);
    coverPage();
    const isFocusLost = document.activeElement === document.body || layer.element.matches(':focus-within');
    if (isFocusLost) opener?.focus({ preventScroll: true });
  };
}

/** Whether the element is on display and uncovered, so that keys pressed anywhere on the page may be meant for it. */
export function isWithinReach(element: Element): boolean {
  return element.checkVisibility() && !element.closest('[inert]');
}

/** Lets Escape do the same while the focus is inside the frame's page, if that is one of the app's own. */
export function hearEscapeIn(frame: HTMLIFrameElement): void {
  frame.addEventListener('load', () => frame.contentDocument?.addEventListener('keydown', onKeyDown));
}

/** The browser keeps a dialog above all else. */
function heightOf(element: HTMLElement): number {
  if (element instanceof HTMLDialogElement) return Number.POSITIVE_INFINITY;
  return Number.parseInt(getComputedStyle(element).zIndex, 10) || 0;
}

function onKeyDown({ key }: KeyboardEvent): void {
  if (key === 'Escape') layers.at(-1)?.onEscape?.();
}

/**
 * Makes all that lies beneath the topmost modal layer inert, but for the shades and what the device lays above the app.
 * A touch goes through an inert element, so the launch picture would let it reach what it hides.
 */
function coverPage(): void {
  const lowest = layers.findLastIndex(({ isModal }) => isModal);
  for (const child of document.body.children) {
    const index = layers.findLastIndex(({ element }) => child.contains(element));
    const isExempt = index < 0 && child.matches('.notification-shade, dialog, #splash');
    child.toggleAttribute('inert', index < lowest && !isExempt);
  }
}
