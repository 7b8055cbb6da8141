/*
 * Removes a touched row before or during the release of the finger and checks that the document
 * hears one touchend. Touch events go to the element where the touch began, so once that has left
 * the page they no longer bubble up to the document.
 */
import { $ } from 'platform/page';
import 'platform/orphaned-touches';
import { useHand } from 'support/gestures';
import { expect, onTestFinished, test, vi } from 'vitest';

test.each(['before', 'by'])('the document hears a release once when the touched row leaves %s it', async (moment) => {
  const hand = useHand('touch');
  const $row = $('<div><p>').css({ position: 'fixed', top: 0, width: 200, height: 200 }).appendTo(document.body);
  const heard = vi.fn();
  document.addEventListener('touchend', heard);
  onTestFinished(() => document.removeEventListener('touchend', heard));
  // The row has been touched itself, before its text is.
  await hand.tap({ x: 50, y: 150 });
  heard.mockClear();

  $row.children().css({ margin: 0, height: 100 });
  // Here the event is already on its way and reaches the document by itself; passing it on again
  // would count twice.
  if (moment === 'by') $row.children().on('touchend', () => void $row.remove());
  await hand.press({ x: 50, y: 50 });
  if (moment === 'before') $row.remove();
  await hand.release();
  expect(heard).toHaveBeenCalledOnce();
});
