import { $ } from 'platform/page';
import type { NavigationController } from 'qv/ui/navigation-controller';
import type { ViewController } from 'qv/ui/view-controller';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import backButtonTemplate from 'templates/qv/ui/navigation-bar/back-button.html';

/** A global page-library event: a back button is about to pop its screen. */
const BACK_BUTTON_EVENT = 'BACK_BUTTON_EVENT';

/** The button that leads back from a screen. */
export function makeBackButton(navigation: NavigationController, screen: ViewController, label?: string): JQuery {
  return parseMarkup(backButtonTemplate({ label })).on('tap', (event) => {
    event.preventDefault();
    if (!screen.navigationItem.backButtonAction) $(document).trigger(BACK_BUTTON_EVENT);
    navigation.popViewControllerFromBackButton(screen);
  });
}
