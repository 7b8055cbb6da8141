import { setProperties } from 'platform/set-properties';
import type { EventType } from 'qv/events/event-source';
import { findPart } from 'qv/ui/controlClasses/parts';
import { SliderBar } from 'qv/ui/controlClasses/slider-bar';
import {
  DEFAULT_SCALE,
  fractionOf,
  NO_SNAPPING,
  type Numeric,
  pushThumbs,
  rangeFault,
  settle,
  snap,
  valueAt,
} from 'qv/ui/controlClasses/slider-scale';
import { View2, type View2Options } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import rangeSliderTemplate from 'templates/qv/ui/range-slider.html';

export interface RangeSliderOptions extends View2Options {
  minValue?: Numeric;
  maxValue?: Numeric;
  values?: readonly number[];
  snapInterval?: Numeric | null;
  draggable?: boolean;
  enabled?: boolean;
}

const DIRECTIONS: Record<string, number> = { ArrowLeft: -1, ArrowDown: -1, ArrowRight: 1, ArrowUp: 1 };
/** How far along the bar an arrow key moves a thumb. */
const KEY_STEP = 0.01;

/** Picks a lower and an upper value; a dragged thumb pushes the other. What breaks the range is only warned about. */
export class RangeSlider extends View2 {
  static readonly EVENT_DRAG_START: EventType = 'start';
  /** Carries the slider's own list: copy it to keep it. */
  static readonly EVENT_VALUE_CHANGED: EventType<[values: number[]]> = 'change';
  static readonly EVENT_DRAG_END: EventType = 'end';

  declare private bar?: SliderBar;
  private readonly settings = { ...DEFAULT_SCALE, draggable: true, enabled: true };
  private readonly _values = [0];
  /** The thumb that is held, and the values at the press. */
  private held?: { thumb: number; origins: number[] };

  constructor(options: RangeSliderOptions = {}) {
    super({ ...options, tmpl: options.tmpl ?? rangeSliderTemplate });
    this.settings.maxValue = Number(options.maxValue ?? DEFAULT_SCALE.maxValue);
    this.minValue = options.minValue ?? DEFAULT_SCALE.minValue;
    if (options.snapInterval !== undefined) this.snapInterval = options.snapInterval;
    if (options.values) this.values = options.values;
    this.draggable = options.draggable ?? true;
    this.enabled = options.enabled ?? true;
  }

  get minValue(): number {
    return this.settings.minValue;
  }

  set minValue(given: Numeric) {
    const minValue = this.checked('minValue', given);
    if (this.change(this.settings, 'minValue', minValue)) this.report(this._values.map((it) => Math.max(it, minValue)));
  }

  get maxValue(): number {
    return this.settings.maxValue;
  }

  set maxValue(given: Numeric) {
    const maxValue = this.checked('maxValue', given);
    if (this.change(this.settings, 'maxValue', maxValue)) this.report(this._values.map((it) => Math.min(it, maxValue)));
  }

  /** Values are multiples of it. Null turns snapping off. */
  get snapInterval(): number {
    return this.settings.snapInterval;
  }

  set snapInterval(interval: Numeric | null | undefined) {
    this.change(this.settings, 'snapInterval', Number(interval ?? NO_SNAPPING));
    this.report(this._values.map((value) => snap(value, this)));
  }

  /** The lower and the upper value. Assigning copies them into the slider's own list, and raises no event. */
  get values(): number[] {
    return this._values;
  }

  set values(values: readonly number[]) {
    if (this.store(values.map((value) => snap(this.checked('value', value), this)))) this.invalidateProperty('values');
  }

  /** When false, there are no thumbs. */
  get draggable(): boolean {
    return this.settings.draggable;
  }

  set draggable(draggable: boolean) {
    this.change(this.settings, 'draggable', draggable);
  }

  get enabled(): boolean {
    return this.settings.enabled;
  }

  set enabled(enabled: boolean) {
    this.change(this.settings, 'enabled', enabled);
  }

  override initialize(): void {
    this.bar?.destroy();
    this.$el.on('keydown', '[role="slider"]', (event) => this.onKey(event));
    this.bar = new SliderBar(this.$el, {
      // A fill stands for the thumb at its right end, and the track for none.
      start: ({ dataset: { partIndex } }) => {
        this.held = partIndex ? { thumb: Number(partIndex), origins: this.thumbValues } : undefined;
        this.trigger(RangeSlider.EVENT_DRAG_START);
      },
      drag: (fraction) => {
        if (!this.held) return;
        const values = pushThumbs(this.held.origins, this.held.thumb, valueAt(fraction, this));
        this.draw(values);
        this.report(values.map((value) => settle(value, this)));
      },
      end: () => {
        this.trigger(RangeSlider.EVENT_DRAG_END);
        this.draw(this.thumbValues);
      },
    });
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (hasChanged(changes, 'values', 'minValue', 'maxValue', 'snapInterval')) this.draw(this.thumbValues);
    if (hasChanged(changes, 'draggable', 'enabled')) this.bar?.configure(this);
  }

  override destroy(): this {
    this.bar?.destroy();
    return super.destroy();
  }

  private onKey(event: JQuery.KeyDownEvent): void {
    const direction = DIRECTIONS[event.key];
    if (!direction || !this.draggable || !this.enabled) return;
    event.preventDefault();
    const thumb = Number(event.currentTarget.dataset.partIndex);
    const fraction = fractionOf(this.thumbValues[thumb], this) + direction * KEY_STEP;
    const values = pushThumbs(this.thumbValues, thumb, valueAt(fraction, this)).map((value) => settle(value, this));
    this.draw(values);
    this.report(values);
  }

  private get thumbValues(): number[] {
    const [lower, upper = lower] = this._values;
    return [lower, upper];
  }

  private draw(values: number[]): void {
    this.bar?.draw(values.map((value) => fractionOf(value, this)));
    findPart(this.$el, 'thumb')
      .attr({ 'aria-valuemin': this.minValue, 'aria-valuemax': this.maxValue })
      .attr('aria-valuenow', (index) => values[index]);
  }

  private checked(name: 'minValue' | 'maxValue' | 'value', given: Numeric): number {
    const fault = rangeFault(name, Number(given), this);
    if (fault) console.warn(fault);
    return Number(given);
  }

  /** Answers whether any value changed. */
  private store(values: number[]): boolean {
    const differs = values.some((value, index) => value !== this._values[index]);
    setProperties(this._values, values);
    return differs;
  }

  /** Both values are stored before anyone hears of either, so they are never seen out of order. */
  private report(values: number[]): void {
    if (this.store(values)) this.trigger(RangeSlider.EVENT_VALUE_CHANGED, this._values);
  }
}
