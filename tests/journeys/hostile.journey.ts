// A server and its documents, in which every text tries to be markup, a template, a script link and a path.
import type { Locator, Page } from '@playwright/test';
import { writeCsv } from 'engine/format/csv';
import { type DescriptionSource, parseDescription } from 'engine/format/description';
import { packDocument } from 'engine/format/pack';
import { difference, partition, range } from 'es-toolkit';
import type { App } from 'support/app';
import { deviceFiles } from 'support/device-storage';
import type { Spot } from 'support/hand';
import { addAccount, DEVICES, expect, openByLink, test } from 'support/journey';
import { handOn } from 'support/page-gestures';
import { sceneOf } from 'support/page-scene';
import type { AnalyticsServer } from '../../server/analytics-server';

/**
 * Each part betrays a different misreading. The two dots and slash would be a path, the quotes and
 * hit="" would end an attribute early, the image would run hit(), and the braces would be worked
 * out as a template to 1234321. The ending must stay undecoded, because a check for the whole of
 * POISON fails once it turns into a plain sign.
 */
const POISON = `../"' hit=""><img src onerror=hit()>{{:1111*1111}}&lt;`;
const SCRIPT_LINK = 'javascript:hit()//https://';
/**
 * Both names below the library folder may hold only word characters and hyphens, and the pattern
 * is anchored at both ends. A dot, quote or slash left over from a uid, or one folder more or
 * less, therefore fails the match.
 */
const LIBRARY_FILE = /^\/__ORLANI_LIBRARY__\/[\w-]+\/[\w-]+\.zpx$/;
/** DORVAN's rows are stacked on a phone; the hosted client shows them split. */
const SHOWINGS: { viewType: ViewType; rovenV1?: boolean; onPhone?: boolean }[] = [
  { viewType: 'ROVEN' },
  { viewType: 'ROVEN', rovenV1: true },
  { viewType: 'STRAVEL' },
  { viewType: 'GRAVO', onPhone: true },
  { viewType: 'DORVAN', onPhone: true },
  { viewType: 'KIRVO' },
];
/** How many screens deep a menu entry is followed. */
const DEPTH = 4;
/** Enough downloads for their tab to appear. */
const QUEUED = 3;
/**
 * Limits each call of spotsOf, not the whole journey. Links are tapped twice, so five of them
 * already cost ten taps, and up to five other texts follow.
 */
const MOST_TAPS = 5;

type ViewType = 'ROVEN' | 'STRAVEL' | 'GRAVO' | 'DORVAN' | 'KIRVO';

/**
 * The plain name stays in front, so journeys can find a text by its start, as /^toPlan/ and /^N/
 * do.
 */
const bad = (name: string) => `${name}${POISON}`;

/**
 * Two regions times two months give four rows. Sales are 10 in month 1 and 20 in month 2 against a
 * plan of 15, so each region has one value below plan and one above. In the note's link, hit()
 * becomes a call with two backticks, because a closing parenthesis would end the Markdown link too
 * early.
 */
const CSV = writeCsv(
  ['N', 'S'].flatMap((region) =>
    [1, 2].map((month) => ({
      region: bad(region),
      store: bad(`${region}${month}`),
      month: `2025-0${month}-01`,
      product: bad(`P${month}`),
      sales: 10 * month,
      plan: 15,
      site: SCRIPT_LINK,
      note: `[${bad('Link')}](${SCRIPT_LINK.replace('()', '``')})`,
    })),
  ),
);

/**
 * Builds one description for any view type. Ids stay plain because hierarchies, columns and
 * objects refer to them, while names, titles, labels and links carry the outside text. The
 * currency symbol has its own hit attribute, which watchForHits finds if the symbol becomes an
 * element.
 */
