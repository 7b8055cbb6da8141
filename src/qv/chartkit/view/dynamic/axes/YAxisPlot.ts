import { partition, range } from 'es-toolkit';
import { Axis } from 'qv/chartkit/view/dynamic/axes/Axis';
import { AxisPlot, type PlacedTick } from 'qv/chartkit/view/dynamic/axes/AxisPlot';
import { blend, valueAxisOf } from 'qv/chartkit/view/dynamic/transition/chart-state';
import { Anchor, fitLabels, LABEL_SIZE, labelWidth } from 'qv/chartkit/view/dynamic/utils/label-pool';
import { marginFor } from 'qv/chartkit/view/utils/margin-for';

/** A margin widens until its labels have this size, if the chart is wide enough. */
const WANTED_SIZE = 10;

/**
 * The scale of the value axis on the left, and that of the secondary one on the right. The grid is that of the selected
 * series' scale.
 */
export class YAxisPlot extends AxisPlot {
  /** The margins beside the plot, at least as wide as the given ones, with room for long labels. */
  marginsFor(left: number, right: number): number[] {
    const { styleDef, to, _width } = this._transMan;
    if (!styleDef.yAxisLabelsVisible) return [left, right];
    const gap = Math.abs(styleDef.yAxisLabelXOffset ?? 0) + styleDef.yAxisLabelInset;
    return this.scales.map((side, index) => {
      const widths = side.flatMap((series) => this.textsOf(valueAxisOf(to, series), Axis.Y, series).map(labelWidth));
      const wanted = gap + (Math.max(0, ...widths) * WANTED_SIZE) / LABEL_SIZE;
      return marginFor(wanted, [left, right][index], _width);
    });
  }

  draw(): void {
    const { styleDef, morph, selectedSeries = 0, to } = this._transMan;
    const selected = to.data.isValidSeries(selectedSeries) ? selectedSeries : 0;
    if (styleDef.yAxisGridLinesVisible) {
      for (const { position } of this.ticksFor(selected)) {
        this.drawHorizontalLine(position, styleDef.yAxisGridLineColor, styleDef.yAxisGridLineThickness);
      }
    }
    if (styleDef.yAxisLabelsVisible) {
      for (const side of this.scales) {
        if (side.length > 0) this.addLabels(side.includes(selected) ? selected : side[0]);
      }
    }
    if (styleDef.yAxisLineVisible) {
      const position = blend(morph, ({ xAxis }) => xAxis.plotBaselinePosition);
      this.drawVerticalLine(position, styleDef.yAxisLineColor, styleDef.yAxisLineThickness);
    }
  }

  /** The series on the left scale, and those on the right one. Without a value there is no scale to read. */
  private get scales(): number[][] {
    const { data, secondarySeries } = this._transMan.to;
    const withValues = range(data.seriesCount).filter((series) => Number.isFinite(data.seriesSum(series)));
    return partition(withValues, (series) => !secondarySeries.includes(series));
  }

  private ticksFor(series: number): PlacedTick[] {
    return this.placeTicks((state) => valueAxisOf(state, series), this._transMan.styleDef.yAxisGridLinesVisible);
  }

  /** Labels a series' scale in that series' format. */
  private addLabels(series: number): void {
    const { styleDef, to, _x, _width, _plotX, _plotY, _plotWidth } = this._transMan;
    const { yAxisLabelColor: color, yAxisLabelXOffset = 0, yAxisLabelYOffset = 0 } = styleDef;
    const isSecondary = to.secondarySeries.includes(series);
    const x = isSecondary ? _plotX + _plotWidth - yAxisLabelXOffset : _plotX + yAxisLabelXOffset;
    const room = (isSecondary ? _x + _width - x : x - _x) - styleDef.yAxisLabelInset;
    const anchorX = isSecondary ? Anchor.START : Anchor.END;

    const axis = valueAxisOf(to, series);
    const { texts, size } = fitLabels(this.textsOf(axis, Axis.Y, series), room);
    // On a low plot, only every second or third tick has room for a label.
    const stride = Math.ceil(size / (axis.plotScale * axis.tickStepSize));
    for (const { tick, position } of this.ticksFor(series)) {
      const y = _plotY + position + yAxisLabelYOffset;
      if (tick % stride === 0) this._labels.add({ text: texts[tick], x, y, anchorX, color, size });
    }
  }
}
