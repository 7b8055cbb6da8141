/*
 * Checks two page indicators, a carousel and an icon by acting on them and recording what they
 * report. The indicator tests collect page events and compare the whole sequence at the end, so an
 * extra or missing event fails as surely as a wrong one. The carousel tests share a log of
 * departures and arrivals; waiting on it also empties it, so each expectation covers just the
 * events since the last wait.
 */
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { KORM } from 'qv/core/korm';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Carousel } from 'qv/ui/carousel';
import { Icon } from 'qv/ui/icon';
import type { PageIndicator } from 'qv/ui/page-indicator';
import { PageIndicator2 } from 'qv/ui/page-indicator2';
import { View2 } from 'qv/ui/view2';
import { useHand } from 'support/gestures';
import { useStage } from 'support/screens';
import pageIndicatorTemplate from 'templates/qv/ui/page-indicator.html';
import { describe, expect, test, vi } from 'vitest';

// Starting on page 3 of 0 to 3, `nextPage` wraps to 0. The tap on dot 3 moves only to 1, and the
// tap on dot 1, which is now the current one, steps back to 0. Setting -1 wraps to 3, and the last
// tap is ignored.
test('the page indicator wraps, and a tap moves it one page towards the dot', () => {
  const markup = pageIndicatorTemplate({ numPages: 4, selectedIndex: 3 });
  const dots = KORM.instantiate<{ instance: PageIndicator }>(markup).instance;
  const pages: number[] = [];
  dots.$el.on('selectedIndexChanged', (_event, { pageIndex }) => void pages.push(pageIndex));
  const tap = (index: number) => $(dots.el.children[index]).trigger('tap');
  dots.nextPage();
  tap(3);
  tap(1);
  dots.selectedIndex = -1;
  dots.ignoreTap = true;
  tap(0);
  expect([pages, dots.$el.find('.state-selected').index()]).toEqual([[0, 1, 0, 3], 3]);
});

test('the newer page indicator reports a page before storing it, by tap or fling', async () => {
  const hand = useHand();
  const dots = new PageIndicator2({ length: 4, selectable: true, dotGap: 10, height: 20 });
  useStage().append(dots.el);
  dots.validate();
  const seen: unknown[] = [];
  // Reading `selectedIndex` inside the listener shows the order: [0, 3] means that page 3 was
  // announced while 0 was still stored.
  dots.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { value }) => seen.push([dots.selectedIndex, value]));
  // The gap of 10 is split into 5 on each side of a dot.
  expect(dots.$el.children().css('padding')).toBe('2px 5px');

  await hand.tap(dots.el.children[3]);
  dots.goToPageAt(4);
  dots.swipeable = true;
  await hand.fling(dots.el, { x: 80 });
  expect(seen).toEqual([
    [0, 3],
    [3, 0],
  ]);
  dots.destroy();
});

describe('Carousel', () => {
  /** Logs each page that sets off, with where it starts, and each one that arrives. */
  async function makeCarousel() {
    const pages = [new View2(), new View2(), new View2()];
    const carousel = setProperties(new Carousel({ width: 300, height: 100 }), { length: 3 });
    carousel.rendererFunction = (index) => pages[index];
    const log: string[] = [];
    carousel.on(Carousel.EVENT_WILL_APPEAR, (_event, index) => log.push(`${index} from ${carousel.currentView?.x}`));
    carousel.on(Carousel.EVENT_DID_APPEAR, (_event, index) => log.push(`${index} in`));
    // `splice(0)` hands over the entries and clears the log, so the next length counts from zero
    // again.
    const until = (length: number) => vi.waitUntil(() => log.length >= length, 10_000).then(() => log.splice(0));
    useStage().append(carousel.el);
    // Even the first page slides in, from one carousel width to the left.
    expect(await until(2)).toEqual(['0 from -300', '0 in']);
    return { carousel, pages, until };
  }

  test('wraps both ways, and a step during a slide waits for its end', async () => {
    const { carousel, pages, until } = await makeCarousel();
    carousel.previous();
    // Validating here puts the slide to page 2 under way, so that `next` arrives in the middle of
    // it.
    carousel.validate();
    carousel.next();
    expect(await until(4)).toEqual(['2 from -300', '2 in', '0 from 300', '0 in']);
    // Page 0 came in from 300, so page 2 must have left the other way, to -300.
    await expect.poll(() => [0, 2].map((index) => pages[index].el.getBoundingClientRect().left)).toEqual([0, -300]);
  });

  test('a new renderer replaces the pages at once, and its page slides away like any other', async () => {
    const { carousel, pages, until } = await makeCarousel();
    const others = [new View2(), new View2(), new View2()];
    // Setting `_index` directly asks for no slide; the renderer assigned next then has to build
    // its current page from that index, which is `others[1]`.
    carousel._index = 1;
    carousel.rendererFunction = (index) => others[index];
    expect([carousel.currentView === others[1], pages[0].el.isConnected]).toEqual([true, false]);
    carousel.next();
    // One slide logs two entries, so four cover the new renderer's page and the step after it.
    await until(4);
    await expect.poll(() => others[1].x).toBe(-300);
  });
});

test('an icon has one glyph, which fits its box', () => {
  const icon = new Icon({ type: Icon.TREND_ARROW_UP, className: 'extra', width: 20, height: 16 });
  icon.type = Icon.TREND_ARROW_DOWN;
  icon.validate();
  // The expected classes are adjacent, so a leftover class of the first type between them would
  // fail the match.
  expect(icon.el.className).toContain('font-icon center overlay trend-down-icon extra');
  expect(icon.el.style.fontSize).toBe('16px');
});
