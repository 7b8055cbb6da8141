/*
 * Works through the option screens of an open document: filters, sorting, columns, levels,
 * parameter sets and legends. A test opens a sample or a server document, makes choices by their
 * visible texts, closes the screen, and then checks the grid or a block through the page's scene.
 * `keysOf` reads the grid's rows for most of these checks, and is polled because the view follows
 * a change with some delay. The parameter tests also revise the document on the server, to see
 * whether a derived set follows its original. The tests run for each pairing of device and skin,
 * the one on legends on tablets alone.
 */
import type { Locator } from '@playwright/test';
import type { App } from 'support/app';
import { addAccount, DEVICES, DEVICES_IN_SKINS, expect, openByLink, test } from 'support/journey';
import { watchActions } from 'support/page-engine';
import { handOn } from 'support/page-gestures';
import { sceneAtRest, sceneOf } from 'support/page-scene';
import { rows as prescribers } from '../../samples/gravo-prescriber-info/data';
import { rows as departments } from '../../samples/stravel-retail-operations/data';
import { defaultChoices, generate } from '../../server/parameters';

/**
 * The number of rows at the grid's top level in the STRAVEL sample when nothing is filtered out.
 */
const REGIONS = 14;

/**
 * Screens can lie on top of one another with the same text on several, so the last visible match
 * is taken.
 */
const shown = (locator: Locator) => locator.filter({ visible: true }).last();
const textOf = ({ page }: App, text: string | RegExp) => shown(page.getByText(text, { exact: true }));
/**
 * Matches a part of the row's text, unlike `textOf`, which wants the whole of a given string.
 */
const rowOf = ({ page }: App, text: string) => shown(page.locator('.table-cell', { hasText: text }));

/** Closes an option screen, however deep in it the user is. */
async function close(app: App): Promise<void> {
  // Each step back leaves one screen, and the count is taken afresh until none is visible.
  while (await app.page.locator('.option-screen:visible, .overflow-view-controller:visible').count())
    await app.goBack();
}

/** The texts of the grid's key column, from the top. */
const keysOf = ({ page }: App) => sceneOf(page).named('rowHeaders').getByText(/[a-z]/).texts;

/**
 * The names are pressed in order, so a later one may be on a screen that an earlier one opens.
 */
async function changeFilters(app: App, ...names: string[]): Promise<void> {
  await app.chooseMenuItem('filter');
  await app.press(...names);
  await close(app);
}

async function createSet(app: App): Promise<void> {
  await app.chooseMenuItem('parameters');
  await app.press('Add');
  await app.page.getByPlaceholder('Unnamed Parameter Set').fill('Trade');
  // 'Outfitters' differs from the original's 'Dealers', so the new set has to produce other
  // numbers.
  await app.press('* Channel', 'Outfitters', 'Back', 'Apply');
}

