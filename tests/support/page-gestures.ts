import type { Locator, Page } from '@playwright/test';
import { Hand, type PointerKind } from 'support/hand';

/** A place in an element, in fractions of its size. */
export async function spotIn(element: Locator, across = 0.5, down = 0.5): Promise<{ x: number; y: number }> {
  const box = await element.boundingBox();
  if (!box) throw new Error(`${element} is not visible.`);
  return { x: Math.round(box.x + across * box.width), y: Math.round(box.y + down * box.height) };
}

/** A hand for a journey: a finger on a touch device and the mouse elsewhere, unless `kind` says which. */
export async function handOn(page: Page, kind?: PointerKind): Promise<Hand<Locator>> {
  const session = await page.context().newCDPSession(page);
  const hasTouch = await page.evaluate(() => navigator.maxTouchPoints > 0);
  return new Hand<Locator>(
    {
      send: (command, parameters) => session.send(command, parameters),
      locate: (target) => spotIn(target),
    },
    kind ?? (hasTouch ? 'touch' : 'mouse'),
  );
}
