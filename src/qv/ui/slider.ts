import { clamp } from 'es-toolkit';
import { $ } from 'platform/page';
import { SliderBar } from 'qv/ui/controlClasses/slider-bar';
import {
  DEFAULT_SCALE,
  fractionOf,
  NO_SNAPPING,
  type Numeric,
  rangeFault,
  settle,
  toNumber,
  valueAt,
} from 'qv/ui/controlClasses/slider-scale';
import { View, type ViewOptions } from 'qv/ui/view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { register } from 'qv/utils/register';
import sliderTemplate from 'templates/qv/ui/slider.html';

export interface SliderOptions extends ViewOptions {
  minValue?: Numeric;
  maxValue?: Numeric;
  value?: Numeric;
  snapInterval?: Numeric;
}

/**
 * Picks a number between two ends. Its events are the page library's. A setter throws where the ends would cross or
 * the value would leave them, so a pair of ends is best given together, in the options.
 */
export class Slider extends View {
  static readonly EVENT_DRAG_START = 'start';
  /** Carries the value. Raised by a drag, and by a new end or interval that moves the value. */
  static readonly EVENT_VALUE_CHANGED = 'change';
  static readonly EVENT_DRAG_END = 'end';

  declare private bar?: SliderBar;
  private _minValue?: number;
  private _maxValue?: number;
  private _snapInterval?: number;
  private _value?: number;
  private _draggable?: boolean;
  private _enabled?: boolean;

  constructor(options: SliderOptions = {}) {
    super({ ...options, tmpl: options.tmpl ?? sliderTemplate });
    this._maxValue = toNumber(options.maxValue ?? DEFAULT_SCALE.maxValue);
    this.minValue = options.minValue ?? DEFAULT_SCALE.minValue;
    if (options.snapInterval) this.snapInterval = options.snapInterval;
    if (options.value) this.value = options.value;
    this.validate();
  }

  get minValue(): number {
    return this._minValue ?? DEFAULT_SCALE.minValue;
  }

  set minValue(minValue: Numeric) {
    this._minValue = this.checked('minValue', minValue);
    this.correct(clamp(this.value, this.minValue, this.maxValue));
  }

  get maxValue(): number {
    return this._maxValue ?? DEFAULT_SCALE.maxValue;
  }

  set maxValue(maxValue: Numeric) {
    this._maxValue = this.checked('maxValue', maxValue);
    this.correct(clamp(this.value, this.minValue, this.maxValue));
  }

  /** Values are multiples of it. Null turns snapping off. */
  get snapInterval(): number {
    return this._snapInterval ?? DEFAULT_SCALE.snapInterval;
  }

  set snapInterval(interval: Numeric | null | undefined) {
    this._snapInterval = toNumber(interval ?? NO_SNAPPING);
    this.correct(settle(this.value, this));
  }

  get value(): number {
    return this._value ?? 0;
  }

  set value(value: Numeric) {
    const settled = settle(this.checked('value', value), this);
    if (settled === this.value) return;
    this._value = settled;
    this.invalidateProperty('value');
  }

  /** When false, there is no thumb. */
  get draggable(): boolean {
    return this._draggable ?? true;
  }

  set draggable(draggable: boolean) {
    this._draggable = draggable;
    this.invalidateProperty('draggable');
  }

  get enabled(): boolean {
    return this._enabled ?? true;
  }

  set enabled(enabled: boolean) {
    this._enabled = enabled;
    this.invalidateProperty('enabled');
  }

  override initialize(): void {
    this.bar?.destroy();
    this.bar = new SliderBar(this.$el, {
      start: () => $(this).triggerHandler(Slider.EVENT_DRAG_START),
      drag: (fraction) => {
        this.bar?.draw([fraction]);
        const value = valueAt(fraction, this);
        if (value !== this.value) this.report(settle(value, this));
      },
      end: () => {
        $(this).triggerHandler(Slider.EVENT_DRAG_END);
        this.render({ value: true });
      },
    });
  }

  override render(changed: Changes = null): void {
    super.render(changed);
    if (hasChanged(changed, 'value')) this.bar?.draw([fractionOf(this.value, this)]);
    if (hasChanged(changed, 'draggable', 'enabled')) this.bar?.configure(this);
  }

  override destroy(): void {
    this.bar?.destroy();
    super.destroy();
  }

  private checked(name: 'minValue' | 'maxValue' | 'value', given: Numeric): number {
    const value = toNumber(given);
    const fault = rangeFault(name, value, this);
    if (fault) throw new Error(fault);
    return value;
  }

  /** After a change of the scale, the thumb may have to move even though the value stays. */
  private correct(value: number): void {
    this.invalidateProperty('value');
    if (value !== this.value) this.report(value);
  }

  private report(value: number): void {
    this._value = value;
    $(this).triggerHandler(Slider.EVENT_VALUE_CHANGED, [value]);
  }
}

register('qv.ui.Slider', Slider);
