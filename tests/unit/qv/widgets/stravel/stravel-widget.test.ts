/*
 * Mounts the grid widget on fixture documents and reads back the texts and positions that it has
 * drawn. mountGrid gives a widget, goToLevel changes its level, and keysOf, placeOf and cellsOf
 * turn row headers and rows into plain values. Small fixtures serve for contents, while LARGE,
 * with 903 rows at store level, serves for scrolling, pinned parents and late loading. Rows can
 * arrive after a call has returned, so such results are polled. Spies alter the device and the
 * engine, and are put back after each test.
 */
import { writeCsv } from 'engine/format/csv';
import { range } from 'es-toolkit';
import { StravelWidgetBookmark } from 'qv/data/bookmarks/stravel-widget-bookmark';
import { FormFactor } from 'qv/data/device/form-factor';
import { OrlaniData } from 'qv/data/orlani-data';
import { rejected } from 'qv/execution/settled';
import { Orientation } from 'qv/layout/orientation';
import { columnsModelOf } from 'qv/widgets/stravel/grid/columns-model-of';
import { RenderQuality, shouldDowngrade } from 'qv/widgets/stravel/grid/render-quality';
import type { StravelWidget } from 'qv/widgets/stravel/stravel-widget';
import { GRID_BY_DATE, shop } from 'support/document-fixtures';
import { goToLevel, itemsOf, mountGrid } from 'support/grid';
import { loadStrings } from 'support/strings';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

/**
 * Height of a row, so that an index times ROW is a scroll position: row 400 begins at 14,400.
 */
const ROW = 36;

/** Three regions of 300 stores: "R1" is row 0, "R2" row 301 and "R3" row 602. */
const LARGE = shop(
  {},
  writeCsv(
    range(900).map((n) => {
      // Stores are numbered through all regions: S299 is the last of R1 and S300 the first of R2.
      // Parents count as rows too, so S300 is row 302 at store level.
      const store = { region: `R${1 + Math.floor(n / 300)}`, store: `S${n}` };
      return { ...store, month: '2025-01-01', product: 'Tea', sales: n, plan: 500, manager: 'Ada' };
    }),
  ),
);

const keysOf = ({ grid }: StravelWidget) => itemsOf(grid.rowHeaders).map(({ texts }) => texts[0]);
/**
 * A key that is not drawn gives undefined, so a poll on its place also waits for the row to
 * appear.
 */
const placeOf = ({ grid }: StravelWidget, key: string) =>
  itemsOf(grid.rowHeaders).find(({ texts }) => texts[0] === key)?.y;
const cellsOf = ({ grid }: StravelWidget) => itemsOf(grid.rows).map(({ texts }) => texts);

beforeEach(async () => {
  // The form factor is fixed before a grid is mounted, so that layouts do not depend on the window
  // of the test run; one test below turns it into a phone.
  vi.spyOn(FormFactor, 'getCurrent').mockReturnValue(FormFactor.TABLET);
  await loadStrings();
});
afterEach(() => vi.restoreAllMocks());

describe('rows', () => {
  test('show values and micro charts, and parents show figures in place of bars', async () => {
    const widget = await mountGrid(shop({ columns: ['sales', 'toPlan'] }));
    expect(cellsOf(widget)).toEqual([
      ['$43', '-28.3%'],
      ['$120', '+26.3%'],
    ]);

    await goToLevel(widget, 1);
    expect(keysOf(widget)).toEqual(['North', 'Oslo', 'Bergen', 'South', 'Rome', 'Bari']);
    // North sold 43 against a plan of 60, which is 17 or 28.3% short. As a parent it adds both
    // figures as text, while Oslo, a store, has no further texts.
    expect(cellsOf(widget).slice(0, 2)).toEqual([
      ['$43', '-28.3%', '$43', '$60'],
      ['$40', '+0%'],
    ]);
  });

  test('stand alone without the secondary views', async () => {
    const { grid } = await mountGrid(shop(), { enableSecondaryViews: false });
    expect(grid.options.renderer.stage.children).toContain(grid.rows.displayObject);
    for (const pane of [grid.rowHeaders, grid.columnHeaders, grid.corner]) expect(pane.displayObject.parent).toBeNull();
  });

  test('titles take the format of their own level, also under a hidden one', async () => {
    const widget = await mountGrid(shop({ hierarchy: ['month', 'region', 'store'], columns: ['sales'] }));
    await goToLevel(widget, 1);
    expect(keysOf(widget).slice(0, 2)).toEqual(['Jan 2025', 'North']);

    const byMonth = await mountGrid(shop({ hierarchy: ['region', 'month'], columns: ['sales'] }));
    // The flag takes effect with the reset, which moves the grid from level 0 to level 1, the
    // first that is not hidden. The hidden region's name then joins the month's title in brackets.
    byMonth.levelsConfiguration[0].hidden = true;
    await byMonth.reset();
    expect([byMonth.currentLevel, keysOf(byMonth)[0]]).toEqual([1, 'Jan 2025\n(North)']);
  });

  test('a filter that leaves none says so and takes the panel away', async () => {
    const widget = await mountGrid(shop());
    // The two regions sell 43 and 120, so neither passes a limit of 1000. The filter goes to the
    // engine directly, hence the reset that follows.
    const filters = [{ fieldId: 'sales', type: 'GREATER_THAN' as const, values: [1000] }];
    await OrlaniData.filter(widget.reportID, {
      enabled: true,
      levels: { region: { enabled: true, operator: 'AND', filters } },
    });
    await widget.reset();
    expect([keysOf(widget), widget.roven?.visible]).toEqual([[], false]);
    expect(widget.el.textContent).toContain('No rows to show');
  });
});