function describe(viewType: ViewType): DescriptionSource {
  const measure = { dataType: 'CURRENCY', currencySymbol: '<b hit>' } as const;
  const texts = ['region', 'store', 'product', 'note'].map((id) => ({ id }));
  const fields = [...texts, { id: 'site', dataType: 'URL' }, { id: 'month', dataType: 'DATE' }] as const;
  const [dimensions, measures] = [['month'], ['sales', 'plan']];
  const objects: NonNullable<DescriptionSource['dataObjects']> =
    viewType === 'KIRVO'
      ? [{ id: 'indicator', type: 'COMPARE_CHART', measures }]
      : [
          { id: 'site', type: 'SINGLE_VALUE', unitsLabel: POISON, groupTitle: POISON },
          { id: 'trend', type: 'CHART', chartType: 'LINE_CHART', dimensions, measures, valueAxis: { title: POISON } },
          { id: 'toPlan', type: 'COMPARISON', measures, valueLabel: POISON },
          { id: 'mix', type: 'CHART', chartType: 'PIE_CHART', dimensions: ['product'], measures: ['sales'] },
          { id: 'facts', type: 'HAMBURGER', measures: ['note', 'site', 'sales'] },
          { id: 'bars', type: 'DATA_BARS', dimensions: ['product'], measures: ['sales'] },
          { id: 'note', type: 'TEXT' },
        ];
  // The ids keep the order of the objects above, so the first four, used as DORVAN's columns, are
  // site, trend, toPlan and mix. Reordering the objects changes those columns.
  const ids = objects.map(({ id }) => id);
  // All five layouts are built on each call, but only the one for the requested view type is
  // spread into the result.
  const layouts = {
    ROVEN: { hierarchy: ['region'], dashboard: ids },
    STRAVEL: { hierarchy: ['region', 'store'], columns: ['toPlan', 'trend'], dashboard: ids },
    GRAVO: { hierarchy: ['store'], columns: ['site', 'sales'] },
    DORVAN: { hierarchy: ['region', 'store'], columns: ids.slice(0, 4), dashboard: ids, showAll: true },
    KIRVO: { hierarchy: ['region'], board: { members: 'store', periods: 'month' } },
  };
  // The value must equal a product in the CSV: P1 with the same ending is the product of the month
  // 1 rows.
  const currentValues = [{ value: bad('P1'), description: POISON }];
  return {
    title: bad(viewType),
    viewType,
    summary: POISON,
    refreshType: 'MANUAL',
    creator: {
      name: POISON,
      title: POISON,
      department: POISON,
      organization: POISON,
      email: POISON,
      phoneNumber: POISON,
    },
    parameters:
      viewType === 'ROVEN'
        ? [{ id: 'product', name: POISON, type: 'SINGLE_DISCRETE_VALUE', dataType: 'STRING', currentValues }]
        : [],
    fields: [...fields, { id: 'sales', ...measure }, { id: 'plan', ...measure }].map((field) => ({
      ...field,
      name: bad(field.id),
    })),
    dataObjects: objects.map((object) => ({ ...object, title: bad(object.id), link: SCRIPT_LINK })),
    ...layouts[viewType],
  };
}

/**
 * Puts a document on the server under the given uid, always in the portal with uid sales. Without
 * a parent the document names no folder, as in the journeys that open it by link.
 */
function publish(server: AnalyticsServer, viewType: ViewType, uid: string, parent?: string): void {
  const description = describe(viewType);
  const { title, summary } = description;
  // The parsed source and the packed bytes come from the same description and the same CSV, so
  // what the server knows of a document agrees with what it hands out.
  const [source, bytes] = [{ description: parseDescription(description), csv: CSV }, packDocument(description, CSV)];
  server.publish({
    uid,
    title,
    summary,
    viewType,
    portal: 'sales',
    parent,
    source,
    bytes,
    modifiedAt: Date.now() - 60_000,
  });
}

