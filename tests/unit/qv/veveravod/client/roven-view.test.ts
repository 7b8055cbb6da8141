/*
 * Drives the dashboard view as a user would, with taps, drags and resizes, and reads back the
 * boxes and texts of its blocks. showDashboard opens a shop document, builds the view on a mounted
 * renderer, sizes it, assigns the node and waits until every block has its data and has settled.
 * The tests then change the selection, the block states or the node and poll for the result,
 * because data and animation take time. They cover the arrangement of blocks, then charts,
 * comparisons, tables and links.
 */
import type { DescriptionSource } from 'engine/format/description';
import { range } from 'es-toolkit';
import type { DisplayObject } from 'pixi.js-legacy';
import type { ConfigurationRecord } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import { FormFactor } from 'qv/data/device/form-factor';
import { OrlaniData } from 'qv/data/orlani-data';
import { PixiView } from 'qv/ui/pixi-view';
import { COMPARISON_LAYOUTS } from 'qv/veveravod/client/blocks/comparison-block-layouts';
import { PixiBlockRenderer } from 'qv/veveravod/client/blocks/pixi-block-renderer';
import { RovenView } from 'qv/veveravod/client/roven-view';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import { useDeviceHost } from 'support/device';
import { shop } from 'support/document-fixtures';
import { openDocument } from 'support/documents';
import { labelsOf } from 'support/dynamic-charts';
import { useHand } from 'support/gestures';
import { mountRenderer } from 'support/scene';
import { loadStrings } from 'support/strings';
import { beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

useDeviceHost();
beforeAll(async () => {
  await loadStrings('en');
  // The view takes its looks from the shared theme manager, so the theme is set before the first
  // dashboard is built.
  ThemeManager.getInstance().theme = await ThemeManager.getInstance().getTheme();
});

type DataObject = NonNullable<DescriptionSource['dataObjects']>[number];

const PHONE = [400, 600] as const;
const TABLET_PORTRAIT = [600, 900] as const;
const TABLET_LANDSCAPE = [900, 600] as const;

const figures = (count: number): DataObject[] =>
  range(count).map((index) => ({ id: `figure${index}`, type: 'SINGLE_VALUE', measures: ['sales'] }));

/**
 * The fixed id is what the tests use as the key for a chart's state in blockStates.
 */
const chart = (chartType: DataObject['chartType'], more: Partial<DataObject> = {}): DataObject => ({
  id: 'chart',
  type: 'CHART',
  chartType,
  dimensions: ['month'],
  measures: ['sales', 'plan'],
  ...more,
});

const BARS: DataObject = { id: 'bars', type: 'DATA_BARS', dimensions: ['product'], measures: ['sales'] };

interface Setting {
  size?: readonly [number, number];
  viewType?: string;
  description?: Partial<DescriptionSource>;
  csv?: string;
  /**
   * Changes the opened configuration before the view is created, for values that the tests put in
   * after the document has been opened.
   */
  edit?(configuration: ConfigurationRecord): void;
}

/** The dashboard of the whole shop, at rest in the page's corner. */
async function showDashboard(
  dataObjects: DataObject[],
  { size = PHONE, viewType, description, csv, edit }: Setting = {},
) {
  const fixture = shop({ viewType: 'ROVEN', columns: undefined, dataObjects, ...description }, csv);
  const { reportID, document, widgetMetadata } = await openDocument(fixture);
  const documentConfiguration = document.metadata.configuration;
  edit?.(documentConfiguration);
  const renderer = mountRenderer();
  const view = setProperties(new RovenView({ renderer }), {
    reportID,
    documentConfiguration,
    widgetMetadata,
    viewType,
  });
  renderer.addChild(view.displayObject);
  onTestFinished(() => void view.destroy());

  const blocks = () => view.rendererProvider.renderers.filter((block) => block instanceof PixiBlockRenderer);
  // Blocks are found by the first number of their path, since the order of the renderers need not
  // match it. A missing block fails the test.
  const block = (index = 0) => blocks().find(({ path }) => path?.[0] === index) ?? expect.unreachable();
  const isFilled = (each: PixiBlockRenderer) => each.data && each.isSettled;
  // The count is checked as well, because every() is true for an empty list and the view would
  // seem at rest before it has any block.
  const atRest = () =>
    expect.poll(() => view.displayObject.isInteractive() && blocks().length > 0 && blocks().every(isFilled)).toBe(true);
  // The viewport changes first, so that the form factor is taken from the new size. The layout
  // comes last and works with both.
  const resize = async ([width, height]: readonly [number, number]) => {
    await page.viewport(width, height);
    FormFactor.setCurrent();
    renderer.resize(width, height);
    Object.assign(view, { width, height }).layout();
  };
  /** The texts in the first block's parts of this name, from the top down. */
  const texts = (name: string) =>
    labelsOf(block().displayObject)
      .filter(({ parent }) => parent.name === name)
      .sort((a: DisplayObject, b: DisplayObject) => a.parent.y - b.parent.y)
      .map(({ text }) => text);

  await resize(size);
  // Null stands for the whole shop. The size is set before the node, so the blocks are arranged
  // for the right form factor from the beginning.
  view.node = null;
  await atRest();
  return { view, block, texts, resize, atRest, reportID };
}

const boxOf = ({ x, y, pixelWidth, pixelHeight }: PixiView) => [x, y, pixelWidth, pixelHeight];

describe('arrangements', () => {
  test('on an upright phone a tapped block grows and is centred, and the last one ends above the bottom', async () => {
    const hand = useHand('touch');
    const { view, block, atRest } = await showDashboard(figures(4));
    // Blocks lie 300 px apart and are 290 high, which leaves a gap of 10.
    expect(boxOf(block(1))).toEqual([0, 300, 400, 290]);
    await hand.tap({ x: 200, y: 450 });
    // Grown to 420 px, block 1 reaches from 300 to 720. Its middle, 510, belongs at 300 on a
    // screen 600 high, hence the scroll position of 210.
    await expect.poll(() => [view.verticalScrollPosition, block(1).pixelHeight]).toEqual([210, 420]);

    await atRest();
    view.scrollToBlock('figure3');
    await hand.tap({ x: 200, y: 450 });
    await expect.poll(() => boxOf(block(3))).toEqual([0, 900, 400, 420]);
    // Centring the last block would need 900 + 210 - 300 = 810, but the content ends with its gap
    // at 1330, so scrolling stops at 730.
    await expect.poll(() => view.verticalScrollPosition).toBe(900 + 420 + 10 - 600);
  });

  test('a phone that is turned on its side selects the block that fills it', async () => {
    const { view, resize } = await showDashboard(figures(4));
    // Nothing is tapped here: the selection has to come from the block in view when the phone is
    // turned.
    await view.scrollToBlock('figure1');
    await resize([600, 400]);
    expect(view.selectedBlockIndex).toBe(1);
  });

  test('the grid covers whole pages, and is filled again for items that came in another arrangement', async () => {
    const { view, block, resize, atRest } = await showDashboard(figures(2), { size: TABLET_LANDSCAPE });
    await resize(TABLET_PORTRAIT);
    // One item gives its place as column and columnSpan, the other as col and row, and both
    // spellings have to be understood.
    const items = [
      { id: 'figure1', column: 0, columnSpan: 2 },
      { id: 'figure0', col: 3, row: 0 },
    ];
    // The items are delivered through the document's state, so they arrive asynchronously like
    // real ones.
    vi.spyOn(OrlaniData, 'roven').mockImplementation(() => OrlaniData.getState(view.reportID).pipe(() => ({ items })));
    view.node = null;
    await expect.poll(() => view.topBlockId).toBe('figure1');

    await resize(TABLET_LANDSCAPE);
    await atRest();
    // A cell of the landscape page is 300 by 300 px with a margin of 5, so two columns give 600 -
    // 10 = 590 and one row gives 290. The content is 1800 wide, two full pages of 900.
    expect([...boxOf(block(0)), block(0).colSpan]).toEqual([5, 5, 590, 290, 2]);
    expect([view.contentWidth, view.contentHeight]).toEqual([1800, 600]);
  });

  test('in a side panel a table is as high as its rows, and a tap allows for the header', async () => {
    const hand = useHand('mouse');
    const table: DataObject = { id: 'table', type: 'HAMBURGER', style: 'COMPRESSED', measures: ['sales', 'plan'] };
    const { view, block } = await showDashboard([table, BARS, ...figures(1)], { viewType: 'STRAVEL' });
    // The compressed table has 2 rows of 23 px and the bars have 3 of 29, each with 44 px on top,
    // and the bars have another 23. The single figure gets 250.
    expect(range(3).map((index) => block(index).pixelHeight)).toEqual([2 * 23 + 44, 3 * 29 + 44 + 23, 250]);

    view.header = setProperties(new PixiView(), { height: 44 });
    // The tap is 80 px below the header, inside the first block, which is 90 high. Without
    // subtracting the header, 124 would fall into the second block.
    await hand.tap({ x: 200, y: 44 + 80 });
    expect(view.selectedBlockIndex).toBe(0);
  });

  test('a data object of an unknown kind gets an empty frame', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const edit = ({ dataObjects }: ConfigurationRecord) => Object.assign(dataObjects[0], { type: 'BAR' });
    const { block } = await showDashboard(figures(1), { edit });
    // The constructor itself is compared, because instanceof would also accept one of the
    // specialised renderers.
    expect(block().constructor).toBe(PixiBlockRenderer);
    expect(warn).toHaveBeenCalledWith('Unknown renderer BAR');
  });

  // The border lies between 99 and 100 px. A drag that starts above it scrolls the page and ends
  // the selection, while one that starts below it belongs to the chart and moves nothing.
  test.each([
    { y: 99, selected: null },
    { y: 100, selected: 0 },
  ])('a drag from $y px below the top of the selected chart leaves $selected selected', async ({ y, selected }) => {
    const hand = useHand('touch');
    const { view, block, atRest } = await showDashboard([chart('LINE_CHART'), ...figures(3)]);
    const { pixelHeight } = block();
    view.selectedBlockIndex = 0;
    await expect.poll(() => block().pixelHeight).toBeGreaterThan(pixelHeight);
    // The selected chart grows first, and a drag during that movement would start from a different
    // place in it.
    await atRest();
    await hand.drag({ x: 200, y }, { y: -70 });
    expect([view.selectedBlockIndex, view.verticalScrollPosition > 0]).toEqual([selected, selected === null]);
  });
});

