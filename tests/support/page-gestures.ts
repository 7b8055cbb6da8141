import type { Locator, Page } from '@playwright/test';
import { Hand, type PointerKind } from 'support/hand';

/** A hand for a journey: a finger on a touch device and the mouse elsewhere, unless `kind` says which. */
export async function handOn(page: Page, kind?: PointerKind): Promise<Hand<Locator>> {
  const session = await page.context().newCDPSession(page);
  const hasTouch = await page.evaluate(() => navigator.maxTouchPoints > 0);
  return new Hand<Locator>(
    {
      send: (command, parameters) => session.send(command, parameters),
      async locate(target) {
        const box = await target.boundingBox();
        if (!box) throw new Error(`${target} is not visible.`);
        return { x: Math.round(box.x + box.width / 2), y: Math.round(box.y + box.height / 2) };
      },
    },
    kind ?? (hasTouch ? 'touch' : 'mouse'),
  );
}
