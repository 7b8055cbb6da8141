/*
 * Mounts a navigation controller around a sample screen. The element is appended first, then
 * layout is requested and the did-appear event is triggered by hand.
 */
import { sampleScreen } from 'dev/sample-screens';
import { $ } from 'platform/page';
import { NavigationController } from 'qv/ui/navigation-controller';
import { ViewController } from 'qv/ui/view-controller';

export function show(holder: HTMLElement): void {
  const navigation = new NavigationController({ rootViewController: sampleScreen(), smartEvents: true });
  $(holder).append(navigation.$el);
  navigation.requestLayout();
  navigation.trigger(ViewController.EVENT_VIEW_DID_APPEAR);
}
