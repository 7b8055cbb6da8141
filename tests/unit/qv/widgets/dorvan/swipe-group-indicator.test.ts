/*
 * Mounts the indicator on a test stage under a fake clock and drives it by setting its index or by
 * sending taps, then reads back the index, the title and the dots. A change locks out taps for a
 * while, so the tests move the clock on between taps that should count. The last table checks the
 * bare side calculation without mounting anything.
 */
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { SwipeGroupIndicator } from 'qv/widgets/dorvan/swipe-group-indicator';
import { sideOfEntry } from 'qv/widgets/dorvan/swipe-side';
import { useStage } from 'support/screens';
import { expect, onTestFinished, test, vi } from 'vitest';

const LOCK_MS = 500;

const GROUPS = [
  { title: 'Trend', type: 'CHART' },
  { title: 'To Plan', type: 'COMPARISON' },
  { title: 'Sales', type: 'SINGLE_VALUE' },
];

/**
 * The fake clock goes in before the indicator is built, so timers it starts can be advanced by
 * hand; it is destroyed before the real clock returns.
 */
function mountIndicator(swipeGroups = GROUPS) {
  vi.useFakeTimers();
  const indicator = setProperties(new SwipeGroupIndicator({ swipeGroups }), { width: 200 });
  useStage().append(indicator.$el);
  indicator.validate();
  onTestFinished(() => {
    indicator.destroy();
    vi.useRealTimers();
  });
  return indicator;
}

const tap = ($target: JQuery, clientX = 0) => $target.trigger($.Event('tap', { clientX }));

test('a change while the title is moving is shown once that has come to rest', () => {
  const indicator = mountIndicator();
  indicator.selectedIndex = 1;
  indicator.selectedIndex = 2;
  expect(indicator.pageIndicator.selectedIndex).toBe(2);
  vi.advanceTimersByTime(3 * LOCK_MS);
  expect(indicator.getPart('swipe-group-title').text()).toBe('Sales');
  expect(indicator.$el.hasClass('inspector')).toBe(false);
});

test('taps page by their side of the selected dot, except during a change and on the inspector', () => {
  const indicator = mountIndicator();
  const inspected = vi.fn();
  indicator.on(SwipeGroupIndicator.INSPECTOR_TAP, inspected);
  tap(indicator.$inspector);
  expect([inspected.mock.calls.length, indicator.selectedIndex]).toEqual([1, 0]);

  tap(indicator.$el, 5);
  // The first tap wraps from 0 to 2. The second comes within the lock and is dropped, otherwise
  // the index would be 1.
  tap(indicator.$el, 5);
  expect(indicator.selectedIndex).toBe(2);
  vi.advanceTimersByTime(LOCK_MS);
  tap(indicator.$el, 199);
  expect(indicator.selectedIndex).toBe(0);
  vi.advanceTimersByTime(LOCK_MS);
  // The side comes from the tapped dot here, as clientX is 0. The index moves one step to 1 and
  // does not jump to the last dot.
  tap(indicator.$el.find('li').last());
  expect(indicator.selectedIndex).toBe(1);
});

test('the selected dot stays in sight among more than fit', () => {
  const indicator = mountIndicator(Array(40).fill(GROUPS[2]));
  const { left, right } = indicator.el.getBoundingClientRect();
  for (const index of [0, 20, 39]) {
    indicator.selectedIndex = index;
    const dot = indicator.$el.find('li.state-selected')[0].getBoundingClientRect();
    expect(dot.left).toBeGreaterThanOrEqual(left);
    expect(dot.right).toBeLessThanOrEqual(right);
  }
});

// The shorter way round decides, so 3 to 0 of 4 is one step forward. On a tie, as 0 to 2 of 4, the
// side is 1.
test.each([
  { from: 3, to: 0, count: 4, side: 1 },
  { from: 0, to: 3, count: 4, side: -1 },
  { from: 0, to: 2, count: 4, side: 1 },
  { from: 2, to: 1, count: 4, side: -1 },
  { from: 1, to: 0, count: 2, side: 1 },
])('of $count groups, $to follows $from from side $side', ({ from, to, count, side }) => {
  expect(sideOfEntry(from, to, count)).toBe(side);
});
