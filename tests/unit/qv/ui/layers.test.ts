/*
 * Stacks popovers, an alert, a lock layer and a splash element, then asks which of them keys,
 * touches and Escape can reach. The layers share one page, so each popover registers its own
 * dismissal for the end of the test.
 */
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { Alert } from 'qv/ui/alert';
import { isWithinReach } from 'qv/ui/layers';
import { Popover } from 'qv/ui/popover';
import { showLockLayer } from 'qv/ui/screens/lock-layer';
import { useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';

beforeAll(() => loadStrings());

function showPopover(settings: Partial<Popover> = {}): Popover {
  const popover = setProperties(new Popover(), { useShowTransition: false, content: $('<input>') }, settings);
  // This also runs for popovers that a test has already dismissed, so a second dismissal must do
  // no harm.
  onTestFinished(() => popover.dismiss());
  popover.show();
  return popover;
}

test('keys reach only what no modal layer covers, in whichever order the layers come and go', () => {
  const [stage] = useStage();
  const plain = showPopover();
  expect([stage, plain.el].map(isWithinReach)).toEqual([true, true]);
  const modal = showPopover({ modal: true });
  expect([stage, plain.el, modal.el].map(isWithinReach)).toEqual([false, false, true]);

  const unlock = showLockLayer($('<p>').text('Locked'));
  // An alert that comes up beneath the lock covers a popover that comes later still.
  Alert.show('News');
  const late = showPopover();
  const [alert] = $('.alert');
  expect([modal.el, alert, late.el].map(isWithinReach)).toEqual([false, false, false]);
  unlock();
  // With the lock gone, the alert is the topmost modal layer. The late popover stays out of reach
  // although it was shown after the alert.
  expect([modal.el, alert, late.el].map(isWithinReach)).toEqual([false, true, false]);
  $(alert).find('button').trigger('tap');
  modal.dismiss();
  // No modal layer is left, and plain popovers do not cover each other or the stage.
  expect([stage, plain.el, late.el].map(isWithinReach)).toEqual([true, true, true]);
});

test('the launch picture takes the touches from a layer that it still covers', () => {
  const $splash = $('<div id="splash">').css({ position: 'fixed', inset: 0, zIndex: 1e6 }).appendTo('body');
  onTestFinished(() => void $splash.remove());
  showPopover({ modal: true });
  // The hit test returns the topmost element at that point, so the modal layer has to stack below
  // the splash's 1e6.
  expect(document.elementFromPoint(5, 5)).toBe($splash[0]);
});

test('one Escape closes only the top layer, wherever the focus is', async () => {
  const popovers = [showPopover(), showPopover({ modal: true }), showPopover()];
  // A dismissed popover may still be in the page while it leaves, so one marked as out counts as
  // closed.
  const open = () => popovers.map(({ el }) => el.isConnected && !el.matches('.out'));
  // The focus sits in the middle popover, yet Escape has to close the third.
  popovers[1].el.querySelector('input')?.focus();
  await userEvent.keyboard('{Escape}');
  expect(open()).toEqual([true, true, false]);
  const answer = Alert.show({ cancelButton: 'No' });
  await userEvent.keyboard('{Escape}');
  // Escape answers the alert with -1 and must not travel on to the popovers beneath it.
  expect(await answer).toBe(-1);
  expect(open()).toEqual([true, true, false]);
});
