/*
 * Turns a comparison into marks along its scale, draws the bands between them through a plot child
 * and writes the marks' figures beside it. A new comparison, extrema, orientation or size leads to
 * one pass of `render`: marks come from the data and the range, their normalized positions go to
 * the plot, and the labels are then placed from the same marks. Labels are kept by index, so
 * `labels[i]` belongs to the mark at `i`. `normalize` also serves the surrounding view, which puts
 * its own lines on this scale.
 */
import { ComparisonSettings } from 'qv/chartkit/view/comparison/comparison-settings';
import { OrientedView, type Stretch } from 'qv/chartkit/view/comparison/oriented-view';
import { createScaleLabel } from 'qv/chartkit/view/comparison/scale-label';
import { ThresholdBarPlotView } from 'qv/chartkit/view/comparison/threshold-bar-plot-view';
import { type ThresholdMark, thinOutLabels, thresholdMarks } from 'qv/chartkit/view/comparison/threshold-marks';
import type { ScaleRange } from 'qv/chartkit/view/dynamic/data/padded-extrema';
import { AlertType } from 'qv/data/alert-type';
import type { ComparisonData } from 'qv/data/comparison-data';
import { ValueEvaluationMethod } from 'qv/data/value-evaluation-method';
import { fontSizeInPixels } from 'qv/ui/font-style';
import type { PixiLabel } from 'qv/ui/pixi-label';
import type { TweenValues } from 'qv/ui/pixi-view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';

const { LABEL_PADDING, THRESHOLD_BAR_THICKNESS, THRESHOLD_LABEL_FONT_SIZE } = ComparisonSettings;
const { GOOD, FAIR, BAD } = AlertType;

/** The alert levels of the bands, from the low end of the scale. */
function bandLevels(method: string | undefined) {
  if (method === ValueEvaluationMethod.MIDDLE_IS_GOOD) return [BAD, FAIR, GOOD, FAIR, BAD];
  // An unknown or missing method falls to the last list, with the low end bad.
  return method === ValueEvaluationMethod.DOWN_IS_GOOD ? [GOOD, FAIR, BAD] : [BAD, FAIR, GOOD];
}

/** The alert zones of a comparison as grey bands, with the thresholds written below or beside them. */
export class ThresholdBarView extends OrientedView {
  private plot?: ThresholdBarPlotView;
  private readonly labels: PixiLabel[] = [];
  private data?: ComparisonData;
  private _extrema?: ScaleRange;

  get comparisonData(): ComparisonData | undefined {
    return this.data;
  }

  set comparisonData(value: ComparisonData | undefined) {
    if (value === this.data) return;
    this.data = value;
    this.invalidateProperty('comparison');
  }

  /** Without them, the scale is the range of the data. */
  get extrema(): ScaleRange | undefined {
    return this._extrema;
  }

  set extrema(value: ScaleRange | undefined) {
    if (value === this._extrema) return;
    this._extrema = value;
    this.invalidateProperty('extrema');
  }

  get thresholdBarGraphics(): ThresholdBarPlotView | undefined {
    return this.plot;
  }

  /** Where a value lies on the bar, from 0 at the left or the top to 1. A `raw` position always counts from the low end. */
  normalize(value: number, raw = false): number {
    const { min, max } = this.range;
    // A scale of no width gives 0 instead of a division by zero. From 80 to 120, 90 lies at 0.25,
    // or at 0.75 from the top of a standing bar. Values off the scale give results below 0 or
    // above 1.
    const position = max === min ? 0 : (value - min) / Math.abs(max - min);
    return this.orientedPortrait && !raw ? 1 - position : position;
  }

  override initialize(): void {
    super.initialize();
    this.plot = this.addPart(new ThresholdBarPlotView());
    // Keeps a band thinner than a pixel visible, as long as the bar has room left for it.
    this.plot.minSize = 1;
    this.plot.on(ThresholdBarPlotView.RENDER_COMPLETE, () => this.trigger(ThresholdBarView.RENDER_COMPLETE));
  }

  override measure(): void {
    super.measure();
    this.measuredHeight = fontSizeInPixels(THRESHOLD_LABEL_FONT_SIZE) + THRESHOLD_BAR_THICKNESS;
  }

  override render(changes: Changes): void {
    super.render(changes);
    const { data, plot, transition, orientation } = this;
    if (!data || !plot || !hasChanged(changes, 'comparison', 'extrema', 'orientation', 'width', 'height')) return;

    const marks = thresholdMarks(data, this.range);
    const method = data.comparison?.valueEvaluationMethod;
    const box = this.boxOf({ start: 0, length: this.scaleLength }, THRESHOLD_BAR_THICKNESS);
    // The plot has transitions off by default, so the setting must be handed on with its box.
    Object.assign(plot, box, { transition, orientation });
    plot.colors = bandLevels(method).map((level) => AlertType.getColor(level, true, true));
    plot.normalizedThresholdValues = marks.map(({ value }) => this.normalize(value, true));
    this.renderLabels(marks, data, hasChanged(changes, 'orientation'));
  }

  private get range(): ScaleRange {
    return this._extrema ?? { min: this.data?.min ?? 0, max: this.data?.max ?? 0 };
  }

  private renderLabels(marks: ThresholdMark[], data: ComparisonData, fromStart: boolean): void {
    const { labels } = this;
    for (const label of labels.splice(marks.length)) this.removePart(label);

    const stretches = marks.map((mark, index) => {
      // Labels grow by one at a time, so the index equals their count just when the mark has none
      // yet.
      const isNew = index === labels.length;
      if (isNew) labels.push(this.addPart(createScaleLabel()));
      const label = labels[index];
      label.label = data.formatThresholdValue(mark.value);
      const stretch = this.labelStretch(label, mark);
      if (isNew || fromStart) Object.assign(label, this.labelPlace(label, { ...stretch, start: 0 }));
      this.glide(label, this.labelPlace(label, stretch));
      // A null keeps the list in step with the labels, whose visibility is set by index below.
      return mark.isLabelled ? stretch : null;
    });

    const keepUpper = data.comparison?.valueEvaluationMethod === ValueEvaluationMethod.DOWN_IS_GOOD;
    for (const [index, visible] of thinOutLabels(stretches, keepUpper).entries()) labels[index].visible = visible;
  }

  /** Beside a standing bar every label hangs from its mark. No label leaves the length of the bar. */
  private labelStretch(label: PixiLabel, mark: ThresholdMark): Stretch {
    const { orientedPortrait, scaleLength } = this;
    const length = orientedPortrait ? label.measuredHeight : label.measuredWidth;
    const position = this.normalize(mark.value, true) * scaleLength;
    // `boxOf` counts upwards, so ending at the mark puts the label's top there: on 200 pixels, a
    // mark at 150 with a label of 12 starts at 138, which is 50 from the top, like the mark.
    const start = orientedPortrait || mark._labelAtBoundary ? position - length : position;
    return { start: Math.max(0, Math.min(start, scaleLength - length)), length };
  }

  private labelPlace(label: PixiLabel, stretch: Stretch): TweenValues {
    // The label's own width is part of the offset, so labels of different widths all end at the
    // same distance from a standing bar.
    const offset = this.orientedPortrait
      ? -label.measuredWidth - LABEL_PADDING
      : THRESHOLD_BAR_THICKNESS + LABEL_PADDING;
    const { x, y } = this.boxOf(stretch, 0, offset);
    return { x, y };
  }
}
