/*
 * Mounts a classic dashboard and checks where its blocks go on a tablet and a phone, how a
 * bookmark is restored and what a failed load shows. A mounted view gets its size from resize, so
 * a test can act on it before the blocks are laid out. Much of the layout settles later and is
 * therefore polled.
 */
import { FormFactor } from 'qv/data/device/form-factor';
import { gridRowCount, placeOf } from 'qv/veveravod/client/roven/grid-places';
import { RovenViewV1 } from 'qv/veveravod/client/widgets/roven/roven-view';
import { openClassicDashboard } from 'support/classic-blocks';
import { loadChartStyleSheet } from 'support/classic-chart';
import { useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';

beforeAll(() => Promise.all([loadChartStyleSheet(), loadStrings()]));

async function mount(formFactor: 'phone' | 'tablet') {
  // The form factor is fixed before the view is built, so that construction already sees it.
  vi.spyOn(FormFactor, 'getCurrent').mockReturnValue(formFactor);
  const { reportID, configuration, widgetMetadata } = await openClassicDashboard();
  const view = new RovenViewV1({ reportID, configuration, widgetMetadata });
  useStage().append(view.el);
  onTestFinished(() => void view.destroy());
  return view;
}

test('a grid has whole pages for its lowest block, wherever that is listed', () => {
  const items = [
    { id: 'tall', row: 1, rowSpan: 2 },
    { id: 'last', row: 0, column: 1 },
  ];
  // The tall block covers rows 1 and 2, so three rows are needed, rounded up to two pages of 2.
  // Going by the last item listed would give 2.
  expect(gridRowCount(items.map(placeOf), 2)).toBe(4);
});

test('an upright tablet fills two columns in reading order', async () => {
  const view = await mount('tablet');
  view.resize(600, 900);
  // A width of 600 gives columns of 300; y 900 is the row just below the visible height.
  expect(await view.getBoundsForItemById('empty')).toMatchObject({ x: 0, y: 900, width: 300, height: 300 });
});

test("in a phone's list tables are as tall as their rows, and a tapped chart grows into the middle", async () => {
  const view = await mount('phone');
  view.resize(320, 600);
  const heights = () => [0, 1, 2, 3, 4, 5, 6].map((index) => view.currentLayout?.getBoundsForItem(index)?.height);
  await expect.poll(heights).toEqual([300, 300, 300, 300, 126, 102, 0]);
  // The sum of the heights: 4 × 300 + 126 + 102 + 0.
  await expect.poll(() => view.contentHeight).toBe(1428);

  view.$el.find('.pie-chart').trigger('tap');
  expect(heights()).toEqual([300, 450, 300, 300, 126, 102, 0]);
  // The grown chart runs from 300 to 750, so its middle is 525; less half the screen height, 300,
  // that is 225.
  await expect.poll(() => view.verticalScrollPosition).toBe(225);
  expect(view.$el.find('.selected .block-title').text()).toBe('Mix');
});

test('a bookmark that comes before the blocks restores their states and the place', async () => {
  const view = await mount('phone');
  const blockStates = { toPlan: { comparisonMethod: 'PERCENT' } };
  // There is no size yet, so the view must keep the bookmark until resize brings the blocks.
  view.loadBookmark({ blockStates, scrollObjectId: 'toPlan', selectedBlockIndex: -1 });
  view.resize(320, 600);
  await expect.poll(() => view.$el.find('.comparison .part-trend-value').text()).toBe('80%');
  // Two blocks of 300 lie above toPlan in the phone's list.
  expect([view.verticalScrollPosition, view.getScrollObjectId()]).toEqual([600, 'toPlan']);
  expect(view.getBlockStates()).toMatchObject(blockStates);
});

test('a dashboard that the engine refuses is replaced by a notice', async () => {
  const view = await mount('tablet');
  view.resize(600, 900);
  // Waits for a finished layout, so that the failure meets a dashboard already in place.
  await view.getBoundsForItemById('trend');
  view.node = { reference: { id: 12345 } };
  await expect.poll(() => view.$el.find('.screen-notice').text()).toContain('The data could not be loaded');
  // Blocks may stay in the page, but none may be visible behind the notice.
  expect([...view.$el.find('.block')].filter((block) => block.style.visibility !== 'hidden')).toEqual([]);
});
