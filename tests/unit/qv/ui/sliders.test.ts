/*
 * Tests the sliders and the progress bar, by assigning properties and by real pointer and keyboard
 * input. The bars are mounted at a known place and length, so a pointer position translates
 * directly into a value: on a range of 0 to 100, 2 px make one unit. Tests that drag compare the
 * value, the thumb position and the recorded events.
 */
import { $ } from 'platform/page';
import { KORM } from 'qv/core/korm';
import { ProgressBar } from 'qv/ui/progress-bar';
import { RangeSlider } from 'qv/ui/range-slider';
import { Scroller } from 'qv/ui/scroller';
import { Slider } from 'qv/ui/slider';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { recordEvents, useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

/** On this stage a bar is 200 px long; `at` gives a spot along it. */
const mount = (view: { el: HTMLElement }) => useStage({ left: 50, top: 50, width: 200 }).append(view.el);
/**
 * The stage begins at 50, so x counts from the start of the bar, and y lies 5 px below its top.
 */
const at = (x: number) => ({ x: 50 + x, y: 55 });

/**
 * Gives the middle of the thumb on the same scale as the helper above, so 0 is the start of the
 * bar and 200 its end.
 */
function thumbCentre(slider: Slider): number {
  const { left, width } = slider.$el.find('.thumb')[0].getBoundingClientRect();
  return Math.round(left + width / 2 - 50);
}

describe('Slider', () => {
  test('snaps, follows its ends and refuses what breaks the range', () => {
    const slider = new Slider();
    const changes: number[] = [];
    $(slider).on('change', (_event, value: number) => void changes.push(value));
    // Text is accepted and converted: 42.6 snaps to 43.
    slider.value = '42.6';
    expect(slider.value).toBe(43);
    Object.assign(slider, { snapInterval: 5, minValue: 50 });
    // The assignment of 43 is not in the log, but values moved by other settings are: the interval
    // of 5 takes 43 to 45, and the new minimum lifts it to 50.
    expect(changes).toEqual([45, 50]);
    expect(() => Object.assign(slider, { value: 100.5 })).toThrow(
      'Slider: value(100.5) must be greater than minValue(50) and less than maxValue(100).',
    );
    expect(() => Object.assign(slider, { minValue: 150 })).toThrow('minValue(150) must be less than maxValue(100).');
    // A refused assignment leaves both the end and the value as they were.
    expect([slider.minValue, slider.value]).toEqual([50, 50]);
  });

  test.each([
    { minValue: 150, maxValue: 300, value: 200 },
    { minValue: -10, maxValue: 0, value: -5 },
    { minValue: 0, maxValue: 1, value: 0.3, snapInterval: 0.1 },
  ])('takes %o from its options and from markup', (options) => {
    const attributes = Object.entries(options).map(([name, value]) => `${name}="${value}"`);
    const { slider } = KORM.instantiate<{ slider: Slider }>(
      `<qv_Class className="qv.ui.Slider" instanceId="slider">
        <qv_arguments><qv_Object ${attributes.join(' ')} /></qv_arguments>
      </qv_Class>`,
    );
    expect(new Slider(options)).toMatchObject(options);
    // Attributes are text in the markup, but the match is strict about types, so the slider must
    // hold real numbers.
    expect(slider).toMatchObject(options);
  });

  test.each(POINTER_KINDS)('jumps to a %s press, follows it and settles on a step, scrolling nothing', async (kind) => {
    const hand = useHand(kind);
    const slider = new Slider({ snapInterval: 10 });
    const scroller = new Scroller();
    // The contents are far taller than the stage, so the scroller could move; otherwise the final
    // check would prove nothing.
    scroller.scrollContents = $('<div>').css({ height: 2000, display: 'flow-root' }).append(slider.el);
    mount(scroller);
    scroller.validate();
    onTestFinished(() => scroller.destroy());
    const log = recordEvents(slider, ['start', 'end']);

    await hand.press(at(106));
    // 106 px is 53, which snaps to 50, while the thumb stays under the pointer at 106 during the
    // drag.
    expect([slider.value, thumbCentre(slider)]).toEqual([50, 106]);
    await hand.move({ x: 130, y: 60 });
    // The pointer is now at 236, beyond the end, so value and thumb stop at 100 and 200.
    expect([slider.value, thumbCentre(slider)]).toEqual([100, 200]);
    await hand.move({ x: -170 });
    await hand.release();
    // 236 - 170 = 66 px gives 33, which snaps to 30. On release the thumb leaves the pointer and
    // settles at 60, the place of that step.
    expect([slider.value, thumbCentre(slider), log]).toEqual([30, 60, ['start', 'end']]);
    expect([scroller.scrollY, scroller.scrollMode]).toEqual([0, Scroller.SCROLL_MODE_IDLE]);
  });

  test('a cancelled touch ends the drag, and a slider without a thumb starts none', async () => {
    const hand = useHand('touch');
    const slider = new Slider();
    mount(slider);
    const log = recordEvents(slider, ['start', 'end']);
    await hand.press(at(100));
    slider.el.dispatchEvent(new Event('touchcancel', { bubbles: true }));
    await hand.move({ x: 60 });
    await hand.release();
    slider.draggable = false;
    slider.validate();
    await hand.tap(at(20));
    // The press at 100 gave 50. The move after the cancel would have led to 80 and the last tap to
    // 10, so both were ignored.
    expect([slider.value, log]).toEqual([50, ['start', 'end']]);
  });
});

describe('RangeSlider', () => {
  test('one thumb pushes the other, which returns to where they met, and the values never cross', async () => {
    const hand = useHand();
    await loadStrings();
    const slider = new RangeSlider({ maxValue: 1, snapInterval: 0.01, values: [0.2, 0.6] });
    mount(slider);
    slider.validate();
    const reports: number[][] = [];
    slider.on(RangeSlider.EVENT_VALUE_CHANGED, (_event, values) => reports.push([...values]));

    await hand.tap(at(190));
    // The upper thumb is at 120, so a tap at 190 hits the bare track, which changes nothing here.
    expect(reports).toEqual([]);
    await hand.press(at(36));
    await hand.move({ x: 104 });
    // The pointer is at 36 + 104 = 140 px, which is 0.7, and the upper thumb has been pushed along
    // from 0.6.
    expect(slider.values).toEqual([0.7, 0.7]);
    await hand.move({ x: -40 });
    await hand.release();
    // Back at 100 px the lower value is 0.5, and the upper one stays at 0.6, where the two met,
    // instead of at the 0.7 it was pushed to.
    expect(slider.values).toEqual([0.5, 0.6]);
    const thumbs = [...slider.el.querySelectorAll('[role=slider]')];
    expect(thumbs.map((it) => `${it.ariaLabel} ${it.ariaValueNow}`)).toEqual(['Lower Limit 0.5', 'Upper Limit 0.6']);
    expect(reports.filter(([lower, upper]) => lower > upper)).toEqual([]);

    (thumbs[1] as HTMLElement).focus();
    await userEvent.keyboard('{ArrowRight}{ArrowUp}{ArrowLeft}');
    // Right and up each add one step of 0.01 and left takes one away: 0.6, 0.61, 0.62, 0.61.
    expect(slider.values).toEqual([0.5, 0.61]);
  });

  test('warns about a value outside the range, and moves values that a new end passes', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const slider = new RangeSlider({ minValue: 150, maxValue: 300, values: [160, 400] });
    slider.minValue = 200;
    // 400 is kept in spite of the warning, and only 160 is moved, to the new minimum. Raising that
    // end adds no second warning.
    expect([slider.values, warn.mock.calls.length]).toEqual([[200, 400], 1]);
    warn.mockRestore();
  });
});

test('a progress bar clamps its fraction, and runs when given none', () => {
  const bar = new ProgressBar({ progress: 1.5 });
  mount(bar);
  const [fill] = bar.$el.find('.fill');
  bar.progress = 0 / 0;
  bar.validate();
  // Not a number means no known fraction: the fill switches to the running animation, while
  // progress still reads 1, the clamped 1.5.
  expect([bar.progress, getComputedStyle(fill).animationName]).toEqual([1, 'indeterminateProgress']);
  bar.progress = 0.5;
  bar.validate();
  expect([fill.style.width, getComputedStyle(fill).animationName]).toEqual(['50%', 'none']);
});
