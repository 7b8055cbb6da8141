import { noop } from 'es-toolkit';
import { Hand, type PointerKind, type Spot, type Stage } from 'support/hand';
import { onTestFinished } from 'vitest';
import { cdp } from 'vitest/browser';

export const POINTER_KINDS: PointerKind[] = ['mouse', 'touch'];

/** The first command opens the runner's session with the browser, and one sent meanwhile would overtake it. */
const sessionIsOpen = cdp().send('Browser.getVersion');

const testFrame: Stage<Element> = {
  send: (command, parameters) => sessionIsOpen.then(() => cdp().send(command, parameters)),

  async locate(element) {
    const { x, y, width, height } = element.getBoundingClientRect();
    return { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
  },

  /** Tests run in a frame, which the runner may shift and scale. */
  toWindow({ x, y }: Spot) {
    const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth, innerHeight);
    const scale = frame.width / innerWidth;
    return { x: frame.x + x * scale, y: frame.y + y * scale };
  },
};

/**
 * A hand for one browser test. With 'touch' the page is a touch device until the test ends, so take the hand before
 * building what it is to touch. Journeys use `support/page-gestures`.
 */
export function useHand(kind: PointerKind = 'mouse'): Hand<Element> {
  if (kind === 'touch') {
    Object.assign(window, { ontouchstart: null });
    onTestFinished(async () => {
      Reflect.deleteProperty(window, 'ontouchstart');
      // A finger that a failed test has left down would spoil all later ones. With none down, the browser refuses.
      await cdp().send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] }).catch(noop);
    });
  }
  return new Hand(testFrame, kind);
}
