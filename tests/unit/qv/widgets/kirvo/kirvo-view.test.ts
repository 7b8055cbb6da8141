/*
 * Runs the whole board in a real browser page on a document with 120 stores. Each test opens it
 * through one helper that sets the viewport, waits for the first label and the expanded chart, and
 * registers the cleanup. After that the tests scroll, tap, resize or set properties and poll the
 * page until the result appears, since data and drawing arrive later. Some also reach into the
 * scene behind the canvases to compare the chart objects themselves.
 */
import { setProperties } from 'platform/set-properties';
import 'css/base.css';
import { range } from 'es-toolkit';
import { $ } from 'platform/page';
import { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { FormFactor } from 'qv/data/device/form-factor';
import { OrlaniData } from 'qv/data/orlani-data';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { rejected } from 'qv/execution/settled';
import { KirvoView } from 'qv/widgets/kirvo/kirvo-view';
import { BOARD_WITH_ONE_INDICATOR } from 'support/document-fixtures';
import { openDocument } from 'support/documents';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

const WAIT = { timeout: 20_000 };

/** One indicator for 120 stores. Store n sold 10 n in January and 11 n in February, against a plan of 600. */
async function showBoard(width: number, height: number, fixture = BOARD_WITH_ONE_INDICATOR) {
  // The viewport is set before the form factor is taken and the board is built, so both start from
  // the size under test.
  await page.viewport(width, height);
  FormFactor.setCurrent();
  const board = setProperties(new KirvoView(await openDocument(fixture)), { width, height });
  document.body.append(board.el);
  onTestFinished(() => {
    // Mocks go first, so that the board is destroyed with the real methods back in place.
    vi.restoreAllMocks();
    board.destroy().$el.remove();
  });
  // Returns a function and not a text, so that each poll reads the page anew.
  const textOf = (selector: string) => () => board.$el.find(selector).first().text();
  // A test gets the board only once the first store and the expanded chart are there; acting
  // earlier would race with the loading.
  await expect.poll(textOf('.kirvo-view-label h5'), WAIT).toBe('Store 1');
  await expect.poll(() => board.$el.find('.state-expanded canvas').length, WAIT).toBe(1);
  return { board, textOf };
}

/**
 * Finds the charts through the scene renderer attached to each canvas. A canvas without one adds
 * nothing, and other scene children are filtered out.
 */
function chartsOf($element: JQuery): DynamicChart[] {
  const drawn = $element
    .find('canvas')
    .toArray()
    .flatMap((canvas) => canvas.sceneRenderer?.stage.children ?? []);
  return drawn.filter((chart) => chart instanceof DynamicChart);
}

beforeAll(() => loadStrings());

test('a lone indicator is expanded on an upright tablet, and has no dots', async () => {
  const { board } = await showBoard(768, 1024);
  expect(board.kpiView.$el.find('.state-expanded canvas')).toHaveLength(1);
  expect(board.pageIndicator.visible).toBe(false);
  expect(board.kpiView.doubleTappable).toBe(false);
  expect(board.kpiView.$el.find('h1').text()).toBe('Revenue');
});

test('a long list reuses its rows, draws them on one scale, and keeps its last member when it grows', async () => {
  const { board, textOf } = await showBoard(1280, 800);
  const { titleColumn, $el: $list } = board.listView;
  // Moves down 8 rows of 32 pixels at a time, from row 7 to row 119, the last of 120. The frame
  // awaited after each step lets the list react before the next.
  for (let row = 7; row <= 119; row += 8) {
    titleColumn.verticalScrollPosition = row * 32;
    await new Promise(requestAnimationFrame);
  }
  await expect.poll(() => board.listView.dataObjectList?.selectedIndices, WAIT).toEqual([119]);
  // The store number is read from the selected row, so the check does not depend on the order of
  // the list. Its February figure is 11 times that number: store 120 gives 1320 once separators
  // are stripped.
  const store = Number((await board.listView.selectedRow)?.[0]?.toString().replace('Store ', ''));
  await expect.poll(() => textOf('.state-expanded h2')().replace(/\D/g, ''), WAIT).toBe(String(store * 11));

  const bars = chartsOf($list);
  // Far fewer charts than the 120 rows shows that they are reused, and a set of size one shows
  // that their axes share a maximum.
  expect(bars.length).toBeLessThan(20);
  const scales = bars.map(({ transitionManager: { _toYAxis } }) => _toYAxis.plotMaximum);
  expect(new Set(scales).size).toBe(1);

  // Taken as a plain number before the resize, so that the new height can be compared with it.
  const { pixelHeight } = titleColumn;
  board.height = 1200;
  board.invalidateLayout();
  await expect.poll(() => titleColumn.el.clientHeight, WAIT).toBeGreaterThan(pixelHeight);
  await new Promise(requestAnimationFrame);
  expect(titleColumn.verticalScrollPosition).toBe(119 * 32);

  // The charts were collected beforehand and can still be asked after this. The cleanup destroys
  // the board again, so destroy has to bear a second call.
  board.destroy();
  expect(bars.every(({ destroyed }) => destroyed)).toBe(true);
});

test('beside the names, a large phone has room for billions with their cents', async () => {
  const { description, csv } = BOARD_WITH_ONE_INDICATOR;
  const fields = description.fields.map((field) => (field.dataType ? { ...field, format: '¤#,##0.00' } : field));
  // Widens the figures in the raw text: each plan of 600 becomes 1234567890.12, and the digits
  // after Tea get a prefix, so that 10 would become -123456710.
  const amounts = csv?.replaceAll(',600,', ',1234567890.12,').replaceAll(',Tea,', ',Tea,-1234567');
  const { board } = await showBoard(430, 932, { csv: amounts, description: { ...description, fields } });
  const cells = board.listView.$el.find('li.kirvo-row > .part-kirvo-list-cell').toArray();
  // Without this, an empty list would pass the overflow check below.
  expect(cells.length).toBeGreaterThan(10);
  // A cell whose content is wider than its box is cut off. Comparing texts with an empty list
  // names the offenders when it fails.
  expect(cells.filter((cell) => cell.scrollWidth > cell.clientWidth).map(({ textContent }) => textContent)).toEqual([]);
});

test('another period moves the mark without feeding the chart again', async () => {
  const { board, textOf } = await showBoard(1280, 800);
  const [chart] = chartsOf(board.chartView.$el);
  const { data } = chart;
  board.chartView.selectedValueIndex = 0;
  // Store 1 sold 10 in January and 11 in February, so a text ending in 10 shows that the first
  // period has arrived.
  await expect.poll(textOf('li.kirvo-row > :nth-child(2)'), WAIT).toMatch(/10$/);
  expect(chart.selectionHandler?.selection).toMatchObject([{ valueIndices: [0] }]);
  // Compares identity: equal data in a new object would mean that the chart had been fed again.
  expect(chart.data).toBe(data);
});

test('a sort that fails gives the arrow back to the sort before it', async () => {
  const { board, textOf } = await showBoard(1280, 800);
  const [plan, sales] = board.$el.find('.kirvo-list-header .part-kirvo-list-cell');
  // The first tap sorts upwards and the second downwards, each awaited, which leaves store 120
  // with the highest sales on top.
  for (const state of ['state-ascending', 'state-descending']) {
    $(sales).trigger('tap');
    await expect.poll(() => sales.classList.contains(state), WAIT).toBe(true);
  }
  await expect.poll(textOf('.kirvo-view-label h5'), WAIT).toBe('Store 120');

  // Mocked only now, because the two sorts above have to succeed to give a state to return to.
  vi.spyOn(OrlaniData, 'setState').mockImplementation(() => rejected('The engine has gone.'));
  $(plan).trigger('tap');
  await new Promise(requestAnimationFrame);
  expect(plan.classList).toContain('state-default');
  expect(sales.classList).toContain('state-descending');
});

test('the page of the selected tile shows after a turn of the device, and after the tile has been expanded', async () => {
  const [indicator] = BOARD_WITH_ONE_INDICATOR.description.dataObjects ?? [];
  // The copies need ids of their own to count as 24 indicators.
  const dataObjects = range(24).map((index) => ({ ...indicator, id: `kpi${index}` }));
  const description = { ...BOARD_WITH_ONE_INDICATOR.description, dataObjects };
  const { board } = await showBoard(1280, 800, { ...BOARD_WITH_ONE_INDICATOR, description });
  const { kpiView, pageIndicator } = board;
  const leftOf = (selector: string) => () => kpiView.$el.find(selector)[0]?.getBoundingClientRect().left;
  // Sends the request as an event on the view, so no tap has to be placed.
  const ask = (path: string) => kpiView.trigger(PropertyChangeEvent.PROPERTY_CHANGE, new PropertyChangeEvent({ path }));
  kpiView.selectedIndex = 18;

  await page.viewport(375, 667);
  FormFactor.setCurrent();
  Object.assign(board, { width: 375, height: 667 }).invalidateLayout();
  // A precision of -1 allows less than 5 pixels either way, so the selected tile has to stand near
  // the left edge of the page in view.
  await expect.poll(leftOf('.state-selected'), WAIT).toBeCloseTo(10, -1);
  expect([kpiView.page, pageIndicator.selectedIndex]).toEqual([3, 3]);

  ask('expand');
  await expect.poll(leftOf('.state-expanded'), WAIT).toBe(0);
  ask('contract');
  await expect.poll(leftOf('.state-selected'), WAIT).toBeCloseTo(10, -1);
  expect([kpiView.page, pageIndicator.selectedIndex]).toEqual([3, 3]);
});