for (const [device, skin] of DEVICES_IN_SKINS) {
  test.describe(`on a ${device}`, () => {
    test.use(DEVICES[device]);
    test.beforeEach(({ app }) => app.start({ skin }));

    test('filters narrow the rows by their rule and switches, and are sent only when changed', async ({
      app,
      page,
    }) => {
      test.slow();
      await app.openSample('STRAVEL');
      // Starts after the sample is open, so that actions sent while loading are not counted.
      const sent = await watchActions(page);
      // Begins a condition and drops it again. It must send nothing, which the count of actions
      // below confirms.
      await changeFilters(app, 'Region', 'Add', 'Cancel');
      await app.chooseMenuItem('filter');
      await app.press('Region', 'Add');
      await app.press('Region', 'Alps', 'Mountain', 'Apply', 'Sales', 'Greater Than', '6');
      // Continues the 6 pressed above: with seven zeros it makes 60,000,000.
      await page.keyboard.type('0000000');
      await app.press('Apply', 'Done');
      await expect(rowOf(app, 'Sales')).toContainText('Greater Than 60,000,000');
      await close(app);
      await expect.poll(keysOf(app)).toEqual(['Mountain']);
      const funnel = app.document.locator('.part-action-filter');
      await expect(funnel).toHaveAttribute('aria-pressed', 'true');
      // One for the two conditions together, and none for the cancelled attempt.
      expect((await sent()).filter(({ action }) => action === 'filter')).toHaveLength(1);

      // Brings back three regions beside Mountain.
      await changeFilters(app, 'Region', 'Any');
      await expect.poll(keysOf(app)).toEqual(['Northwest', 'Pacific', 'Mountain', 'Alps']);
      // Switching the filters off shows all regions, and switching them on again restores the same
      // four: the conditions are kept in between.
      await changeFilters(app, 'Enable Filters');
      await expect.poll(keysOf(app)).toHaveLength(REGIONS);
      await changeFilters(app, 'Enable Filters');
      await expect.poll(keysOf(app)).toHaveLength(4);
      // The same switch one screen deeper, for the Region level. With it off, no filter is in
      // effect and the funnel is released.
      await changeFilters(app, 'Region', 'Enable Filters');
      await expect.poll(keysOf(app)).toHaveLength(REGIONS);
      await expect(funnel).toHaveAttribute('aria-pressed', 'false');
    });

    test('a date filter keeps the rows of that day', async ({ app, page }) => {
      const all = prescribers();
      // Taken from the data itself, so at least one row is sure to match.
      const day = all[100].lastCall;
      await app.openSample('GRAVO');
      await app.chooseMenuItem('filter');
      await app.press('Add', 'Last Call', 'Equal To');
      await shown(page.locator('.date-input')).tap();
      const chooser = page.locator('.host-date-picker');
      await chooser.locator('input').fill(String(day));
      await chooser.getByRole('button', { name: 'OK' }).tap();
      await app.press('Apply', 'Done');
      await close(app);
      const expected = all.filter(({ lastCall }) => lastCall === day).map(({ prescriber }) => prescriber);
      // The first three rows are enough, and if fewer match, both sides are cut to the same
      // length.
      await expect.poll(async () => (await keysOf(app)()).slice(0, 3)).toEqual(expected.slice(0, 3));
    });

    test('sorts by level, then over all levels, and shows the choice again', async ({ app }) => {
      const first = async () => (await keysOf(app)())[0];
      await app.openSample('STRAVEL');
      await app.chooseMenuItem('sort');
      // The first 'Store' opens the level and the second picks the field to sort it by. Region
      // then gets its own field and direction before Apply.
      await app.press('Store', 'Store', 'Back', 'Region', 'Descending', 'Sales', 'Back', 'Apply');
      await expect.poll(first).toBe('Mountain');

      await app.chooseMenuItem('sort');
      // A row names the level, then the field chosen for it.
      await expect(rowOf(app, 'Region')).toHaveText(/Region\s+Sales/);
      await expect(rowOf(app, 'Region').locator('.down-icon')).toBeVisible();
      await expect(rowOf(app, 'Store')).toHaveText(/Store\s+Store/);
      // One order over all levels replaces those per level, and puts another region on top.
      await app.press('Global Sorting', 'Sales', 'Apply');
      await expect.poll(first).toBe('Japan');

      await app.chooseMenuItem('sort');
      await expect(shown(app.page.locator('.sort-pane .table-cell.state-selected')).locator('.title')).toHaveText(
        'Sales',
      );
    });

    test('columns are reordered and hidden by Apply alone', async ({ app, page }) => {
      const headers = sceneOf(page).named('columnHeaders');
      const hand = await handOn(page);
      // Moves and hides columns but stops short of Apply, so the caller decides whether the
      // changes count.
      const moveInventoryFirst = async () => {
        await app.chooseMenuItem('columns');
        // Upwards by six rows of 44 pixels, 264 in all.
        await hand.drag(rowOf(app, 'Inventory').locator('.part-grippy'), { y: -6 * 44 });
        await app.press('Hide/Show');
        await rowOf(app, 'Inventory').locator('.accessory-view.right').tap();
        await app.settled();
        await app.press('Stock Value', 'Back', 'Back');
      };
      await app.openSample('STRAVEL');
      await moveInventoryFirst();
      // Leaves without Apply, so the headers must stay as they were.
      await close(app);
      expect(await headers.texts()).not.toContain('Units Sold');

      await moveInventoryFirst();
      await app.press('Apply');
      // This header comes into view once Inventory has moved forward, so it serves as the sign
      // that the new order applies.
      await expect.poll(headers.texts).toContain('Units Sold');
      expect(await headers.texts()).not.toContain('Stock Value');
    });

    test('levels can be hidden, all but the last', async ({ app, page }) => {
      await app.openSample('STRAVEL');
      await app.chooseMenuItem('levels');
      // Three presses for three levels, yet Region stays selected because one level must remain.
      await app.press('Store', 'Department', 'Region');
      await expect(page.locator('.levels-table-view .state-selected .title')).toHaveText(['Region']);
      await app.press('Department', 'Apply');
      await (await handOn(page)).tap(await sceneOf(page).named('rowHeaders').getByText('Northwest').spot());
      // Each store has such a department, and the level between is hidden.
      const [{ department, store }] = departments();
      // With the store level hidden, the store's name follows in brackets on a second line, which
      // tells equal departments apart.
      await expect.poll(keysOf(app)).toContain(`${department}\n(${store})`);
    });

    test('parameter sets give other numbers, and leave the original intact', async ({ app, page, server }) => {
      // Amounts from a million up: '$1,253,761' fits, '$253,761' does not.
      const amounts = sceneOf(page)
        .named('block')
        .titled('Sales to Plan')
        .getByText(/^\$\d+,\d{3},\d{3}$/).texts;
      const { catalog } = server.site;
      // A followed folder is synced without a request from the user, which the last step relies
      // on.
      server.putFolder({ uid: 'followed', title: 'Followed', portal: 'sales', followed: true });
      server.publish({ ...catalog.require('regional-sales'), portal: 'sales', parent: 'followed' });
      await addAccount(app, server);
      await openByLink(app, server, 'regional-sales');
      await expect.poll(amounts).toContain('$1,253,761');

      // Holds the generated set halfway, so that its progress can be read.
      server.set({ downloads: 'held' });
      await createSet(app);
      await expect(rowOf(app, 'Trade').getByRole('progressbar')).toHaveAttribute('aria-valuenow', '50');
      server.set({ downloads: 'normal' });
      await expect(textOf(app, /generating/)).toBeHidden();
      await app.press('Trade');
      // Asks for a dollar sign as well as the absence of the old amount, so that an empty block
      // does not pass.
      await expect.poll(sceneOf(page).named('block').titled('Sales to Plan').text).toMatch(/^(?!.*1,253,761).*\$/);

      // The set must have been stored, and not just held in memory.
      await app.reload();
      await app.openDocument('Regional Sales');
      await app.chooseMenuItem('parameters');
      await expect(rowOf(app, 'Trade')).toBeVisible();
      await rowOf(app, 'Original').locator('.accessory-view.right').tap();
      await expect(rowOf(app, 'Channel')).toContainText('Dealers');
      await expect(textOf(app, 'This parameter set cannot be deleted.')).toBeVisible();
      await app.settled();
      await app.press('Back', 'Original Parameter Set');
      await expect.poll(amounts).toContain('$1,253,761');

      const revise = async () => {
        const { source } = catalog.require('regional-sales');
        if (!source) throw new Error('Regional Sales has no parameters');
        // Puts a 9 before the value after a date on the first of a month: '-01,500' becomes
        // '-01,9500', and '-01,99500' on the next call. The source is read anew on each call, so
        // two revisions differ.
        const revised = { ...source, csv: source.csv?.replace(/-01,/g, '-01,9') };
        const bytes = generate(revised, defaultChoices(revised));
        await server.revise('regional-sales', { source: revised, bytes });
      };
      await test.step('once the original has been refreshed, a set wants to follow', async () => {
        await revise();
        await close(app);
        await app.chooseMenuItem('sync');
        // This updates the original. 'Trade' still stems from the previous version and asks for
        // its own update when it is opened.
        await app.answerAlert('Update');
        await app.documentShown('Regional Sales');
        await app.chooseMenuItem('parameters');
        await app.press('Trade');
        await expect(app.alert).toContainText('Update Complete');
        await app.answerAlert('Update');
        await app.documentShown('Regional Sales');
      });

      await test.step('a set on show follows when a sync brings another version, and stays on show', async () => {
        const figures = sceneOf(page).named('block').titled('Sales to Plan').text;
        await expect.poll(figures).toContain('$16,759,921');
        await revise();
        // Stands in for the network's return and sets off a sync without a tap.
        await page.evaluate(() => dispatchEvent(new Event('online')));
        await app.answerAlert('Update');
        await app.documentShown('Regional Sales');
        // The added nines change the front of the amount and leave its last six digits alone, so
        // the end is matched and the old total is ruled out separately.
        await expect.poll(figures).toMatch(/\$\d+,759,921/);
        expect(await figures()).not.toContain('$16,759,921');
      });
    });

    test('retries a failed parameter set on a tap', async ({ app, server, expectedErrors }) => {
      expectedErrors.push(/Download .* failed/);
      await addAccount(app, server);
      await openByLink(app, server, 'regional-sales');
      // Set after the document has opened, so the failure hits the parameter set alone.
      server.set({ downloads: 'cut' });
      await createSet(app);
      await expect(app.alert).toContainText(/The parameters could not be added\s*The connection to the server failed/);
      // The failed set stays in the list with its error, ready for another tap.
      await app.answerAlert('Try Later');
      await expect(rowOf(app, 'Trade')).toContainText('Server could not complete the request');

      server.set({ downloads: 'normal' });
      await app.press('Trade');
      // Compares the whole text, so neither the error nor a progress note may be left.
      await expect(rowOf(app, 'Trade').locator('.cell-content')).toHaveText('Trade');
    });

    if (device === 'tablet') {
      test('legends explain a comparison, and list the values of the series that is picked', async ({ app, page }) => {
        const hand = await handOn(page);
        const openLegend = async (column: string) => {
          const header = sceneOf(page).named('columnHeaders').getByText(column);
          // Swipes left until the column's header starts within the first 600 pixels, where it can
          // be tapped. The scene has to come to rest before positions are read again.
          while (!(await header.all()).some(({ box }) => box.x < 600)) {
            await hand.drag({ x: 650, y: 600 }, { x: -250 });
            await sceneAtRest(page);
          }
          const { y } = await sceneOf(page).named('rowHeaders').getByText('Pacific').spot();
          // Takes x from the column's header and y from the row's, which gives the cell where they
          // cross.
          await hand.tap({ ...(await header.spot()), y });
          await expect(page.locator('.legend h1')).toHaveText(column);
          await app.settled();
        };
        await app.openSample('STRAVEL');
        await openLegend('Sales to Plan');
        await expect(page.locator('.legend .primary')).toContainText('$62,056,426');
        await app.goBack();

        await openLegend('Sales to Last Year');
        const january = page.locator('.data-legend .detail').first();
        const thisYear = await january.innerText();
        await app.press('Last Year');
        // Picking another series must replace the listed values; January's stands for the rest.
        await expect(january).not.toHaveText(thisYear);
      });
    }
  });
}
