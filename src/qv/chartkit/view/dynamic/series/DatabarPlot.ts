/*
 * Draws the first value of series 0 as a horizontal bar and the first value of series 1 as a thin
 * upright mark, or writes both as labels. `drawSeries` splits the opacity between the two forms,
 * so that one fades in as the other fades out. Bar and mark get their place from `offsetOf`,
 * measured from the left edge of the plot frame, and blend it between the two states of the morph.
 * Labels show the target state's values and live in a pool that `clear` and `destroy` must empty.
 */
import { barStretch } from 'qv/chartkit/view/comparison/bar-stretch';
import { Axis } from 'qv/chartkit/view/dynamic/axes/Axis';
import { readValue } from 'qv/chartkit/view/dynamic/data/read-values';
import { SeriesPlot } from 'qv/chartkit/view/dynamic/series/SeriesPlot';
import { blend, type ChartState, type Morph } from 'qv/chartkit/view/dynamic/transition/chart-state';
import type { TransitionManager } from 'qv/chartkit/view/dynamic/transition/TransitionManager';
import { Anchor, fitLabels, type Label, LabelPool, labelWidth } from 'qv/chartkit/view/dynamic/utils/label-pool';
import { fillBox, paintOf } from 'qv/chartkit/view/dynamic/utils/paint';

const VALUE = 0;
const TARGET = 1;
const TARGET_WIDTH = 2;
const DEFAULT_TARGET_COLOR = 0x808080ff;

/** The value axis of a data bar runs from left to right. */
const offsetOf = ({ yAxis }: ChartState, value: number): number => yAxis.plotScale * (value - yAxis.plotMinimum);
const baselineOf = (state: ChartState): number => offsetOf(state, state.yAxis.plotBaselineValue);

/**
 * A missing value counts as 0 here, since NaN would spoil the blend when a bar grows out of a
 * state without a value.
 */
const tipOf = (state: ChartState): number => offsetOf(state, readValue(state.data, VALUE, 0) || 0);

/** One horizontal bar and the mark of its target or, in their place, the two as text. */
export class DatabarPlot extends SeriesPlot {
  override readonly drawsOnce = true;

  private readonly labels: LabelPool;

  constructor(manager: TransitionManager) {
    super(manager);
    this.labels = new LabelPool(manager._labelOverlay);
  }

  override clear(): void {
    this.labels.clear();
  }

  override destroy(): void {
    this.labels.destroy();
  }

  protected drawSeries(_series: number, morph: Morph): void {
    const { _fadingDataBarLabels, dataBarLabelOn, tweening, progress, to } = this._transMan;
    const fading = _fadingDataBarLabels && tweening;
    const arrived = fading ? progress : 1;
    // With progress at 0.25, labels being switched on have alpha 0.25 and the bar 0.75; when
    // switched off, the shares are reversed. Outside a fade `arrived` is 1, so only one form is
    // visible.
    const labelAlpha = dataBarLabelOn ? arrived : 1 - arrived;
    // A cross-fade borrows the tween, and must not replay the last change of data.
    const shown = fading ? { from: to, to, progress: 1 } : morph;
    this.drawBar(shown, 1 - labelAlpha);
    this.drawTarget(shown, 1 - labelAlpha);
    this.drawLabels(labelAlpha);
  }

  private drawBar(morph: Morph, alpha: number): void {
    const { _dynamicChart, styleDef, _plotX, _plotY, _plotWidth, _plotHeight } = this._transMan;
    const value = readValue(morph.to.data, VALUE, 0);
    // A zero is skipped only when both states are the same. Between different states the bar is
    // still drawn, so that it can shrink to nothing.
    if (Number.isNaN(value) || (value === 0 && morph.from === morph.to)) return;
    const { start, length } = barStretch(blend(morph, baselineOf), blend(morph, tipOf), _plotWidth);
    // The padding comes off above and below: a frame 30 high with a padding of 4 gives a bar 22
    // high that starts 4 down.
    const bar = {
      x: _plotX + start,
      y: _plotY + styleDef.barPadding,
      width: length,
      height: _plotHeight - 2 * styleDef.barPadding,
    };
    fillBox(_dynamicChart, bar, paintOf(styleDef.valueColorCallback?.(VALUE, 0), alpha));
  }

  private drawTarget(morph: Morph, alpha: number): void {
    const { _dynamicChart, styleDef, _plotX, _plotY, _plotHeight } = this._transMan;
    const targetIn = (state: ChartState) => offsetOf(state, readValue(state.data, TARGET, 0));
    // If the old state has no target there is nothing to blend from, and the mark stands at its
    // new place from the first frame.
    const offset = Number.isNaN(targetIn(morph.from)) ? targetIn(morph.to) : blend(morph, targetIn);
    // Centred on the offset and rounded to whole pixels: with `_plotX` 10 and an offset of 30.4, x
    // is round(39.4) = 39, and the mark covers 39 to 41.
    const mark = {
      x: Math.round(_plotX + offset - TARGET_WIDTH / 2),
      y: _plotY,
      width: TARGET_WIDTH,
      height: _plotHeight,
    };
    // A target colour of 0 counts as unset, because of `||`.
    fillBox(_dynamicChart, mark, paintOf(styleDef.targetColor || DEFAULT_TARGET_COLOR, alpha));
  }

  private drawLabels(alpha: number): void {
    const { _dynamicChart: chart, styleDef: style } = this._transMan;
    if (style.barValueLabelVisible) {
      // The value's label takes the far end when it is alone, and gives it up to the target's
      // label when both show. A colour from the chart's callback goes before the style's.
      this.addLabel(VALUE, style.barTargetLabelVisible ? Anchor.START : Anchor.END, {
        x: style.barValueLabelXOffset ?? 0,
        y: style.barValueLabelYOffset ?? 0,
        color: chart.barValueLabelColorCallback?.(VALUE, 0) ?? style.barValueLabelColor,
        alpha,
      });
    }
    if (style.barTargetLabelVisible) {
      this.addLabel(TARGET, Anchor.END, {
        x: style.barTargetLabelXOffset ?? 0,
        y: style.barTargetLabelYOffset ?? 0,
        color: chart.barTargetLabelColorCallback?.(TARGET, 0) ?? style.barTargetLabelColor,
        alpha,
      });
    }
  }

  /** The label stands at one end of the plot frame, moved by its `x` and `y`, and is abbreviated where it is too long. */
  private addLabel(series: number, anchorX: number, label: Omit<Label, 'text'>): void {
    const { to, _x, _plotX, _plotY, _plotWidth, _plotHeight } = this._transMan;
    const value = readValue(to.data, series, 0);
    if (Number.isNaN(value) || label.alpha === 0) return;
    // The target is formatted with `VALUE` as well, so that both labels read alike.
    const full = to.data.formatValue(value, Axis.Y, VALUE);
    // The room starts at `_x`, not at the plot frame: with `_x` 10, `_plotX` 60 and `_plotWidth`
    // 200 it is 250.
    const room = _plotX + _plotWidth - _x;
    const written = labelWidth(full) > room ? to.data.formatValue(value, Axis.Y, VALUE, true) : full;
    const { texts, size } = fitLabels([written], room);
    // The spread must come first: `label.x` and `label.y` are mere offsets, and the absolute
    // positions below have to replace them.
    this.labels.add({
      ...label,
      text: texts[0],
      size,
      x: _plotX + anchorX * _plotWidth + label.x,
      y: _plotY + _plotHeight / 2 + label.y,
      anchorX,
    });
  }
}
