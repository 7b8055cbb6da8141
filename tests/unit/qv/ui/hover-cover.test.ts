/*
 * Places a cover over a positioned target and sends it synthetic mouse and drag events. Visibility
 * and geometry are read from the browser, so the style sheet and a target that is really in the
 * page are both needed.
 */
import 'css/base.css';
import { HoverCover } from 'qv/ui/hover-cover';
import { beforeEach, expect, onTestFinished, test } from 'vitest';

const PLACE = 'position: absolute; left: 20px; top: 30px; width: 300px; height: 200px';

let target: HTMLElement;

beforeEach(() => {
  target = document.createElement('div');
  target.id = 'drop';
  target.style.cssText = PLACE;
  document.body.append(target);
  // Vitest runs a function returned from beforeEach as the clean-up after each test.
  return () => target.remove();
});

function coverTarget(drag: boolean) {
  // The cover is given just the id of its target and depends on the element that beforeEach has
  // put into the page.
  const cover = new HoverCover({ drag, target: { id: 'drop' } });
  onTestFinished(() => cover.destroy());
  return { cover, element: cover.$el[0] };
}

test.each([
  { drag: true, comes: 'dragenter', goes: 'dragleave' },
  { drag: true, comes: 'dragenter', goes: 'drop' },
  { drag: false, comes: 'mouseover', goes: 'mouseout' },
  { drag: false, comes: 'mouseover', goes: 'drop' },
])('$comes shows the cover, and $goes hides it, unless it is disabled', ({ drag, comes, goes }) => {
  const { cover, element } = coverTarget(drag);
  // Once shown, the cover lies over the target, so the leaving events go to the cover by default
  // and the arriving ones are sent to the target explicitly.
  const isShownAfter = (type: string, on = element) => {
    on.dispatchEvent(new MouseEvent(type, { bubbles: true }));
    return element.checkVisibility();
  };
  expect([element.checkVisibility(), isShownAfter(comes, target), isShownAfter(goes)]).toEqual([false, true, false]);
  cover.disable();
  expect(isShownAfter(comes, target)).toBe(false);
  cover.enable();
  expect(isShownAfter(comes, target)).toBe(true);
});

test('the cover lies on its target, also after a resize', async () => {
  const { element } = coverTarget(true);
  target.dispatchEvent(new DragEvent('dragenter'));
  expect(element.getBoundingClientRect()).toEqual(target.getBoundingClientRect());
  target.style.width = '100px';
  dispatchEvent(new Event('resize'));
  // The new place is polled for, because the cover need not have followed by the time the resize
  // event returns.
  await expect.poll(() => element.getBoundingClientRect()).toEqual(target.getBoundingClientRect());
});