describe('chart blocks', () => {
  // The texts are gathered in this order of part names. A part that is absent adds nothing, so a
  // shorter list means that the chart has no such text.
  const READ_OUT = ['series', 'value', 'category', 'axis'];

  // Without a state a chart over months reads its last point, or the first when the laser position
  // is LEFT. The stack's $183 is 98 + 85 for February. Value 2 of the waterfall comes after its
  // two months and is their total, 65 + 98 = 163. Indexes outside the data, such as 7, fall back
  // to the default point.
  test.each([
    { object: chart('LINE_CHART'), readOut: ['Sales', '$98', 'Feb 2025'] },
    { object: chart('LINE_CHART', { defaultLaserPosition: 'LEFT' }), readOut: ['Sales', '$65', 'Jan 2025'] },
    { object: chart('STACKED_COLUMN'), readOut: ['Sales', '$98', 'Feb 2025', '$183'] },
    {
      object: chart('PIE_CHART', { dimensions: ['region'], measures: ['sales'] }),
      readOut: ['South', '$120', 'Total', '$163'],
    },
    {
      object: chart('WATERFALL_CHART', { measures: ['sales'] }),
      state: { seriesIndex: 0, valueIndex: 2 },
      readOut: ['Sales', '$163', 'Total'],
    },
    {
      object: chart('COMBO_CHART', { series: [{}, { axisAffinity: 1 }] }),
      state: { seriesIndex: 1, valueIndex: 0, dimensionIndex: null },
      readOut: ['Plan', '$70', 'Jan 2025', 'Plan'],
    },
    {
      object: chart('SCATTER_CHART', { dimensions: ['store', 'region'] }),
      state: { seriesIndex: 1, valueIndex: 0, dimensionIndex: 0 },
      readOut: ['South', '$120', 'Rome', 'Sales'],
    },
    { object: chart('LINE_CHART'), state: { seriesIndex: 7, valueIndex: 7 }, readOut: ['Sales', '$98', 'Feb 2025'] },
  ])('a $object.chartType in the state $state reads $readOut', async ({ object, state, readOut }) => {
    const { view, texts } = await showDashboard([object]);
    view.blockStates = { chart: state };
    await expect.poll(() => READ_OUT.flatMap(texts)).toEqual(readOut);
  });

  test('a node that has only the last of many members shows them, and their whole total', async () => {
    // Product Pn sells n, so the whole adds up to 0 + 1 + ... + 11 = 66. South has just P10 and
    // P11, which make 21.
    const rows = range(12).map((n) => `${n < 10 ? 'North' : 'South'},Oslo,2025-01-01,P${n},${n},1,Ada`);
    const csv = ['region,store,month,product,sales,plan,manager', ...rows].join('\n');
    const stack = chart('STACKED_COLUMN', { dimensions: ['month', 'product'], measures: ['sales'] });
    const { view, texts, reportID } = await showDashboard([stack], { csv });
    await expect.poll(() => READ_OUT.flatMap(texts)).toEqual(['P0', '$0', 'Jan 2025', '$66']);
    // The second child is South. The series read before, P0, does not exist there, so the read-out
    // has to move to P10.
    [, view.node] = await OrlaniData.children(reportID);
    await expect.poll(() => READ_OUT.flatMap(texts)).toEqual(['P10', '$10', 'Jan 2025', '$21']);
  });

  // Plan is turned into a plain number here, so it loses its currency sign. A sum over both
  // measures, 163 + 155 = 318 or 98 + 85 = 183, is then written without one too, while each single
  // value keeps its own format.
  test.each([
    { dataObject: chart('PIE_CHART', { dimensions: [] }), texts: ['Plan', '155', 'Total', '318'] },
    { dataObject: chart('STACKED_COLUMN', { dimensions: [], title: 'All' }), texts: ['All', '155', 'Plan', '155'] },
    { dataObject: chart('STACKED_COLUMN'), texts: ['Sales', '$98', 'Feb 2025', '183'] },
    { dataObject: { ...BARS, dimensions: [], measures: ['sales', 'plan'] }, texts: ['$163', '155'] },
  ])('measures side by side are written as $texts', async ({ dataObject, texts: expected }) => {
    const fields = shop().description.fields.map((field) =>
      field.id === 'plan' ? { ...field, dataType: 'NUMBER' as const } : field,
    );
    const { view, texts } = await showDashboard([dataObject], { description: { fields } });
    // States are keyed by block id, so this one reaches the table and has no effect in the chart
    // cases.
    view.blockStates = { bars: { showBars: false } };
    await expect.poll(() => READ_OUT.flatMap(texts)).toEqual(expected);
  });

  // Adding up percentages would give a meaningless figure. The pie therefore shows a blank beside
  // its heading, and the stack has no axis text at all.
  test.each([
    { object: chart('PIE_CHART', { dimensions: ['region'], measures: ['share'] }), readOut: ['South', '126%', ' '] },
    { object: chart('STACKED_COLUMN', { measures: ['share', 'sales'] }), readOut: ['Share', '115%', 'Feb 2025'] },
  ])('a $object.chartType of ratios has no total', async ({ object, readOut }) => {
    const share = { id: 'share', name: 'Share', of: 'sales', per: 'plan', format: '0%' };
    const { texts } = await showDashboard([object], { description: { fields: [...shop().description.fields, share] } });
    await expect.poll(() => READ_OUT.flatMap(texts)).toEqual(readOut);
  });

  test('a chart goes on to the last point of each node, until the user chooses one, whose category it keeps', async () => {
    const hand = useHand('mouse');
    // North has January alone, South has two months, and West starts a month earlier, so January
    // sits at a different index in West than in the other two.
    const rows = [
      'North,Oslo,2025-01-01,Tea,1,1,Ada',
      'South,Rome,2025-01-01,Tea,2,1,Cy',
      'South,Rome,2025-02-01,Tea,3,1,Cy',
      ...['2024-12-01', '2025-01-01', '2025-02-01'].map((month) => `West,Riga,${month},Tea,4,2,Di`),
    ];
    const csv = ['region,store,month,product,sales,plan,manager', ...rows].join('\n');
    const { view, texts, reportID, atRest } = await showDashboard([chart('LINE_CHART')], { csv });
    const [north, south, west] = await OrlaniData.children(reportID);
    view.node = north;
    await expect.poll(() => texts('category')).toEqual(['Jan 2025']);
    view.node = south;
    await expect.poll(() => texts('category')).toEqual(['Feb 2025']);

    view.selectedBlockIndex = 0;
    await atRest();
    // The tap near the left edge picks January, which is no longer the last point, and from now on
    // the chart has to hold on to it.
    await hand.tap({ x: 80, y: 200 });
    await expect.poll(() => texts('category')).toEqual(['Jan 2025']);
    view.node = west;
    // In West January is the second point, so keeping the index would have shown December. The $2
    // is Plan, since Sales would read $4, so the series chosen by the tap is kept too.
    await expect.poll(() => texts('value')).toEqual(['$2']);
    expect(texts('category')).toEqual(['Jan 2025']);
  });

  test('a block is a bitmap unless it is selected, and the bitmap follows the data', async () => {
    const { view, block, texts, reportID } = await showDashboard([chart('COLUMN_CHART')]);
    const isBitmap = () => block().displayObject.cacheAsBitmap;
    await expect.poll(isBitmap).toBe(true);
    view.selectedBlockIndex = 0;
    // The bitmap has to go in the same step as the selection, hence a plain check without polling.
    expect(isBitmap()).toBe(false);
    view.selectedBlockIndex = null;

    [view.node] = await OrlaniData.children(reportID);
    // Text and bitmap are checked together: new data has to be drawn before the block is frozen
    // again, or the picture would keep the old figure.
    await expect.poll(() => [texts('value'), isBitmap()]).toEqual([['$28'], true]);
    expect(block().isSettled).toBe(true);
  });
});

