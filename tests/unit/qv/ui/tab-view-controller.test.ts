/*
 * Tests a tab controller with three plain screens: switching and resetting tabs, badges, layout
 * for each bar position, and revival after the view was destroyed. Clicks go through the entries
 * of the bar, and the effects are read from life cycle logs, the DOM and measured heights. Where
 * no bar location is given, the tabs are shown by the navigation controller that holds them.
 */
import { MenuItem } from 'qv/ui/menu-item';
import { NavigationController } from 'qv/ui/navigation-controller';
import { type TabChange, TabViewController, type TabViewControllerOptions } from 'qv/ui/tab-view-controller';
import { LIFE_CYCLE, plainScreen, recordEvents, useStage } from 'support/screens';
import { expect, test, vi } from 'vitest';

function makeTabs(options: TabViewControllerOptions = { tabBarLocation: 'bottom' }) {
  const tabs = new TabViewController(options);
  const screens = ['A', 'B', 'C'].map((title) => plainScreen(title));
  tabs.viewControllers = [...screens];
  // Looks the entry up on every call, because a rebuilt bar has new elements.
  const entry = (index: number) => tabs.tabBar?.children()[index];
  return { tabs, screens, entry };
}

test('tabs keep their state while hidden, and a second click resets', () => {
  const { tabs, screens, entry } = makeTabs();
  const [a, b] = screens;
  const ping = vi.fn();
  a.$el.on('ping', ping);
  // The inner call returns its log and the outer one adds to it, so the events of both screens
  // stand in one list in the order they happened.
  const log = recordEvents(b, LIFE_CYCLE, recordEvents(a, LIFE_CYCLE, [], 'a '), 'b ');
  tabs.on('tab_changed', (_event, change: TabChange) =>
    log.push(`${change.previousTab?.title}${change.currentTab?.title}`),
  );
  tabs.on('tab_reset', (_event, index: number) => log.push(`reset ${index}`));

  entry(1)?.click();
  entry(1)?.click();
  // The first click hides A completely before B appears and then reports the change; the second,
  // on the tab already selected, gives only a reset.
  expect(log.join()).toBe('a view_will_disappear,a view_did_disappear,b view_will_appear,b view_did_appear,AB,reset 1');
  expect(() => Object.assign(tabs, { selectedIndex: 3 })).toThrow('Index is out of bounds.');
  expect(tabs.tabBar?.find('.state-selected').text()).toBe('B');

  tabs.selectedViewController = a;
  a.$el.trigger('ping');
  // The handler on A still answers after A was taken out and put back, so its element was detached
  // with its handlers intact. Only the selected screen is in the DOM.
  expect([ping.mock.calls.length, tabs.el.contains(a.el), tabs.el.contains(b.el)]).toEqual([1, true, false]);
});

test('its own appearance reaches the screen on show once, however often the screens were assigned', () => {
  const { tabs, screens } = makeTabs();
  // B was assigned before and is now assigned again as the first tab, which must not make it
  // receive the appearance twice.
  tabs.viewControllers = screens.slice(1);
  const log = recordEvents(screens[1], LIFE_CYCLE);
  tabs.trigger('view_did_appear');
  expect([log, tabs._isVisible, tabs.el.contains(screens[0].el)]).toEqual([['view_did_appear'], true, false]);
});

test('a badge follows its menu item, also after the bar is rebuilt', async () => {
  const tabBarItems = ['A', 'B', 'C'].map((label) => new MenuItem({ label, icon: 'add-icon' }));
  const { tabs, entry } = makeTabs({ tabBarLocation: 'bottom', tabBarItems });
  tabBarItems[2].detailLabel = '3';
  // The badge text comes before the label in the entry.
  expect(entry(2)?.textContent).toBe('3C');

  // Without the first item, C moves from index 2 to 1, and its badge must move with it.
  tabs.tabBarItems = tabBarItems.slice(1);
  await expect.poll(() => entry(1)?.textContent).toBe('3C');
  // The same item object must still be linked to the rebuilt bar for this to remove the badge.
  tabBarItems[2].detailLabel = null;
  expect(tabs.$el.find('.qv-badge')).toHaveLength(0);
});

test.each(['top', 'bottom'] as const)('the screen gets what a bar at the %s leaves', (tabBarLocation) => {
  const { tabs, screens } = makeTabs({ tabBarLocation });
  useStage().append(tabs.el);
  const bar = () => tabs.$el.find('.tab-bar')[0].offsetHeight;
  tabs.requestLayout();
  expect(screens[0].el.offsetHeight).toBe(600 - bar());
  tabs.requestLayout(300, 400);
  // A call without sizes keeps the last ones given, here 300 by 400, and does not go back to the
  // 600 px of the stage.
  tabs.requestLayout();
  expect([tabs.el.offsetHeight, screens[0].el.offsetHeight]).toEqual([400, 400 - bar()]);
  tabs.requestLayout(300, 'auto');
  // With auto the height follows the contents: 100 px for the screen plus the bar.
  expect(tabs.el.offsetHeight).toBe(100 + bar());
});

test('without a location the tabs stand in the navigation bar and take no room', () => {
  const { tabs, screens } = makeTabs({});
  const navigation = new NavigationController({ rootViewController: tabs });
  useStage().append(navigation.el);
  navigation.requestLayout();
  tabs.selectedIndex = 1;
  tabs.tabBarData = [{ className: 'first' }];
  // Each title appears once, so neither the switch nor the new bar data has left a second set of
  // tabs behind.
  expect(navigation.navigationBar.$el.find('li').text()).toBe('ABC');
  // Only the 44 px of the navigation bar are taken from the 600.
  expect(screens[1].el.offsetHeight).toBe(600 - 44);
});

test('a view that was destroyed comes back with working tabs', () => {
  const { tabs } = makeTabs();
  // The controller stays in use after its view is destroyed; the access to its element that
  // follows must yield a bar that reacts to clicks.
  tabs.onDestroyView();
  tabs.$el.find('li')[2].click();
  expect(tabs.$el.find('.tab-view-contents').text()).toBe('C');
});
