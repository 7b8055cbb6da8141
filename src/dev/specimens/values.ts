/*
 * Shows sliders, progress bars and a date picker in fixed states. The edge cases are a disabled
 * slider, a range whose two ends are both 50, and a progress that is not a number.
 */
import { section } from 'dev/specimen';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { DatePicker } from 'qv/ui/date-picker';
import { ProgressBar } from 'qv/ui/progress-bar';
import { RangeSlider } from 'qv/ui/range-slider';
import { Slider } from 'qv/ui/slider';

/**
 * Accepts anything with a `$el` and unwraps it, so different kinds of view can share one grid.
 */
const column = (...views: { $el: JQuery }[]) =>
  $('<div>')
    .css({ display: 'grid', gap: '32px', padding: 8 })
    .append(views.map(({ $el }) => $el));

export function show(holder: HTMLElement): void {
  column(
    new Slider({ value: 40, snapInterval: 10 }),
    setProperties(new Slider({ value: 70 }), { enabled: false }),
    new RangeSlider({ values: [20, 60] }),
    new RangeSlider({ values: [50, 50] }),
  ).appendTo(section(holder, 'Sliders'));
  column(new ProgressBar({ progress: 0.6 }), new ProgressBar({ progress: Number.NaN })).appendTo(
    section(holder, 'Progress'),
  );
  section(holder, 'Date picker').append(new DatePicker().el);
}
