/*
 * Builds demo screens whose buttons drive the navigation stack they sit in. A screen supplies its
 * view through `onCreateView`, and a tap looks up the screen's navigation controller at that
 * moment, so the same screen works in a page's stack and in a presented sheet. Pushing creates the
 * next screen one level deeper, while presenting creates a separate stack that its own Cancel and
 * Done buttons dismiss. `showInStack` wraps a first screen in a stack and puts it in the page.
 */
import { $ } from 'platform/page';
import { NavigationController } from 'qv/ui/navigation-controller';
import { ViewController } from 'qv/ui/view-controller';

const TITLES = ['Gallery', 'Regional Sales', 'Northern Europe by Product Line and Quarter'];

/** A wrapping row of filled buttons, one for each action. */
export function actionButtons(actions: Record<string, (button: HTMLElement) => void>): JQuery {
  // Each key becomes the button's text, and its action receives the tapped button itself, not a
  // child the event may have started on.
  const buttons = Object.entries(actions).map(([label, action]) =>
    $('<button class="qv-button large">')
      .text(label)
      .on('tap', (event) => action(event.currentTarget)),
  );
  return $('<div class="dev-actions">').append(buttons);
}

function barButton(classes: string, label: string): JQuery {
  return $('<button class="qv-button">').addClass(classes).attr('aria-label', label);
}

/** A screen that can push a longer one, present a stack of its own, or change its title. */
export function sampleScreen(depth = 0): ViewController {
  // Titles repeat with depth: depth 2 gets the long one, and depth 3 starts again with 'Gallery'.
  const screen = new ViewController({ title: TITLES[depth % TITLES.length] });
  screen.navigationItem.rightContent = barButton('font-icon center search-icon', 'Search').add(
    barButton('font-icon center add-icon', 'Add'),
  );
  // The number of paragraphs is twice the depth plus one, so depth 0 has 1 and depth 2 has 5. The
  // optional chaining below makes a tap do nothing while the screen belongs to no navigation
  // controller.
  screen.onCreateView = () =>
    $('<div class="dev-screen">').append(
      Array.from({ length: 2 * depth + 1 }, () => $('<p>').text(`This is screen ${depth + 1} of its stack.`)),
      actionButtons({
        Push: () => screen.presentingNavigationController?.pushViewController(sampleScreen(depth + 1)),
        Present: () => screen.presentingNavigationController?.presentViewController(sampleSheet()),
        Rename: () => {
          screen.title = 'Renamed';
        },
      }),
    );
  return screen;
}

function sampleSheet(): NavigationController {
  const root = sampleScreen(1);
  const sheet = new NavigationController({ smartEvents: true });
  const close = () => sheet.dismissViewController();
  // `barButton` gives only an accessible label, so the visible text is set here. The next line
  // replaces the search and add buttons that `sampleScreen` put on the right.
  root.navigationItem.leftContent = barButton('', 'Cancel').text('Cancel').on('tap', close);
  root.navigationItem.rightContent = barButton('completion', 'Done').text('Done').on('tap', close);
  sheet.pushViewController(root, null, false, false);
  return sheet;
}

/** Fills the holder with a navigation stack that starts with this screen. */
export function showInStack(holder: HTMLElement, rootViewController: ViewController): void {
  const navigation = new NavigationController({ rootViewController, smartEvents: true });
  $(holder).append(navigation.$el);
  // Layout is requested after the append, when the stack's element is already in the holder. The
  // event follows by hand, because this function attaches the stack with a plain DOM append.
  navigation.requestLayout();
  navigation.trigger(ViewController.EVENT_VIEW_DID_APPEAR);
}
