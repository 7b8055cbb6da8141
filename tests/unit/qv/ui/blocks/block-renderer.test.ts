/*
 * Mounts block views on the data of a small dashboard and reads the result from the page or from
 * the chart's model. Each test gets a fresh `block` factory, which takes a block's name and
 * optional overrides, and `mount` sizes the view, shows it and hands back helpers for reading and
 * tapping. Data mostly arrives later, so most reads poll; a plain expect after a change means the
 * result must be there at once.
 */
import { $ } from 'platform/page';
import { BlockRenderer } from 'qv/ui/blocks/block-renderer';
import { CartesianChart } from 'qv/veveravod/client/blocks/cartesian-chart';
import type { ClassicBlock } from 'qv/veveravod/client/blocks/classic/block-state';
import { ComparisonContent } from 'qv/veveravod/client/blocks/comparison';
import { openClassicDashboard } from 'support/classic-blocks';
import { loadChartStyleSheet } from 'support/classic-chart';
import { useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

let block: Awaited<ReturnType<typeof openClassicDashboard>>['block'];

beforeAll(() => Promise.all([loadChartStyleSheet(), loadStrings()]));
// Tests change blocks, their providers and their state in place, so the dashboard is opened anew
// each time. Tests that need another row open a second one and take its factory under another
// name.
beforeEach(async () => {
  ({ block } = await openClassicDashboard());
});

function mount<View extends BlockRenderer | CartesianChart | ComparisonContent>(view: View, data: ClassicBlock) {
  // Properties are assigned in the order written, so the view already has its size when `data`
  // arrives.
  Object.assign(view, { x: 0, width: 320, height: 300, data });
  useStage().append(view.el);
  onTestFinished(() => void view.destroy());
  // Returns a function rather than the texts, so that expect.poll can read the page again on each
  // try.
  const texts = (selector: string) => () => [...view.$el.find(selector)].map(({ textContent }) => textContent);
  const tap = (selector: string, index = 0) => view.$el.find(selector).eq(index).trigger('tap');
  return { view, texts, tap };
}

/**
 * Matches come in document order, whatever the order of the selectors here.
 */
const READ_OUT = '.field-label, .field-value-label, .total-label, .total-value-label';

test('a frame swaps its content and classes with its block, and draws data that is at hand at once', async () => {
  // The class names rows before columns: rowSpan 2 without a colSpan gives 2x1.
  const { view, texts } = mount(new BlockRenderer(), { ...block('mix'), rovenItem: { id: 'mix', rowSpan: 2 } });
  expect(view.getPart('content').attr('class')).toBe('block-body rc-span-2x1 pie-chart');
  const sum = block('sum');
  // Loading first puts the data at hand, so the new content must be drawn in the assignment
  // itself; nothing below polls. The single child shows that the pie has gone.
  await sum.dataProvider.getData();
  view.data = sum;
  expect(view.getPart('content').attr('class')).toBe('block-body rc-span-1x1 single-value');
  expect(view.getPart('content').children()).toHaveLength(1);
  expect(texts('.block-title, .sv-value')()).toEqual(['<b>Sum</b>', '$40']);
});

test.each([
  { showNulls: false, height: 0 },
  { showNulls: true, height: 300 },
])('a block without values is $height high when showNulls is $showNulls', async ({ showNulls, height }) => {
  const { view, texts } = mount(new BlockRenderer(), block('empty', { showNulls }));
  // The height counts only once loading has finished. A block that hides nulls then collapses to 0
  // in spite of the 300 it was given, while the other keeps its height and shows a dash.
  await vi.waitFor(() => expect(view.data?.dataProvider.isLoaded).toBe(true));
  await expect.poll(() => view.el.offsetHeight).toBe(height);
  if (showNulls) await expect.poll(texts('.table-value')).toEqual(['-']);
});

test('a block says so when its data cannot be had', async () => {
  const broken = block('trend');
  // Changed before mounting, so the first load the view asks for already fails.
  broken.dataProvider.reportID = 'closed';
  const { view } = mount(new BlockRenderer(), broken);
  await expect.poll(() => view.$el.find('[data-failure]').attr('data-failure')).toBe('The data could not be loaded');
});

test.each([
  { value: 'https://example.com/sum', opened: 1 },
  { value: 'javascript:alert(1)', opened: 0 },
])('taps on the link $value open it $opened times, and only in a selected block', ({ value, opened }) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const { view, tap } = mount(new BlockRenderer(), block('sum', { link: { value } }));
  tap('.link-icon');
  expect(open).not.toHaveBeenCalled();
  view.isSelected = true;
  // Two taps in a row may open the link only once. The javascript: address stays closed even in a
  // selected block.
  tap('.link-icon');
  tap('.link-icon');
  expect(open).toHaveBeenCalledTimes(opened);
});

