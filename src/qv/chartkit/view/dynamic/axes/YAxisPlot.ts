import { clamp, range } from 'es-toolkit';
import { Axis } from 'qv/chartkit/view/dynamic/axes/Axis';
import { AxisPlot, type PlacedTick } from 'qv/chartkit/view/dynamic/axes/AxisPlot';
import { blend, valueAxisOf } from 'qv/chartkit/view/dynamic/transition/chart-state';
import { Anchor, LABEL_SIZE, labelWidth } from 'qv/chartkit/view/dynamic/utils/label-pool';

/** How far right of the plot the labels of the secondary axis end. */
const SECONDARY_MARGIN = 35;
/** The room that they leave beside it. */
const SECONDARY_GAP = 2;
/** Labels shrink to fit their margin, but no further than this. */
const LEAST_LABEL_SIZE = 6;

/** The scale of the selected series, in that series' format: on the left, or on the right for the secondary axis. */
export class YAxisPlot extends AxisPlot {
  draw(): void {
    const { styleDef, morph, selectedSeries = 0, to } = this._transMan;
    const series = to.data.isValidSeries(selectedSeries) ? selectedSeries : 0;
    const ticks = this.placeTicks((state) => valueAxisOf(state, series), styleDef.yAxisGridLinesVisible);
    if (styleDef.yAxisGridLinesVisible) {
      for (const { position } of ticks) {
        this.drawHorizontalLine(position, styleDef.yAxisGridLineColor, styleDef.yAxisGridLineThickness);
      }
    }
    // Without a value there is no scale to read either.
    const hasValues = range(to.data.seriesCount).some((index) => Number.isFinite(to.data.seriesSum(index)));
    if (styleDef.yAxisLabelsVisible && hasValues) this.addLabels(ticks, series);
    if (styleDef.yAxisLineVisible) {
      const position = blend(morph, ({ xAxis }) => xAxis.plotBaselinePosition);
      this.drawVerticalLine(position, styleDef.yAxisLineColor, styleDef.yAxisLineThickness);
    }
  }

  private addLabels(ticks: PlacedTick[], series: number): void {
    const { styleDef, to, _x, _plotX, _plotY, _plotWidth } = this._transMan;
    const { yAxisLabelColor: color, yAxisLabelXOffset = 0, yAxisLabelYOffset = 0 } = styleDef;
    const isSecondary = to.secondarySeries.includes(series);
    const plotRight = _plotX + _plotWidth;
    const x = (isSecondary ? plotRight + SECONDARY_MARGIN : _plotX) + yAxisLabelXOffset;
    const room = x - (isSecondary ? plotRight + SECONDARY_GAP : _x);

    const texts = ticks.map(({ value }) => to.data.formatTick(value, Axis.Y, series));
    const widest = Math.max(1, ...texts.map(labelWidth));
    const size = clamp(Math.floor((LABEL_SIZE * room) / widest), LEAST_LABEL_SIZE, LABEL_SIZE);
    // On a low plot, only every second or third tick has room for a label.
    const { plotScale, tickStepSize } = valueAxisOf(to, series);
    const stride = Math.ceil(size / (plotScale * tickStepSize));
    for (const [tick, { position }] of ticks.entries()) {
      const y = _plotY + position + yAxisLabelYOffset;
      if (tick % stride === 0) this._labels.add({ text: texts[tick], x, y, anchorX: Anchor.END, color, size });
    }
  }
}