describe('comparison blocks', () => {
  test.each(['LAYOUT_LABELS_TOP', 'LAYOUT_LABELS_RIGHT'] as const)(
    'in a low block, %s keeps its lines above the bar and apart',
    (name) => {
      // With only 110 px of height the lines could run into each other. Each must start at 0 or
      // below and end above the bar, the actual figure starts to the right of its title, and the
      // target starts beneath it.
      const { lines, bar } = COMPARISON_LAYOUTS[name]({ width: 580, height: 110, blockWidth: 600 });
      const { actualTitle, actual, targetTitle, target } = lines;
      for (const { y, height } of Object.values(lines)) expect([y >= 0, y + height <= bar.y]).toEqual([true, true]);
      expect(actual.x).toBeGreaterThanOrEqual(actualTitle.x + actualTitle.width);
      expect(target.y).toBeGreaterThanOrEqual(actual.y + actual.height);
      expect(targetTitle.y).toBe(target.y);
    },
  );

  // Actual over target is 163 / 155 = 105.16%, which is 5.16% or $8 above it. The method decides
  // which of the two figures comes first.
  test.each([
    { comparisonMethod: 'PERCENT', figures: ['105.16%', '+$8'] },
    { comparisonMethod: 'PERCENT_DIFFERENCE', figures: ['+5.16%', '+$8'] },
    { comparisonMethod: 'DIFFERENCE', figures: ['+$8', '+5.16%'] },
  ] as const)('under $comparisonMethod taps alternate between $figures', async ({ comparisonMethod, figures }) => {
    const hand = useHand('touch');
    const { view, texts } = await showDashboard([
      { id: 'toPlan', type: 'COMPARISON', measures: ['sales', 'plan'], comparison: { comparisonMethod } },
    ]);
    view.selectedBlockIndex = 0;
    // The first figure is expected once more at the end, to show that the second tap leads back to
    // it.
    for (const figure of [...figures, figures[0]]) {
      await expect.poll(() => texts('main')).toEqual([figure]);
      await hand.tap({ x: 200, y: 150 });
    }
  });
});

