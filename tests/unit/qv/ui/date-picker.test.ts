/*
 * Drives the stepper, the date picker and the date parser through rendered elements, and reads the
 * outcome back as label text or as the date property. Steps arrive as real pointer gestures, as
 * directly triggered presses or, where the repeat rate matters, under fake timers.
 */
import { setProperties } from 'platform/set-properties';
import { parseDate } from 'qv/ui/controlClasses/date-fields';
import { DatePicker } from 'qv/ui/date-picker';
import { Stepper } from 'qv/ui/stepper';
import { POINTER_KINDS, useHand } from 'support/gestures';
import { recordEvents, useStage } from 'support/screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';

beforeAll(() => loadStrings());

const labels = ({ $el }: DatePicker) => Array.from($el.find('.date-time'), (label) => label.textContent).join(' ');
const step = ({ $el }: DatePicker, place: number, way: 'up' | 'down') =>
  $el.find(`.step-${way}`).eq(place).triggerHandler('press');
const picker = (properties: object) => setProperties(new DatePicker(), properties);

// The press itself steps to 1. By 1050 ms six repeats have followed, at 500, 600 and so on to
// 1000, which gives 7, and the last second adds none.
test.each(['mouseup', 'touchcancel'])('a held stepper repeats after 500 ms, every 100 ms, until %s', (type) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const stepper = setProperties(new Stepper(), { minValue: 0, maxValue: 59 });
  stepper.$el.find('.step-up').trigger('mousedown');
  vi.advanceTimersByTime(499);
  expect(stepper.currentValue).toBe(1);
  vi.advanceTimersByTime(551);
  // The release is dispatched on the body, so a stepper that listened on its own button alone
  // would run on.
  document.body.dispatchEvent(new Event(type));
  vi.advanceTimersByTime(1000);
  expect(stepper.currentValue).toBe(7);
});

test.each(POINTER_KINDS)('a %s tap is one step, and wraps at the end', async (kind) => {
  const hand = useHand(kind);
  const stepper = setProperties(new Stepper(), { minValue: 1, maxValue: 31 });
  useStage().append(stepper.el);
  // However long the tap takes, it does not repeat.
  const [button] = stepper.$el.find('.step-down').repeatingPress({ delay: 60_000 });
  await hand.tap(button);
  // One step down from 1 wraps to 31. The second tap lands away from the button; a step from it
  // would show as 30.
  await hand.tap({ x: 300, y: 300 });
  expect(stepper.currentValue).toBe(31);
});

test.each([
  [{ dateFormat: 1 + 64 }, '2020 September 10 5 0'],
  [{ dateFormat: '8', dateStyle: '33' }, '15 Sept 2020'],
  [{ dateFormat: 32 }, '10 5'],
  [{ maxDate: '2019-03-02' }, 'March 2 2019'],
  [{ date: '2021-01-31', minDate: '2021-02-10' }, 'February 28 2021'],
])('with %o it shows "%s"', (properties, shown) => {
  // The row's properties override the default date. In the last row, 31 January is raised to
  // February by the minimum, and the day is cut to 28 instead of becoming the 10th.
  expect(labels(picker({ date: new Date(2020, 8, 15, 10, 5), ...properties }))).toBe(shown);
});

test('the day follows the length of the month, and each step is one change', () => {
  const dates = picker({ date: '2020-03-31' });
  const log = recordEvents(dates, ['change']);
  step(dates, 0, 'down');
  expect(labels(dates)).toBe('February 29 2020');
  step(dates, 2, 'up');
  // March 31 becomes February 29 in 2020 and February 28 in 2021. The shortened day counts as part
  // of the same change, hence two events for two steps.
  expect([dates.date, log.length]).toEqual([new Date(2021, 1, 28), 2]);
});

test('a step onto the earliest day raises the time to the limit, and the year stops there', () => {
  const minDate = new Date(2020, 2, 15, 10, 30);
  const dates = picker({ date: '2020-03-16', minDate });
  // One day down gives 15 March at midnight, before the limit of 10:30, so the time is raised. A
  // year down would then pass the limit and has no effect.
  step(dates, 1, 'down');
  step(dates, 2, 'down');
  expect(dates.date).toEqual(minDate);
});

test.each([
  ['1.5', new Date(1500)],
  ['12', new Date(12)],
  ['2020-03-15', new Date(2020, 2, 15)],
  ['15 March 2020', new Date(2020, 2, 15)],
  [String(new Date(2020, 2, 15, 8)), new Date(2020, 2, 15, 8)],
  ['', null],
  ['soon', null],
])('"%s" is read as %s', (text, date) => {
  // A number with a fraction counts as seconds and a whole one as milliseconds. A bare ISO date
  // means local midnight here, whereas the Date constructor would take it as UTC.
  expect(parseDate(text)).toEqual(date);
});

test('what is no date is refused and changes nothing', () => {
  const dates = picker({ date: '2020-03-15' });
  expect(() => Object.assign(dates, { date: 0 })).toThrow('Specified date is invalid');
  expect(() => Object.assign(dates, { date: 'soon' })).toThrow('date property is invalid');
  expect(labels(dates)).toBe('March 15 2020');
});
