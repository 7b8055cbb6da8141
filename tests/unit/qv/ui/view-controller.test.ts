/*
 * Tests the life of a ViewController: making and destroying its view, its title, its layout, and
 * presenting another screen over it. Layout requests run synchronously, so sizes and events are
 * read right after the call. Attaching, showing and sliding away take time and are polled. The
 * sizes expected here follow from a stage of 400 by 600 px.
 */
import { $ } from 'platform/page';
import { ViewController } from 'qv/ui/view-controller';
import { LIFE_CYCLE, plainScreen, recordEvents, useStage } from 'support/screens';
import { expect, test, vi } from 'vitest';

test('the view is made on demand and again after it was destroyed, but attached only once', async () => {
  const screen = plainScreen('A', { id: 'a', classes: 'own' });
  screen.onAttachView = vi.fn();
  expect(screen.isViewLoaded()).toBe(false);
  const $stage = useStage().append(screen.el);
  await expect.poll(() => screen.onAttachView).toHaveBeenCalled();

  screen.onDestroyView();
  expect($stage.children()).toHaveLength(0);
  // Reading the element again makes a new view, which must carry the same id and classes as the
  // first.
  $stage.append(screen.el);
  expect(screen.$el.is('#a.own.view-controller')).toBe(true);
  expect(screen.onAttachView).toHaveBeenCalledOnce();
});

test('the navigation item follows the title only while it shows it', () => {
  const screen = plainScreen('A');
  screen.title = 'B';
  // A title alone is not copied to the item. Once the item's content equals the title it counts as
  // showing it, and the next title replaces it.
  expect(screen.navigationItem.middleContent).toBeUndefined();
  screen.navigationItem.middleContent = 'B';
  screen.title = 'C';
  expect(screen.navigationItem.middleContent).toBe('C');
});

// Half of the 400 px stage is 200, which cuts the requested 320 down, and the minimum of 350
// raises it. Only the wrapping screen takes its height from the content.
test.each([
  { name: 'fills its parent', options: {}, parent: '', width: undefined, style: ['100%', '100%'] },
  { name: 'wraps', options: { wrapHeight: true }, parent: '', width: 320, style: ['320px', '100px'] },
  { name: 'is held by a share', options: {}, parent: 'max-width: 50%', width: 320, style: ['200px', '100%'] },
  { name: 'is held by a minimum', options: {}, parent: 'min-width: 350px', width: 320, style: ['350px', '100%'] },
])('a screen $name, and a later request keeps that', ({ options, parent, width, style }) => {
  const screen = plainScreen('A', options);
  $('<div>').attr('style', parent).append(screen.el).appendTo(useStage());
  screen.requestLayout(width);
  // Without an argument the request must use the earlier width again and not fall back to filling
  // the parent.
  screen.requestLayout();
  expect([screen.el.style.width, screen.el.style.height]).toEqual(style);
});

test('neighbours and scrollers hear of a layout without starting another', () => {
  const [screen, neighbour] = [plainScreen('A'), plainScreen('B')];
  const $scroller = $('<div class="qv-scroller">');
  useStage().append(screen.el, neighbour.$el.append($scroller));
  const layouts = [screen, neighbour].map((each) => vi.spyOn(each, 'layout'));
  const log = recordEvents($scroller[0], ['layout_changed.scroller']);
  screen.requestLayout();
  // One request lays out each screen once. If the neighbour's layout started another for the first
  // screen, the counts would rise above 1.
  expect(layouts.map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  expect(log).not.toEqual([]);
});

test('a layout that fails does not block the next one', () => {
  const screen = plainScreen('A');
  useStage().append(screen.el);
  // Only the first measuring throws, so the second request shows whether the failed one left
  // anything behind that holds up a layout.
  vi.spyOn(screen, 'measure').mockImplementationOnce(() => expect.unreachable());
  expect(() => screen.requestLayout()).toThrow();
  screen.requestLayout(120);
  expect(screen.el.style.width).toBe('120px');
});

test('reading an invalid size measures at once, which leaves no size change to report', () => {
  const screen = plainScreen('A');
  useStage().append(screen.el);
  const log = recordEvents(screen, ['size_change']);
  screen.invalidateSize();
  // This read does the pending measuring itself, so validate() finds nothing to do and stays
  // silent. Without the read, validate() measures and sends the event, even though nothing was
  // resized here.
  expect(screen.measuredWidth).toBe(400);
  screen.validate();
  expect(log).toEqual([]);
  screen.invalidateSize();
  screen.validate();
  expect(log).toEqual(['size_change']);
});

test.each([true, false])(
  'a presented screen covers its presenter and dismisses itself (destroy: %s)',
  async (destroy) => {
    const [presenter, sheet] = [plainScreen('A'), plainScreen('B')];
    useStage().append(presenter.el);
    presenter.requestLayout();
    const covered = presenter.el.appendChild(document.createElement('button'));
    // The same list says which events are recorded and in which order they must have come by the
    // end.
    const log = recordEvents(sheet, LIFE_CYCLE);
    presenter.presentViewController(sheet);
    // A second screen offered while the sheet is being presented must not take its place.
    presenter.presentViewController(new ViewController());
    await expect.poll(() => sheet._isVisible).toBe(true);
    expect(sheet.el.getBoundingClientRect()).toMatchObject({ top: 0, width: 400, height: 600 });
    expect(covered.inert).toBe(true);

    sheet.dismissViewController(undefined, destroy);
    // The presenter's content is no longer inert as soon as the dismissal starts, but it ignores
    // the pointer until the sheet has slid away.
    expect([covered.inert, covered.style.pointerEvents]).toEqual([false, 'none']);
    expect(presenter.presentedViewController).toBeUndefined();
    await expect.poll(() => log).toEqual(LIFE_CYCLE);
    expect(covered.style.pointerEvents).toBe('');
    expect(presenter.el.textContent).toBe('A');
    expect(sheet.isViewLoaded()).toBe(!destroy);
  },
);

test('a deprecated operation warns and still works', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(plainScreen('A').get_title()).toBe('A');
  expect(warn).toHaveBeenCalledWith('ViewController.get_title is deprecated!');
});

test('a dismissed screen keeps its handlers when its presenter is destroyed before it has slid away', () => {
  const [presenter, presented] = [new ViewController(), new ViewController()];
  let clicks = 0;
  presented.$el.on('click', () => clicks++);
  presenter.presentViewController(presented);
  presenter.dismissViewController(undefined, false);
  // The presented view is still inside the presenter's element at this point. Destroying the
  // presenter must not clear the handlers of a screen that was dismissed with destroy set to
  // false.
  presenter.destroy();
  presented.el.click();
  expect(clicks).toBe(1);
});
