// Somebody who uses the app at random. The choices come from a seed; what they hit also depends on the machine's pace.
import { setTimeout } from 'node:timers/promises';
import { expect, type Page } from '@playwright/test';
import type { App } from 'support/app';
import { Hand, type Spot, type Travel } from 'support/hand';
import type { Chance } from '../../samples/business/chance';

const LONG_PRESS_MS = 700;
const LONGEST_TRAVEL = 300;
const FLING_SPEED = 3000;
const WIDEST_PINCH = 200;
const PATIENCE_MS = 3000;
/** What only a screen above the home screen shows: itself, or a way back. */
const ABOVE_HOME =
  '.document-view-controller, .popover, .presented-view-controller, .alert, .tour-view, .qv-button.back:visible';
const TEXTS = ['a', 'North', '12', '-.', '(*[\\', ' '];

/** Runs in the page: the centres of the controls and rows that a finger can reach. */
function findControls(): Spot[] {
  const selector = 'button, input, [role], [class*="part-action"], .table-cell, .more-icon';
  return [...document.querySelectorAll(selector)].flatMap((control) => {
    const { left, top, width, height } = control.getBoundingClientRect();
    const [x, y] = [Math.round(left + width / 2), Math.round(top + height / 2)];
    return control.contains(document.elementFromPoint(x, y)) ? { x, y } : [];
  });
}

/** Now and then a busy browser never confirms a touch. This finger then cancels its gesture, and skips the rest of it. */
async function impatientFinger(page: Page): Promise<Hand<Spot>> {
  const session = await page.context().newCDPSession(page);
  const patience = () => setTimeout(PATIENCE_MS, 'lost', { ref: false });
  let isCancelled = false;
  return new Hand<Spot>(
    {
      locate: async (spot) => spot,
      async send(command, parameters) {
        const { type }: { type: string } = parameters;
        if (type === 'touchStart') isCancelled = false;
        if (isCancelled) return;
        if ((await Promise.race([session.send(command, parameters), patience()])) !== 'lost') return;
        isCancelled = true;
        // The browser refuses this when the touch has ended after all.
        const cancel = session.send('Input.dispatchTouchEvent', { type: 'touchCancel', touchPoints: [] });
        await Promise.race([cancel.catch(() => undefined), patience()]);
      },
    },
    'touch',
  );
}

/** Acts on a touch device, and never waits for the app to be ready. */
export class Monkey {
  /** What it has done, oldest first. */
  readonly trail: string[] = [];

  /** Each move, after how often it is chosen. */
  private readonly moves: [weight: number, move: () => Promise<unknown>][] = [
    [30, async () => this.hand.tap(this.note('tap', await this.anyControl()))],
    [28, () => this.hand.tap(this.note('tap', this.anySpot()))],
    [4, async () => this.hand.doubleTap(this.note('double tap', await this.anyControl()))],
    [4, () => this.hand.doubleTap(this.note('double tap', this.anySpot()))],
    [12, () => this.hand.fling(...this.note('fling', this.anyStroke()), FLING_SPEED)],
    [5, () => this.hand.drag(...this.note('drag', this.anyStroke()))],
    [1, () => this.holdAndMove(...this.note('hold and move', this.anyStroke()))],
    [2, () => this.hand.pinch(...this.note('pinch', this.anyPinch()))],
    [2, () => this.page.keyboard.insertText(this.note('type', this.chance.pick(TEXTS)))],
    [6, () => this.app.raise(this.note('raise', 'backbutton'))],
    [2, () => this.pressBack()],
    [4, () => this.page.setViewportSize(this.note('rotate', { width: this.size.height, height: this.size.width }))],
  ];

  private readonly page: Page;

  private constructor(
    private readonly app: App,
    private readonly hand: Hand<Spot>,
    private readonly chance: Chance,
  ) {
    this.page = app.page;
  }

  /** From now on, the app stays on the page when Back closes it. */
  static async on(app: App, chance: Chance): Promise<Monkey> {
    await app.page.evaluate(() => {
      Object(window.orlaniNative?.bridge).exitApp = () => performance.mark('exit');
    });
    return new Monkey(app, await impatientFinger(app.page), chance);
  }

  async play(moveCount: number): Promise<void> {
    const lots = this.moves.flatMap(([weight, move]) => Array.from({ length: weight }, () => move));
    for (let left = moveCount; left > 0; left--) await this.chance.pick(lots)();
  }

  /** Lets the app come to rest, and holds Back to its rule. Answers whether the press has closed the app. */
  async pressBack(): Promise<boolean> {
    await this.app.settled();
    const look = async () => (await this.page.screenshot()).toString('base64');
    const before = await look();
    const hasClosed = await this.page.evaluate(() => {
      performance.clearMarks('exit');
      document.dispatchEvent(new Event('backbutton'));
      return performance.getEntriesByName('exit').length > 0;
    });
    this.note('press Back at rest', { hasClosed });
    if (hasClosed) await expect(this.page.locator(ABOVE_HOME), 'Back closes the app from its root only').toHaveCount(0);
    else await expect.poll(async () => (await look()) === before, 'Back leaves all as it was').toBe(false);
    return hasClosed;
  }

  private get size(): { width: number; height: number } {
    const size = this.page.viewportSize();
    if (!size) throw new Error('The monkey needs a page of a set size.');
    return size;
  }

  private note<Details>(move: string, details: Details): Details {
    this.trail.push(`${move} ${JSON.stringify(details)}`);
    return details;
  }

  private upTo(limit: number): number {
    return Math.floor(this.chance.between(0, limit));
  }

  private anySpot(): Spot {
    return { x: this.upTo(this.size.width), y: this.upTo(this.size.height) };
  }

  private async anyControl(): Promise<Spot> {
    const fallback = this.anySpot();
    return this.chance.pick(await this.page.evaluate(findControls)) ?? fallback;
  }

  private anyStroke(): [Spot, Travel] {
    const distance = this.upTo(2 * LONGEST_TRAVEL) - LONGEST_TRAVEL;
    return [this.anySpot(), { [this.chance.pick(['x', 'y'])]: distance }];
  }

  private anyPinch(): [Spot, number, number] {
    return [this.anySpot(), this.upTo(WIDEST_PINCH), this.upTo(WIDEST_PINCH)];
  }

  private async holdAndMove(spot: Spot, travel: Travel): Promise<void> {
    await this.hand.press(spot);
    await this.hand.hold(LONG_PRESS_MS);
    await this.hand.move(travel, FLING_SPEED);
    await this.hand.release();
  }
}
