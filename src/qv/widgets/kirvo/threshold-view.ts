/*
 * Shows a lower and an upper threshold as a slider with percentage labels, and reports edits as
 * property changes. Inside the view the values are fractions ordered lowest first; they are
 * reversed only in the event that goes out. Values set from outside and values dragged on the
 * slider both end in `showValues`, which keeps them and rewrites the labels. The controls stay
 * inert until `addListeners` is called.
 */
import 'css/kirvo/thresholds.css';
import { Button } from 'qv/ui/button';
import { RangeSlider } from 'qv/ui/range-slider';
import { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import thresholdTemplate from 'templates/qv/widgets/kirvo/threshold-view.html';

/**
 * In fractions, so one step moves a label by 0.10%.
 */
const SNAP_INTERVAL = 0.001;

/**
 * A slider for an indicator's two thresholds. It raises "propertyChange" for "defaults", and for "thresholdValues" with
 * the values in a comparison's order, highest first.
 */
export class ThresholdView extends View2 {
  /** The indicator's decimal mark. Set it before the values. */
  decimalSeparator = '.';

  private readonly slider = new RangeSlider({ snapInterval: SNAP_INTERVAL, draggable: false });
  private readonly button = new Button({ label: getString('veveravod_client.Defaults'), className: 'large' });
  private values: readonly number[] = [];
  private hasLimits = false;

  constructor() {
    super({ tmpl: thresholdTemplate });
    this.$el.children('.range-slider').append(this.slider.el);
    this.addChild(this.button);
    this.slider.on(RangeSlider.EVENT_VALUE_CHANGED, (_event, values) => {
      // With a single value, `at(0)` and `at(-1)` would put the same number in both labels.
      if (values.length === 1) return;
      this.showValues([...values]);
      this.triggerPropertyChange('thresholdValues', values.toReversed());
    });
  }

  /** Lowest first. */
  get thresholdValues(): readonly number[] {
    return this.values;
  }

  set thresholdValues(values: readonly number[]) {
    // Until a minimum has been supplied, the slider's range is stretched down to the lowest value:
    // a minimum of 0 with values -0.2 and 0.5 becomes -0.2. Once `minThresholdValue` has been set,
    // that limit stands.
    if (!this.hasLimits) this.slider.minValue = Math.min(this.slider.minValue, ...values);
    this.slider.values = values;
    this.showValues(values);
  }

  set minThresholdValue(value: number) {
    this.hasLimits = true;
    this.slider.minValue = value;
    this.$el.find('.lower-limit').text(this.percentText(value));
  }

  set maxThresholdValue(value: number) {
    this.slider.maxValue = value;
    this.$el.find('.upper-limit').text(this.percentText(value));
  }

  /** The title of the indicator whose thresholds these are. */
  set indicator(title: string) {
    this.$el.children('.indicator').text(title);
  }

  /** Decides which end of the slider is coloured as good. */
  set valueEvaluationMethod(method: string | undefined) {
    this.el.dataset.evaluation = method;
  }

  /**
   * May be called each time the view appears: the callback is assigned rather than added, so
   * repeated calls still leave one handler.
   */
  addListeners(): void {
    this.slider.draggable = true;
    this.button.callback = (event) => {
      event.preventDefault();
      event.stopPropagation();
      this.triggerPropertyChange('defaults', undefined);
    };
  }

  removeListeners(): void {
    this.slider.draggable = false;
    this.button.callback = null;
  }

  override destroy(): this {
    this.slider.destroy();
    this.button.destroy();
    return super.destroy();
  }

  private showValues(values: readonly number[]): void {
    this.values = values;
    this.$el.find('.values .lower').text(this.percentText(values.at(0)));
    this.$el.find('.values .upper').text(this.percentText(values.at(-1)));
  }

  private percentText(fraction?: number): string {
    // With a comma as decimal mark, 0.125 becomes "12,50%". An empty list of values yields
    // undefined here and so blanks both labels.
    return fraction === undefined ? '' : `${(fraction * 100).toFixed(2).replace('.', this.decimalSeparator)}%`;
  }
}