test('a table shows the labels of links, and opens only safe ones', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const { texts, tap } = mount(new BlockRenderer(), block('links'));
  await expect.poll(texts('.table-value')).toEqual(['Menu', 'Run']);
  // Unlike the link icon, links in a table open without the block being selected. "Run" keeps its
  // label, but its tap opens nothing.
  tap('.table-value', 0);
  tap('.table-value', 1);
  expect(open.mock.calls.map(([link]) => link)).toEqual(['https://example.com/menu']);
});

test('data bars grow from their zero line, and a selected block keeps what taps chose', async () => {
  const bars = block('bars');
  const { view, texts, tap } = mount(new BlockRenderer(), bars);
  await expect.poll(() => texts('.table-value')().toSorted()).toEqual(['-10', '30']);
  // The values run from -10 to 30, a span of 40, so zero lies 10/40 = 25% from the left. The bar
  // for 30 starts there and is 75% wide; the bar for -10 ends there, 75% from the right, and is
  // 25% wide.
  const spans = [...view.$el.find('.table-bar')].map(({ style }) => [style.left, style.right, style.width].join());
  expect(spans.toSorted()).toEqual([',75%,25%', '25%,,75%']);

  // In an unselected block the tap must leave the state untouched; the same tap is repeated after
  // selecting.
  tap('.key-column-cell');
  expect(bars.stateProperties).toEqual({});
  view.isSelected = true;
  tap('.key-column-cell');
  tap('.value-column-cell');
  expect(bars.stateProperties).toEqual({ keyColumnExpanded: true, showBars: false });
  expect(view.$el.find('.key-column-cell').outerWidth()).toBe(144);
});

test('a long number shrinks to fit its column', async () => {
  // The added row raises the total from $40 to $1,234,567,930, too long for a table 187 wide.
  const { block: large } = await openClassicDashboard('Oslo,2025-02-01,Cocoa,1234567890,,,,,\n');
  const { view, texts } = mount(new BlockRenderer(), large('totals'));
  view.width = 187;
  await expect.poll(texts('.table-value')).toEqual(['$1,234,567,930', '20']);
  const [cell] = view.$el.find('.value-column-cell');
  // Waits until the column has become narrow, as the comparison below would prove little in a wide
  // cell. Equal scroll and client widths mean that the text no longer overflows.
  await expect.poll(() => cell.clientWidth).toBeLessThan(90);
  expect(cell.scrollWidth).toBe(cell.clientWidth);
});

test('a chart is drawn however late its data comes, and a reused one takes the new axes', async () => {
  const late = block('trend', { valueAxis: { title: 'First', displayTitle: true } });
  const arrival = $.Deferred();
  // The original is bound before the spy replaces it, so the delayed call still reaches the real
  // loading.
  const getData = late.dataProvider.getData.bind(late.dataProvider);
  vi.spyOn(late.dataProvider, 'getData').mockReturnValue(arrival.then(getData));
  const { view, texts } = mount(new CartesianChart(), late);
  const title = () => view.chartView?.chartModel?.cartesianProperties?.valueAxisProperties[0].labelProperties?.title;
  // The spinner has to show while the deferred is open; resolving it lets the real data through.
  await expect.poll(() => view.$el.find('[data-part-id="spinner"]').length).toBe(1);
  arrival.resolve();
  await expect.poll(title).toBe('First');
  expect(texts(READ_OUT)()).toEqual(['Sales', '$30', 'Feb', '']);

  const next = block('trend', { valueAxis: { title: 'Second', displayTitle: true }, defaultLaserPosition: 'LEFT' });
  // The second block has series 1 chosen and its laser at the left, so the read-out moves from
  // Sales in Feb to Plan in Jan.
  view.data = { ...next, stateProperties: { seriesIndex: 1, valueIndex: 1 } };
  await expect.poll(title).toBe('Second');
  // The read-out below is read without polling, so the chart context must first have lost its
  // corrupt mark and the view must be validated.
  await expect.poll(() => view.chartView?.chartModel?.chartContext?.isCorrupt).toBe(false);
  view.validate();
  expect(texts(READ_OUT)()).toEqual(['Plan', '$20', 'Jan', '']);
});

