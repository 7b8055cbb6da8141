import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import type { Template } from 'qv/core/template';
import { NavigationController } from 'qv/ui/navigation-controller';
import { TemplateNavigationItem } from 'qv/ui/template-navigation-item';
import { ViewController } from 'qv/ui/view-controller';

/** Raised by a sheet when its Done button has closed it. */
export const EVENT_SHEET_CLOSE = 'part-action-close';

/** Slides a screen up over the presenter, under a bar of its own. The back key dismisses it. */
export function presentSheet(presenter: ViewController, sheet: ViewController, onDismiss?: () => void): void {
  const navigation = new NavigationController({ rootViewController: sheet, smartEvents: true });
  const backButton = BackButtonController2.sharedInstence();
  const handlerID = backButton.push(() => presenter.dismissViewController());
  navigation.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => {
    backButton.removeByID(handlerID);
    onDismiss?.();
  });
  presenter.presentViewController(navigation);
}

/** A sheet's title and, while it is presented, its Done button. */
export function sheetNavigationItem(
  sheet: ViewController,
  tmpl: Template,
  isPresented = false,
): TemplateNavigationItem {
  const close = () => {
    sheet.presentingNavigationController?.dismissViewController();
    sheet.trigger(EVENT_SHEET_CLOSE);
  };
  return new TemplateNavigationItem({ tmpl, tmplModel: { isPresented }, events: { 'tap .part-action-close': close } });
}
