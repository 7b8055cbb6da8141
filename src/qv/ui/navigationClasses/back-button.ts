import { $ } from 'platform/page';
import type { NavigationController } from 'qv/ui/navigation-controller';
import type { NavigationItem } from 'qv/ui/navigation-item';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import backButtonTemplate from 'templates/qv/ui/navigation-bar/back-button.html';

/** A global page-library event: a back button is about to pop its screen. */
const BACK_BUTTON_EVENT = 'BACK_BUTTON_EVENT';

/** The button that leads back from an item's screen. It answers only once, so that a double tap pops one screen. */
export function makeBackButton(navigation: NavigationController, item: NavigationItem, label?: string): JQuery {
  return parseMarkup(backButtonTemplate({ label })).one('tap', (event) => {
    event.preventDefault();
    if (item.backButtonAction) {
      item.backButtonAction.call(navigation);
    } else {
      $(document).trigger(BACK_BUTTON_EVENT);
      navigation.popViewController();
    }
  });
}