test('a tap on the series’ name takes the highlight along, also after a drag over columns has chosen the series', async () => {
  const { view, texts, tap } = mount(new CartesianChart(), block('trend', { chartType: 'COLUMN_CHART' }));
  await expect.poll(() => view.chartView?.chartModel?.chartContext?.isCorrupt).toBe(false);
  view.isSelected = true;
  view.validate();
  const context = view.chartView?.chartModel?.chartContext;
  // What a drag does.
  if (context) context.selectedSeriesIndex = 1;
  await expect.poll(texts('.field-label')).toEqual(['Plan']);
  // The tap steps on from the series chosen by the drag, from index 1 round to 0. The context must
  // follow, or label and highlight would name different series.
  tap('.field-label');
  await expect.poll(texts('.field-label')).toEqual(['Sales']);
  expect(context?.selectedSeriesIndex).toBe(0);
});

test('measures side by side are each written in their own format, and their total in none', async () => {
  const bars = mount(new BlockRenderer(), block('totals'));
  await expect.poll(bars.texts('.table-value')).toEqual(['$40', '20']);
  // entries() pairs each measure with its index, which picks the wedge: 0 is Sales, 1 is Change.
  // The total 40 + 20 = 60 mixes two formats and so is written without a currency.
  for (const [valueIndex, wedge] of [
    ['Sales', '$40'],
    ['Change', '20'],
  ].entries()) {
    const pie = mount(new CartesianChart(), { ...block('parts'), stateProperties: { seriesIndex: 0, valueIndex } });
    await expect.poll(pie.texts(READ_OUT)).toEqual([...wedge, 'Total', '60']);
  }
});

test('a stack of amounts and plain numbers has no currency on its axis, nor in its total', async () => {
  const { view, texts } = mount(new CartesianChart(), block('stack'));
  await expect.poll(texts(READ_OUT)).toEqual(['Sales', '$30', 'Feb', '20']);
  const [axis] = view.chartView?.chartModel?.cartesianProperties?.valueAxisProperties ?? [];
  // Calls the axis's own label function for the tick at 20, which must give "20" and not "$20".
  expect(axis?.labelProperties?.tickLabelFunction?.(20, { tickMinimum: 0, tickMaximum: 20, tickStepSize: 20 })).toBe(
    '20',
  );
});

test('a pie opens on a member that has a value', async () => {
  // Cocoa's amount is left empty, so the pie has to pass over it and open on Coffee.
  const { block: blockWithGap } = await openClassicDashboard('Oslo,2025-02-01,Cocoa,,,,,,\n');
  const { texts } = mount(new CartesianChart(), blockWithGap('mix'));
  await expect.poll(texts('.field-label, .field-value-label')).toEqual(['Coffee', '$30']);
});

test('taps step round the wedges of a pie and show their shares, unless its span shows those already', async () => {
  const mix = block('mix');
  const { view, texts, tap } = mount(new CartesianChart({ fixedSize: true }), mix);
  const wedge = texts('.field-label, .field-value-label');
  await vi.waitFor(() => expect(view.dataHydrated).toBe(true));
  view.isSelected = true;
  const first = wedge();
  tap('.tap-area-1');
  await expect.poll(wedge).not.toEqual(first);
  // Sorted because either wedge may come first; what matters is that one tap leads to the other.
  expect([first, wedge()].toSorted()).toEqual([
    ['Coffee', '$30'],
    ['Tea', '$10'],
  ]);
  tap('.tap-area-2');
  // Of a total of 40, Coffee's share is 30/40 = 75% and Tea's 10/40 = 25%.
  await expect.poll(() => wedge()[1]).toMatch(/^[27]5%$/);

  // The span is changed inside the block's own item, so layout() is called to apply it. At two
  // columns without a fixed size, the amount returns in place of the share.
  mix.rovenItem.colSpan = 2;
  view.fixedSize = false;
  view.layout();
  expect(wedge()[1]).toMatch(/^\$/);
});

test('a comparison with its numbers in its configuration needs no others', async () => {
  // The trend is the distance from the target relative to it: (-80 - 100) / 100 = -180%. Negative
  // amounts are written in parentheses.
  const inline = block('toPlan', { value: -80, target: 100, valueLabel: 'Made', targetLabel: 'Due' });
  const { texts } = mount(new ComparisonContent(), inline);
  await expect
    .poll(texts(`${READ_OUT}, .part-trend-value`))
    .toEqual(['Made', '($80.00)', 'Due', '$100.00', '-180.00%']);
});
