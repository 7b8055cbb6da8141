// The app as a person finds their way around it. Needs only a page, so scripts can use it as well as journeys.
import type { Locator, Page } from '@playwright/test';
import samples from '../../src/generated/samples.json' with { type: 'json' };

export interface StartOptions {
  /** The start page's address. */
  url?: string;
  skin?: 'light' | 'dark';
  /** Starts as a new user does, with the tour. */
  tour?: boolean;
  /** Shows ROVEN documents in the classic view. */
  rovenV1?: boolean;
}

const START_TIMEOUT_MS = 90_000;
const WHEEL_STEP = 60;
const SWEEP_STEPS = 15;

export class App {
  readonly manager: Locator;
  /** The navigation controller of the open document's view. */
  readonly document: Locator;
  readonly alert: Locator;

  constructor(readonly page: Page) {
    this.manager = page.locator('.manager-view-controller');
    this.document = page.locator('.widget-navigation-controller');
    this.alert = page.getByRole('alertdialog');
  }

  /** Loads the app and waits for its first screen. The options hold for reloads too, until the app stores others. */
  async start({ url = '/', skin = 'light', tour = false, rovenV1 = false }: StartOptions = {}): Promise<void> {
    const stored = {
      OrlaniDeveloperOptions: { theme: skin === 'dark' ? 'black' : null, rovenV1 },
      OrlaniTourManager: { lastTourTaken: tour ? 0 : 1 },
    };
    await this.page.addInitScript((records) => {
      if (window !== top || !location.host) return;
      for (const [key, record] of Object.entries(records)) localStorage[key] ??= JSON.stringify(record);
    }, stored);
    await this.page.goto(url, { timeout: START_TIMEOUT_MS });
    await this.started();
  }

  async reload(): Promise<void> {
    await this.page.reload({ timeout: START_TIMEOUT_MS });
    await this.started();
  }

  /** Waits until the root navigation holds one screen, nothing slides or fades any more, and what has left is gone. */
  async settled(): Promise<void> {
    await this.page.waitForFunction(() => {
      const screens = document.querySelectorAll('#holder > * > .navigation-contents > .navigation-view');
      // The app hears of a movement's end after the last picture, and takes the styles and the leaving screen off then.
      const unfinished = document.querySelector('[style*="transition:"], .pop.out');
      const moving = document
        .getAnimations()
        .filter(({ playState, effect }) => playState === 'running' && effect?.getTiming().iterations !== Infinity);
      return screens.length === 1 && !unfinished && moving.length === 0;
    });
  }

  /** Brings the manager up, from any screen that has a button for it. */
  async showManager(): Promise<void> {
    await this.settled();
    if (!(await this.manager.isVisible())) await this.page.locator('.part-action-show-manager:visible').click();
  }

  async showTab(name: 'Gallery' | 'Favorites' | 'Connect' | 'Downloads'): Promise<void> {
    await this.showManager();
    await this.manager.getByRole('tab', { name }).click();
    await this.settled();
  }

  async openSettings(): Promise<void> {
    await this.showTab('Gallery');
    await this.manager.locator('.part-action-settings:visible').click();
    await this.settled();
  }

  /** Opens a document of the Gallery by its title, and waits for its view. `nth` chooses among namesakes. */
  async openDocument(title: string, nth = 0): Promise<void> {
    await this.showTab('Gallery');
    const row = this.manager.getByText(title, { exact: true }).filter({ visible: true }).nth(nth);
    await this.scrollTo(row);
    await row.click();
    await this.documentShown(title);
  }

  openSample(viewType: 'ROVEN' | 'STRAVEL' | 'GRAVO' | 'KIRVO' | 'DORVAN'): Promise<void> {
    return this.openDocument(sampleTitle(viewType));
  }

  /** Waits until a document's view has arrived and nothing covers it. */
  async documentShown(title: string): Promise<void> {
    await this.document.locator('.part-action-show-manager', { hasText: title }).last().waitFor({ state: 'attached' });
    await this.manager.waitFor({ state: 'hidden' });
    await this.page.locator('.splash-screen').first().waitFor({ state: 'detached' });
    await this.settled();
  }

