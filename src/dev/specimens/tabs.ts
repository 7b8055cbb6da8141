/*
 * Builds a bottom tab bar whose four tabs hold different containers: a nested tab controller, a
 * breadcrumb screen, a split view and a plain screen. Apart from the split view, each tab is
 * wrapped in a navigation stack; the split view has one on either side instead.
 */
import { sampleScreen } from 'dev/sample-screens';
import { MenuItem } from 'qv/ui/menu-item';
import { NavigationController } from 'qv/ui/navigation-controller';
import { SplitViewController } from 'qv/ui/split-view-controller';
import { TabViewController } from 'qv/ui/tab-view-controller';
import type { ViewController } from 'qv/ui/view-controller';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import breadcrumbTemplate from 'templates/qv/ui/breadcrumb-header.html';

/**
 * The order matters: items are made from these entries in turn, and the controllers in `show` are
 * listed in the same order.
 */
const TABS = {
  Gallery: 'gallery-icon',
  Favorites: 'favorites-icon',
  Connect: 'connect-icon',
  Downloads: 'recieve-icon',
};

const stack = (rootViewController: ViewController) => new NavigationController({ rootViewController });

function breadcrumbScreen(): ViewController {
  const screen = sampleScreen();
  screen.navigationItem.rightContent = null;
  const model = { nodes: [{ title: 'Europe' }, { title: 'Norway' }], title: 'Oslo' };
  // The template gives a string of markup, which has to be parsed before it can serve as content.
  screen.navigationItem.middleContent = parseMarkup(breadcrumbTemplate(model));
  return screen;
}

export function show(holder: HTMLElement): void {
  const inBar = new TabViewController();
  inBar.viewControllers = [sampleScreen(0), sampleScreen(1)];
  for (const screen of inBar.viewControllers) screen.navigationItem.rightContent = null;

  const split = new SplitViewController({ staticWidth: '45%' });
  split.leftContent = stack(sampleScreen(0));
  split.rightContent = stack(sampleScreen(1));

  const tabBarItems = Object.entries(TABS).map(([label, icon]) => new MenuItem({ label, icon }));
  const tabs = new TabViewController({ tabBarLocation: 'bottom', tabBarItems });
  tabs.viewControllers = [stack(inBar), stack(breadcrumbScreen()), split, stack(sampleScreen())];
  // Index 3 is Downloads. An entry added before it in `TABS` would move this label to another tab.
  tabBarItems[3].detailLabel = 3;
  holder.append(tabs.el);
}