test('the row at the open panel’s arrow stays there when the device is turned', async () => {
  const widget = await mountGrid(LARGE);
  await goToLevel(widget, 1);
  await widget.reset(new StravelWidgetBookmark(widget.reportID, { levelIndex: 1, rovenVisible: true }));
  widget.grid.jumpTo(0, 400 * ROW);
  // The height goes up and comes back, so a place that drifted with each turn would show in the
  // third reading. The index is read right after layout, without waiting for rows to load.
  const rows = [435, 900, 435].map((height) => {
    Object.assign(widget.el.parentElement?.style ?? {}, { height: `${height}px` });
    widget.layout();
    return widget.getNodeDetailsAtArrow()?.index;
  });
  expect(rows).toEqual([400, 400, 400]);
});

describe('parents', () => {
  test('a deep jump pins the right parent, and loads no rows above but those around it', async () => {
    const widget = await mountGrid(LARGE);
    await goToLevel(widget, 1);
    // The spy goes in after the level change, so that only the requests of the jump are counted.
    const descendants = vi.spyOn(OrlaniData, 'descendants');
    widget.grid.jumpTo(0, 850 * ROW);
    // This is checked straight after the jump, when R3 may still be loading: until then R1 must
    // not stay pinned in its place.
    expect(keysOf(widget)).not.toContain('R1');
    await expect.poll(() => placeOf(widget, 'R3')).toBe(0);
    // R3 is row 602, so a single request from 600 brings it. The many rows between it and those in
    // view are not asked for.
    expect(descendants.mock.calls.map(([, , offset]) => offset).filter((offset) => Number(offset) < 800)).toEqual([
      600,
    ]);
  });

  test('the next one pushes the pinned one out', async () => {
    const widget = await mountGrid(LARGE);
    await goToLevel(widget, 1);
    // R2 is row 301, so this jump puts its top at 10. That leaves only 10 of the pinned R1 in
    // sight, which is 36 high and therefore stands at -26.
    widget.grid.jumpTo(0, 301 * ROW - 10);
    await expect.poll(() => [placeOf(widget, 'R1'), placeOf(widget, 'R2')]).toEqual([10 - ROW, 10]);
  });
});

