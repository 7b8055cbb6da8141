import { native } from 'platform/native';

const MARK = 'data-back';

/** Whether the screen is where the user is: its place is on display, and no layer or presented screen lies over it. */
function isInPlay(screen: Element): boolean {
  // The screen itself may still be hidden by one that is on its way out.
  return Boolean(screen.parentElement?.checkVisibility()) && !screen.closest('[inert]');
}

/**
 * The device's back button. A handler belongs to the element of its screen: it acts only while the user is there, and
 * goes with the element. With no such handler left, a press closes the app.
 */
export class BackButtonController2 {
  private static instance?: BackButtonController2;

  private readonly handlers = new WeakMap<Element, () => void>();
  private leaveDocument?: () => void;

  constructor() {
    if (BackButtonController2.instance) {
      throw new Error('Instantiation failed: Use BackButtonController2.sharedInstence() instead of new.');
    }
    BackButtonController2.instance = this;
  }

  static sharedInstence(): BackButtonController2 {
    return BackButtonController2.instance ?? new BackButtonController2();
  }

  /** The callback takes the user away from the screen. Something new is covering the page, so its keyboard is closed. */
  push(callback: () => void, screen: HTMLElement): void {
    this.toggle(true, callback, screen);
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement && !screen.contains(activeElement)) activeElement.blur();
  }

  /** For what opens and closes within a screen: while it is open, a press closes it. Call it as often as you like. */
  toggle(isOpen: boolean, close: () => void, part: HTMLElement): void {
    this.handlers.set(part, close);
    part.toggleAttribute(MARK, isOpen);
  }

  /** Pushes the handler that `popToDocument` runs. */
  pushDocument(callback: () => void, screen: HTMLElement): void {
    this.leaveDocument = callback;
    this.push(callback, screen);
  }

  /** Leaves the open document, whatever it has stacked. */
  popToDocument(): void {
    this.leaveDocument?.();
  }

  /** For a screen that begins to leave: the next press is meant for what it reveals. */
  remove(screen: HTMLElement): void {
    screen.removeAttribute(MARK);
  }

  /** A press of the button. */
  pop(): void {
    // The page holds a screen after the ones that it covers, and inside the one that it is a part of.
    const screen = [...document.querySelectorAll(`[${MARK}]`)].findLast(isInPlay);
    if (screen) this.handlers.get(screen)?.();
    else native.bridge?.exitApp?.();
  }
}