/** Runs in the page. Makes an error, which fails the journey, of every sign that a text was taken for more. */
function watchForHits(): void {
  // Playwright sends this function to the page as source text, so it cannot use constants of this
  // module. That is why 1234321 is written out below instead of being derived from POISON.
  const hit = (what = 'a script') => reportError(new Error(`Outside text became ${what}`));
  // POISON's image calls hit by its global name, so it has to sit on window. The replaced open
  // opens nothing: it only reports script links, even with leading spaces or capitals, and gives
  // false for other links.
  Object.assign(window, { hit, open: (link: unknown) => /^\s*javascript:/i.test(`${link}`) && hit('a link') });
  new MutationObserver(() => {
    const element = document.querySelector('[hit], img[onerror], [href^="javascript:"], [src^="javascript:"]');
    if (element) hit(element.outerHTML);
    if (document.body?.textContent.includes('1234321')) hit('a template');
  }).observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
}

/** The rows that a pointer can reach now: not those that are covered or scrolled away. */
async function reachable(rows: Locator): Promise<Locator[]> {
  // Tests the middle of each row: one at x 10, y 20 that is 100 wide and 40 high is probed at 60,
  // 40. Outside the viewport elementFromPoint gives null, which no element contains, so such a row
  // counts as unreachable.
  const flags = await rows.evaluateAll((elements) =>
    elements.map((element) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    }),
  );
  // The index is that of the unfiltered list, so nth finds the same row again as long as the list
  // has not changed in between.
  return flags.flatMap((isReachable, index) => (isReachable ? [rows.nth(index)] : []));
}

/**
 * A fresh locator on each call, in document order, so last() gives the overlay that comes latest
 * in the page.
 */
const overlays = (page: Page) => page.locator('.popover:visible, .presented-view-controller:visible, .alert:visible');

/**
 * Settles before the first count, so that an overlay still opening is not missed. Each round goes
 * back one step and counts again; the loop has no limit of its own and relies on the back button
 * to close something in the end.
 */
async function closeOverlays(app: App): Promise<void> {
  await app.settled();
  while (await overlays(app.page).count()) {
    await app.raise('backbutton');
    await app.settled();
  }
}

/** Where the view shows such texts, drawn or written. */
async function spotsOf({ page, document }: App, text: RegExp): Promise<Spot[]> {
  // Texts come from two places: elements of the page and the drawn scene, which has no elements to
  // query. Drawn ones go first and so take precedence when the list is cut.
  const written = await document.locator('.navigation-contents').first().getByText(text).all();
  const drawn = await sceneOf(page).getByText(text).all();
  const boxes = [...drawn.map(({ box }) => box), ...(await Promise.all(written.map((it) => it.boundingBox())))];
  // Elements without a box are dropped. The spot lies 8 pixels in from the left edge at half
  // height, so a box at x 100, y 40 with height 20 gives 108, 50.
  return boxes.flatMap((box) => (box ? { x: box.x + 8, y: box.y + box.height / 2 } : [])).slice(0, MOST_TAPS);
}

/** Opens each entry of the document's menu, and goes on through the rows that show outside text or lead further. */
async function visitMenu(app: App, skipped: string[]): Promise<void> {
  const classes = await app.document.locator('.document-items > *').evaluateAll((all) => all.map((it) => it.className));
  const actions = classes.flatMap((names) => /part-action-(\S+)/.exec(names)?.[1] ?? []);
  // A search leads to a leaf, where the other entries are disabled.
  for (const action of partition(difference(actions, skipped), (name) => name !== 'search').flat()) {
    // Each entry is a named step, so a failure report tells which menu entry led to it.
    await test.step(action, async () => {
      await app.chooseMenuItem(action);
      if (action === 'search') {
        await overlays(app.page).locator('input').pressSequentially('img');
        await app.page.keyboard.press('Enter');
        await expect(overlays(app.page)).toContainText(POISON);
      }
      // Remembers the text of the screens visited. If a click changes nothing or leads back to a
      // known screen, the loop stops before it reaches DEPTH.
      const seen = new Set<string>();
      for (let depth = 0; depth < DEPTH; depth++) {
        const screen = overlays(app.page).last();
        const ways = screen
          .locator('.table-cell', { hasText: /onerror|Creator/ })
          .or(screen.getByRole('button', { name: 'Add', exact: true }));
        // Only the first reachable row is followed, so one path is taken through each entry rather
        // than a whole tree.
        const [way] = await reachable(ways);
        const text = way && (await screen.innerText());
        if (!way || seen.has(text)) break;
        seen.add(text);
        await way.click();
        await app.settled();
      }
      // The next entry is chosen from the document's own menu, so no overlay may be left in front
      // of it.
      await closeOverlays(app);
    });
  }
}