describe('resets', () => {
  test('a level change passes over a hidden level, and goes nowhere when all below are hidden', async () => {
    const widget = await mountGrid(shop({ hierarchy: ['region', 'store', 'product'], columns: ['sales'] }));
    const [, store, product] = widget.levelsConfiguration;
    // With both lower levels hidden, a change to level 7 finds nowhere to go and level 0 stays.
    // Once product is shown again, asking for the hidden level 1 leads on to 2.
    store.hidden = product.hidden = true;
    await goToLevel(widget, 7);
    expect(widget.currentLevel).toBe(0);
    product.hidden = false;
    await goToLevel(widget, 1);
    expect([widget.currentLevel, keysOf(widget).slice(0, 2)]).toEqual([2, ['North', 'Tea']]);
  });

  test('a bookmark comes back to the same rows, though a parent covers the top one', async () => {
    const widget = await mountGrid(LARGE);
    await goToLevel(widget, 1);
    widget.grid.jumpTo(0, 450 * ROW);
    await expect.poll(() => placeOf(widget, 'R2')).toBe(0);
    // The focal node is taken while the pinned R2 covers the top row, and passes through JSON as
    // in storage.
    const stored = JSON.stringify({ levelIndex: 1, focalNode: widget.getFocalNode() });

    // The bookmark in between names a node that is not in the grid. It must still show level 0
    // with all its regions, and it moves the view away before the return.
    await widget.reset(new StravelWidgetBookmark(1, { levelIndex: 0, focalNode: { reference: { id: 404 } } }));
    expect(keysOf(widget)).toEqual(['R1', 'R2', 'R3']);
    await widget.reset(new StravelWidgetBookmark('', null, JSON.parse(stored)));
    expect(widget.grid.scrollView.verticalScrollPosition).toBe(450 * ROW);
  });

  test('a bookmark made at the top of a list that ends above the arrow comes back to the top', async () => {
    vi.mocked(FormFactor.getCurrent).mockReturnValue(FormFactor.PHONE);
    vi.spyOn(Orientation, 'getCurrent').mockReturnValue(Orientation.PORTRAIT);
    const widget = await mountGrid(LARGE);
    // Three rows end at 108, above the arrow. The bookmark is taken with R1 at 0; the jump to 0
    // then moves R1 down by more than a row, so its return must be the work of the bookmark.
    expect(placeOf(widget, 'R1')).toBe(0);
    const bookmark = new StravelWidgetBookmark(1, { focalNode: widget.getFocalNode() });
    widget.grid.jumpTo(0, 0);
    expect(placeOf(widget, 'R1')).toBeGreaterThan(ROW);
    await widget.reset(bookmark);
    expect(placeOf(widget, 'R1')).toBe(0);
  });

  test('a failure rejects, takes the spinner away and leaves the grid usable', async () => {
    const widget = await mountGrid(shop());
    vi.spyOn(OrlaniData, 'extrema').mockReturnValueOnce(rejected('gone'));
    const failing = widget.reset();
    // A reset that is asked for while another runs gets the same promise, so both callers learn of
    // the failure.
    expect(widget.reset()).toBe(failing);
    await expect(failing).rejects.toBe('gone');
    await expect.poll(() => widget.el.querySelector('.spin-view')).toBeNull();

    await goToLevel(widget, 1);
    // Two regions and their four stores.
    expect(keysOf(widget)).toHaveLength(6);
  });

  test('after a failed change of level, the rows that are still to come are of the old level', async () => {
    const widget = await mountGrid(LARGE);
    await goToLevel(widget, 1);
    vi.spyOn(OrlaniData, 'extrema').mockReturnValueOnce(rejected('gone'));
    await goToLevel(widget, 0);
    // Row 404 at store level is S402, which lies just below this position. The region level has
    // only three rows, so S402 can appear only if later rows are still requested for the stores.
    widget.grid.scrollView.verticalScrollPosition = 400 * ROW;
    await expect.poll(() => keysOf(widget)).toContain('S402');
  });
});