describe('table blocks', () => {
  test('once the table is selected, each tap on either header reverses the order', async () => {
    const hand = useHand('mouse');
    const { texts } = await showDashboard([BARS]);
    const [keyHeader, valueHeader] = [
      { x: 50, y: 42 },
      { x: 250, y: 42 },
    ];
    // The first tap just selects the table and finds it in its starting order. The three after it
    // each turn the order round, and the key header does the same as the value header.
    const steps = [
      [valueHeader, ['Tea', 'Coffee', 'Cocoa']],
      [valueHeader, ['Cocoa', 'Coffee', 'Tea']],
      [valueHeader, ['Tea', 'Coffee', 'Cocoa']],
      [keyHeader, ['Cocoa', 'Coffee', 'Tea']],
    ] as const;
    for (const [header, keys] of steps) {
      await hand.tap(header);
      await expect.poll(() => texts('key')).toEqual(keys);
    }
  });

  test('a state from a bookmark is shown, and the next tap starts from it', async () => {
    const hand = useHand('mouse');
    const { view, texts } = await showDashboard([BARS]);
    // A null scroll position must be accepted, since a stored state can hold it.
    view.blockStates = { bars: { keyColumnExpanded: true, scrollY: null } };
    view.selectedBlockIndex = 0;
    await expect.poll(() => texts('value')).toEqual(['$130', '$33', '-']);
    await hand.tap({ x: 300, y: 100 });
    // The tap switches the bars on and leaves the expanded key column alone, so it has changed the
    // given state instead of starting a new one.
    expect(view.blockStates.bars).toMatchObject({ showBars: true, keyColumnExpanded: true });
  });

  test('a text gets the height of all its lines, and a long key the room that short values leave', async () => {
    const note = 'Every store in the region has a new team of bicycle fitters';
    const csv = `region,store,month,product,sales,plan,manager\nNorth,Oslo,2025-01-01,Tea,1,1,${note}\n`;
    const notes = await showDashboard([{ id: 'table', type: 'HAMBURGER', measures: ['manager'] }], { csv });
    // Replacing a string changes its first occurrence only, so this matches when the note is
    // wrapped into exactly two lines and nothing is cut off.
    await expect.poll(() => notes.texts('value').join().replace('\n', ' ')).toBe(note);

    const name = 'Plan before the Last Revision';
    const fields = shop().description.fields.map((field) => (field.id === 'plan' ? { ...field, name } : field));
    const figures = await showDashboard([{ id: 'table', type: 'HAMBURGER', measures: ['plan'] }], {
      description: { fields },
    });
    // The whole name has to come back as a single text, neither shortened nor wrapped.
    await expect.poll(() => figures.texts('key')).toEqual([name]);
  });

  // A web link shows its label and opens on a tap. With another scheme the brackets stay as plain
  // text and nothing opens. An empty value reads "-".
  test.each([
    ['Ada, [Profile](https://example.com/ada)', 'Ada, Profile', [['https://example.com/ada', '_system', 'noopener']]],
    ['[Profile](javascript:steal)', '[Profile](javascript:steal)', []],
    ['Ada', 'Ada', []],
    ['', '-', []],
  ])('the value %s reads "%s" and opens %j', async (manager, text, calls) => {
    const hand = useHand('mouse');
    const open = vi.spyOn(window, 'open').mockReturnValue(null);
    // The quotes keep a comma inside the value from starting a new column.
    const csv = `region,store,month,product,sales,plan,manager\nNorth,Oslo,2025-01-01,Tea,1,1,"${manager}"\n`;
    const { view, texts } = await showDashboard([{ id: 'table', type: 'HAMBURGER', measures: ['manager'] }], { csv });
    view.selectedBlockIndex = 0;
    await expect.poll(() => texts('value')).toEqual([text]);
    await hand.tap({ x: 300, y: 45 });
    expect(open.mock.calls).toEqual(calls);
  });
});

test.each([
  ['https://example.com/sales', 1],
  ['data:text/html,hello', 0],
])('a tap on the link %s of the selected block opens %i windows', async (value, windows) => {
  const hand = useHand('touch');
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  // The link is put into the opened configuration directly, on the first data object.
  const edit = ({ dataObjects }: ConfigurationRecord) => Object.assign(dataObjects[0], { link: { value } });
  const { view } = await showDashboard(figures(1), { edit });
  view.selectedBlockIndex = 0;
  // On a block 400 px wide this point lies in the upper right corner, where the tap meets the
  // link. A web address opens one window and a data address opens none.
  await hand.tap({ x: 375, y: 17 });
  expect(open).toHaveBeenCalledTimes(windows);
});