// The script is registered before any journey loads a page, so the watch is in place before the
// app's own code runs. Animations play at twenty times their speed, and the first user of the
// directory gets outside text in the name and mail address.
test.beforeEach(async ({ page, context, server }) => {
  await page.addInitScript(watchForHits);
  await (await context.newCDPSession(page)).send('Animation.setPlaybackRate', { playbackRate: 20 });
  const account = { uid: 'harbor', title: bad('Account'), themed: true };
  Object.assign(server.site.directory.users[0], { givenName: POISON, email: `alex@${POISON}`, accounts: [account] });
});

test('a server’s texts are shown as texts, and its names lead no file out of its folder', async ({
  app,
  page,
  server,
  expectedErrors,
}) => {
  // The sync near the end is answered with status 500. Its error has to be announced here, or it
  // would count as a failure of the journey.
  expectedErrors.push(/Download \S+ failed/);
  const choose = async (text: string) => {
    await app.manager.getByText(text, { exact: true }).filter({ visible: true }).last().click();
    await app.settled();
  };
  server.putPortal({ uid: 'sales', title: bad('Portal') });
  server.putFolder({ uid: POISON, title: bad('Folder'), portal: 'sales', followed: true });
  // Downloads are held until the Downloads tab has been checked, since the tab needs unfinished
  // ones. Setting them to normal later lets the documents arrive.
  server.set({ downloads: 'held', alert: { title: POISON, message: POISON } });
  // Each uid climbs two folders before its number, such as ../../0, and ends with POISON. The
  // number keeps the three apart.
  const uids = range(QUEUED).map((index) => `../../${index}${POISON}`);
  for (const uid of uids) publish(server, 'ROVEN', uid, POISON);
  await app.start();
  await addAccount(app, server);
  await expect(app.alert).toContainText(POISON);
  await app.answerAlert('OK');
  for (const name of ['Account', 'Portal', 'Folder']) await choose(bad(name));
  await app.showTab('Downloads');
  await expect(app.manager.getByText(bad('ROVEN')).filter({ visible: true }).first()).toBeVisible();
  server.set({ downloads: 'normal' });
  await app.showTab('Connect');
  await app.showTab('Connect');
  await app.manager.locator('.table-cell:has(.organization-cell) .accessory-view.right').click();
  await expect(app.manager.getByText('Delete Account')).toBeVisible();
  // The Gallery's filters name the accounts once there are two.
  server.putFolder({ uid: POISON, title: bad('Folder'), portal: 'sales' });
  await app.showTab('Connect');
  await addAccount(app, server, 'sam');
  await app.showTab('Gallery');
  await app.manager.getByRole('button', { name: 'Filter', exact: true }).click();
  await app.settled();
  await expect(app.manager.getByText(bad('Account')).last()).toBeAttached();
  await app.raise('backbutton');
  await app.openDocument(bad('ROVEN'));

  // Registered only after the document has been opened, so that the first downloads are real and
  // only the sync fails, with the outside text as its answer.
  await page.route(/\/download/, (route) => route.fulfill({ status: 500, body: POISON }));
  await app.chooseMenuItem('sync');
  await expect(app.alert).toContainText(POISON);
  const files = async () => deviceFiles(page);
  // The lengths must match too: exactly three files, one for each uid, all within the library
  // folder.
  await expect.poll(files).toEqual(uids.map(() => expect.stringMatching(LIBRARY_FILE)));
});

