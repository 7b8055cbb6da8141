import { type PointerInput, pointerAt } from 'platform/pointer';
import { liesOutside, PRESS_EVENTS } from 'qv/ui/viewClasses/presses';

const MODIFIERS = ['detail', 'ctrlKey', 'altKey', 'shiftKey', 'metaKey'];
const CARRIED_MEMBERS = ['originalEvent', 'touches', 'changedTouches', 'data'];

function zIndexOf(element: Element): number {
  return Number.parseInt(getComputedStyle(element).zIndex, 10);
}

/** Watches the document for what happens around a shown popover. */
export class OutsideInput {
  private readonly pointer = new AbortController();

  /** From now on, the page around the popover does not scroll. */
  constructor(
    private readonly popover: HTMLElement,
    private readonly dismiss: (press: PointerInput) => void,
  ) {
    const options = { capture: true, signal: this.pointer.signal };
    for (const type of PRESS_EVENTS) document.addEventListener(type, (event) => this.markPress(event), options);
    document.addEventListener('wheel', (event) => this.blockWheel(event), { ...options, passive: false });
  }

  /** Listens in the bubble phase, so that whatever was pressed can veto with `qvStopDismiss`. */
  dismissOnPress(): void {
    const onPress = (event: PointerInput) => {
      if (!event.qvStopDismiss && liesOutside(event, this.popover)) this.dismiss(event);
    };
    for (const type of PRESS_EVENTS) document.addEventListener(type, onPress, { signal: this.pointer.signal });
  }

  stop(): void {
    this.pointer.abort();
  }

  private markPress(event: PointerInput): void {
    const { target } = event;
    const foreign = target instanceof Element && target.closest('.popover') !== this.popover;
    // Something without a stacking order of its own may well lie above the popover.
    if (foreign && !(zIndexOf(target) < zIndexOf(this.popover))) event.qvHandledOnCapture = false;
    else if (liesOutside(event, this.popover)) event.qvHandledOnCapture = true;
  }

  private blockWheel(event: WheelEvent): void {
    const onFloatingPanel = event.target instanceof Element && event.target.closest('.popover, .alert');
    if (onFloatingPanel || !liesOutside(event, this.popover)) return;
    event.stopPropagation();
    event.preventDefault();
  }
}

/** Lets the element under a dismissing press have a click. */
export function passClickThrough(press: PointerInput): void {
  const { screenX, screenY, clientX, clientY } = pointerAt(press) ?? press;
  const keys = Object.fromEntries(MODIFIERS.map((name) => [name, Reflect.get(press, name)]));
  const position = { screenX, screenY, clientX, clientY };
  const click = new MouseEvent('click', {
    bubbles: true,
    cancelable: true,
    button: press.button,
    ...position,
    ...keys,
  });
  for (const name of CARRIED_MEMBERS) Reflect.set(click, name, Reflect.get(press, name));
  press.target?.dispatchEvent(Object.assign(click, { applicationEvent: true }));
}
