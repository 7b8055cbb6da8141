import { NavigationController } from 'qv/ui/navigation-controller';
import { ViewController } from 'qv/ui/view-controller';
import { ButtonFactory } from 'qv/utils/button-factory';

/** Raised by a sheet when its Done button has closed it. */
const EVENT_SHEET_CLOSE = 'part-action-close';

/** Slides a screen up over the presenter, under a bar of its own. */
export function presentSheet(presenter: ViewController, sheet: ViewController, onDismiss?: () => void): void {
  const navigation = new NavigationController({ rootViewController: sheet, smartEvents: true });
  if (onDismiss) navigation.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, onDismiss);
  presenter.presentViewController(navigation);
}

/** The button that closes a presented sheet. */
export function doneButton(sheet: ViewController): JQuery {
  return ButtonFactory.create(ButtonFactory.TYPE_DONE)
    .addClass('part-action-close')
    .on('tap', () => {
      sheet.presentingNavigationController?.dismissViewController();
      sheet.trigger(EVENT_SHEET_CLOSE);
    });
}