test('a version-1 server’s texts are shown as texts in the hosted client', async ({ app, page, server }) => {
  server.putPortal({ uid: 'sales', title: bad('Portal') });
  server.putFolder({ uid: 'folder', title: bad('Folder'), portal: 'sales' });
  publish(server, 'DORVAN', 'hostile', 'folder');
  // Sets the globals before the hosted page's own scripts read them. The sign-in that follows goes
  // through page.request, which shares its cookies with the page, so the client opens with a
  // session.
  await page.addInitScript("globalES = true; globalServerURL = location.origin + '/v1/'");
  await page.request.post('/sign-in', { form: { username: 'alex', password: server.site.directory.password } });
  await page.goto('/chrome/client');
  await app.showTab('Connect');
  await app.press(bad('Portal'), bad('Folder'), bad('DORVAN'));
  await expect(app.manager.locator('.state-available', { hasText: POISON })).toBeVisible();
  await app.openDocument(bad('DORVAN'));
  await visitMenu(app, ['overflow', 'help', 'sync', 'favorite']);
  expect(await deviceFiles(page)).toContainEqual(expect.stringMatching(LIBRARY_FILE));
});

// Makes one test per entry. The describe block is needed because test.use applies to a whole
// group, and the word classic keeps the two ROVEN titles distinct.
for (const { viewType, rovenV1, onPhone } of SHOWINGS) {
  test.describe(onPhone ? 'on a phone' : 'on a desktop', () => {
    if (onPhone) test.use(DEVICES.phone);

    test(`a ${rovenV1 ? 'classic ' : ''}${viewType} document’s texts are shown as texts`, async ({
      app,
      page,
      server,
    }) => {
      const hand = await handOn(page);
      const drawn = sceneOf(page).getByText(/\.\.\/|javascript/);
      publish(server, viewType, 'hostile');
      await app.start({ rovenV1 });
      await addAccount(app, server);
      await openByLink(app, server, 'hostile');
      // A view may draw its texts or write them as elements, so both are joined, and the journey
      // goes on once the outside text shows up in either.
      await expect
        .poll(
          async () => (await drawn.text()) + (await app.document.locator('.navigation-contents').first().innerText()),
        )
        .toContain('../');

      // The screens that all views share are visited once.
      const shared = viewType === 'ROVEN' && !rovenV1 ? [] : ['info', 'share', 'parameters'];
      // Only the newer ROVEN run leaves the shared list empty and so visits info, share and
      // parameters; the others skip them.
      await visitMenu(app, ['overflow', 'help', 'sync', 'favorite', ...shared]);

      // The first tap on a link may only select its block. Other texts open legends and deeper levels.
      const links = await spotsOf(app, /javascript|Link/);
      // All spots are collected before the first tap, and links a and b are tapped as a, a, b, b.
      for (const spot of [
        ...links.flatMap((link) => [link, link]),
        ...(await spotsOf(app, /^(N|trend|toPlan).*\.\.\//)),
      ]) {
        await hand.tap(spot);
        await app.settled();
        await closeOverlays(app);
      }
      // These cells are found by crossing two headers: x comes from the column heading, y from the
      // row whose name starts with N.
      for (const column of viewType === 'STRAVEL' ? [/^toPlan/, /^trend/] : []) {
        const { x } = await sceneOf(page).named('columnHeaders').getByText(column).spot();
        await hand.tap({ x, y: (await sceneOf(page).named('rowHeaders').getByText(/^N/).spot()).y });
        await expect(page.locator('.legend')).toContainText(POISON);
        await closeOverlays(app);
      }
      // Drawn text is not part of the page's elements, so watchForHits cannot see a template
      // result there, and the scene is searched separately.
      expect(await sceneOf(page).text()).not.toContain('1234321');
    });
  });
}