describe('columns', () => {
  const fields = ['sales', 'plan', 'manager'];
  // Sales is part of all three columns, so the tests can tell whether a single column was hidden
  // or every use of the field.
  const GROUPED = shop({
    dataObjects: [
      { id: 'table', type: 'HAMBURGER', title: 'A table with a long title', measures: fields },
      { id: 'bars', type: 'DATA_BARS', title: 'Bars', measures: fields.slice(0, 2) },
    ],
    columns: ['table', 'bars', 'sales'],
  });

  test('the label of a group floats while the group passes', async () => {
    const { grid } = await mountGrid(GROUPED);
    const labelX = () => itemsOf(grid.columnHeaders).find(({ texts }) => texts[0].startsWith('A table'))?.x;
    await expect.poll(labelX).toBe(125);
    // The first argument scrolls sideways: the group's columns move by 200, while its label keeps
    // its place at 125.
    grid.jumpTo(200, 0);
    expect(labelX()).toBe(125);
  });

  test('short values leave room for their headings', async () => {
    const names: Record<string, string> = { sales: 'Concentration', plan: 'Differences between Neighbourhoods' };
    const fields = shop().description.fields.map((field) => ({ ...field, name: names[field.id] ?? field.name }));
    const dataObjects = [{ id: 'it', type: 'HAMBURGER' as const, title: 'It', measures: ['sales', 'plan'] }];
    const { grid } = await mountGrid(shop({ fields, dataObjects, columns: ['it', 'plan'] }));
    const headings = () => itemsOf(grid.columnHeaders).flatMap(({ texts }) => texts);
    const wrapped = 'Differences between\nNeighbourhoods';
    // The long name breaks between words and comes twice, once inside the group and once for the
    // plain plan column.
    await expect.poll(headings).toEqual(['It', 'Concentration', wrapped, wrapped]);
  });

  test('one of a set of data bars can be hidden, and a stored column that is gone is left out', async () => {
    const widget = await mountGrid(GROUPED);
    const model = columnsModelOf(widget.columns);
    const [table, bars] = model.columns;
    expect(bars.subcolumns?.map(({ title }) => title)).toEqual(['Sales', 'Plan']);
    table.isVisible = false;
    // Hidden are the whole table and the sales bar. The plan bar and the plain sales column
    // remain, and of these only the latter writes text into the rows.
    Object.assign(bars.subcolumns?.[0] ?? {}, { isVisible: false });

    // JSON turns the columns into plain objects, as a stored bookmark would hold them. The unknown
    // id stands in front, so skipping it must not cost the entries behind it.
    widget.visibleColumnObjects = [{ id: 'gone' }, ...JSON.parse(JSON.stringify(model.visibleColumnObjects))];
    await expect
      .poll(() => itemsOf(widget.grid.columnHeaders).flatMap(({ texts }) => texts))
      .toEqual(['Plan', 'Sales']);
    await expect.poll(() => cellsOf(widget)).toEqual([['$43'], ['$120']]);
  });

  test('the rows keep their values when hiding a column leaves fewer in view', async () => {
    const widget = await mountGrid(shop({ columns: ['sales', 'toPlan'] }));
    // The narrower rows must be filled again, each with the one text that is left.
    widget.visibleColumnObjects = widget.visibleColumnObjects.slice(0, 1);
    await expect.poll(() => cellsOf(widget)).toEqual([['$43'], ['$120']]);
  });

  test.each([
    { type: 'DATA_BARS', measures: ['sales', 'plan'] },
    { type: 'CHART', chartType: 'LINE_CHART', measures: ['sales', 'plan'] },
    { type: 'COMPARISON', measures: ['sales', 'plan'] },
    { type: 'CHART', chartType: 'PIE_COMPARE', measures: ['plan', 'sales'] },
  ] as const)('a parent row writes each figure of $type $chartType in its own unit', async (column) => {
    // Plan becomes a plain number, so its 60 has to stand without a currency sign beside the $43
    // of sales. One format for the whole column would get one of them wrong.
    const fields = shop().description.fields.map((field) =>
      field.id === 'plan' ? { ...field, dataType: 'NUMBER' as const } : field,
    );
    const dataObjects = [{ id: 'it', ...column, measures: [...column.measures] }];
    const widget = await mountGrid(shop({ fields, dataObjects, columns: ['it'] }));
    await goToLevel(widget, 1);
    // The order of the figures is left open, since PIE_COMPARE names plan before sales.
    expect(cellsOf(widget)[0]).toEqual(expect.arrayContaining(['$43', '60']));
  });

  test('a flat grid by date has formatted keys and no panel', async () => {
    const widget = await mountGrid(GRID_BY_DATE);
    expect([keysOf(widget)[0], cellsOf(widget)[0], widget.roven]).toEqual(['Mar 10, 2025', ['110'], undefined]);
  });
});

describe('render quality', () => {
  // The limit rises with speed: it lies between 10.5 and 11.5 frames at a speed of 2.25, and
  // between 11.9 and 12.5 at 5. At 1.4 not even a single frame a second leads to a downgrade.
  test.each([
    [2.25, 10.5, true],
    [2.25, 11.5, false],
    [5, 11.9, true],
    [5, 12.5, false],
    [1.4, 1, false],
  ])('at a speed of %d and %d frames a second, downgrading is %s', (speed, rate, expected) => {
    expect(shouldDowngrade(speed, rate)).toBe(expected);
  });

  test('a slow fling empties the rows until it has slowed down', async () => {
    const widget = await mountGrid(shop());
    const quality = new RenderQuality(widget.grid.rows);
    // Two reports 200 milliseconds apart amount to five frames a second, too few for a speed of 3.
    // The third comes after an equal interval, so it is the drop to 0.3 that brings the texts
    // back.
    for (const time of [0, 200]) quality.report(0, 3, time);
    expect(cellsOf(widget)).toEqual([]);
    quality.report(0, 0.3, 400);
    await expect.poll(() => cellsOf(widget)[0]?.[0]).toBe('$43');
  });
});