  /** Chooses an entry of the open document's menu, such as "bookmark" or "sync": in the bar, or else under More. */
  async chooseMenuItem(action: string): Promise<void> {
    const entry = this.page.locator(`.part-action-${action}:visible`);
    if ((await entry.count()) === 0) {
      await this.document.locator('.more-icon:visible').click();
      await this.settled();
    }
    await entry.last().click();
    await this.settled();
  }

  /** Bookmarks the place that the open document shows. */
  async addBookmark(name: string): Promise<void> {
    await this.chooseMenuItem('bookmark');
    await this.press('Add');
    await this.page.locator('.bookmark-text-input:visible').fill(name);
    await this.press('Save');
    // The menu closes only once the engine has told its state.
    await this.page.locator('.new-bookmark-view-controller').waitFor({ state: 'hidden' });
    await this.settled();
  }

  async openBookmark(name: string): Promise<void> {
    await this.chooseMenuItem('bookmark');
    await this.press(name);
  }

  /** Presses these texts, or the buttons of these names, one after the other: with a finger, if the device has touch. */
  async press(...names: string[]): Promise<void> {
    const { page } = this;
    const hasTouch = await page.evaluate(() => navigator.maxTouchPoints > 0);
    for (const name of names) {
      const named = page.getByText(name, { exact: true }).or(page.getByRole('button', { name, exact: true }));
      const target = named.filter({ visible: true }).last();
      await (hasTouch ? target.tap() : target.click());
      await this.settled();
    }
  }

  /** Presses a button of the newest alert, and waits until that has gone. */
  async answerAlert(button: string): Promise<void> {
    const alert = await this.alert.last().elementHandle();
    await this.alert.last().getByRole('button', { name: button, exact: true }).click();
    await alert?.waitForElementState('hidden');
  }

  /** Goes through the Connect tab as far as the sign-in page of a server, by default the app's own. */
  async submitServerAddress(address = new URL(this.page.url()).origin): Promise<void> {
    await this.showTab('Connect');
    const enterprise = this.manager.getByRole('button', { name: 'Connect to Enterprise Server' });
    if (!(await enterprise.isVisible())) await this.manager.getByRole('button', { name: 'Add Account' }).click();
    await enterprise.click();
    await this.manager.getByLabel('Orlani Server').fill(address);
    await this.manager.getByRole('button', { name: 'Submit' }).click();
  }

  /** Types into the passcode screen, once that stands still. */
  async enterPasscode(digits: string): Promise<void> {
    await this.settled();
    await this.page.keyboard.type(digits);
    await this.page.keyboard.press('Enter');
  }

  /** Presses the device's back key, which serves a popover and a presented screen alike. */
  async goBack(): Promise<void> {
    await this.raise('backbutton');
    await this.settled();
  }

  /** Raises one of the device's events. */
  raise(event: 'backbutton' | 'pause' | 'resume'): Promise<unknown> {
    return this.page.evaluate((type) => document.dispatchEvent(new Event(type)), event);
  }

  /** A list makes only the rows that are in sight, so the wheel sweeps it, down and up, until the row is. */
  private async scrollTo(row: Locator): Promise<void> {
    await this.manager.locator('.document-row').filter({ visible: true }).first().waitFor();
    for (let step = 0; step < 4 * SWEEP_STEPS; step++) {
      const isInSight = await row.evaluateAll((rows) =>
        rows.some((element) => {
          const { x, y, height } = element.getBoundingClientRect();
          return element.closest('.table-cell')?.contains(document.elementFromPoint(x, y + height / 2));
        }),
      );
      if (isInSight) return;
      await this.manager.hover();
      await this.page.mouse.wheel(0, Math.floor(step / SWEEP_STEPS) % 2 ? -WHEEL_STEP : WHEEL_STEP);
      await this.page.evaluate(() => new Promise(requestAnimationFrame));
    }
  }

  private started(): Promise<void> {
    return this.page.locator('#splash').waitFor({ state: 'detached', timeout: START_TIMEOUT_MS });
  }
}

/** The title under which the Gallery lists the sample of a view type. */
export function sampleTitle(viewType: string): string {
  const sample = samples.find((candidate) => candidate.viewType === viewType);
  if (!sample) throw new Error(`There is no sample of the view type ${viewType}.`);
  return sample.title;
}
