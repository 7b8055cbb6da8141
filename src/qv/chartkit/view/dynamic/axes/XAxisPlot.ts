import { clamp } from 'es-toolkit';
import { Axis } from 'qv/chartkit/view/dynamic/axes/Axis';
import { AxisPlot } from 'qv/chartkit/view/dynamic/axes/AxisPlot';
import { dimensionsOf, hasColumns, totalColumnsOf } from 'qv/chartkit/view/dynamic/definition/chart-traits';
import { blend, type ChartState } from 'qv/chartkit/view/dynamic/transition/chart-state';
import { Anchor, fitLabel, fitLabels, LABEL_SIZE, labelWidth } from 'qv/chartkit/view/dynamic/utils/label-pool';
import { evenlyThinned } from 'qv/chartkit/view/utils/evenly-thinned';
import { getString } from 'qv/utils/localization-string-handler';

/** The least room between two category labels, and between two numbers. */
const CATEGORY_GAP = 10;
const NUMBER_GAP = 4;

const middleIndex = ({ data }: ChartState): number => Math.floor(data.maxSeriesLength / 2);

/** The horizontal axis: two or, along a line, up to three categories, or the ticks of a scatter or bubble chart. */
export class XAxisPlot extends AxisPlot {
  draw(): void {
    const { styleDef, to } = this._transMan;
    if (dimensionsOf(to.chartType) > 1) this.layoutForScalar();
    else if (styleDef.xAxisLabelsVisible && to.data.isValid()) {
      if (hasColumns(to.chartType)) this.twoLabelLayout();
      else this.layoutForLines();
    }
  }

  /** The line lies on the baseline of the values, which need not be the bottom of the plot. */
  drawBaseline(): void {
    const { styleDef, morph } = this._transMan;
    if (!styleDef.xAxisGridLinesVisible && !styleDef.xAxisLabelsVisible) return;
    const position = blend(morph, ({ yAxis }) => yAxis.plotBaselinePosition);
    this.drawHorizontalLine(position, styleDef.xAxisLineColor, styleDef.xAxisLineThickness);
  }

  /** How many places along the axis could have a label: the categories, and the total of a waterfall. */
  private get placeCount(): number {
    const { to, _toValueCount } = this._transMan;
    return _toValueCount + totalColumnsOf(to.chartType, to.data);
  }

  private twoLabelLayout(): void {
    const { _plotWidth, _toValueCount } = this._transMan;
    if (this.placeCount === 1) {
      this.addLabel(this.category(0), _plotWidth / 2, Anchor.MIDDLE);
      return;
    }
    const last =
      this.placeCount > _toValueCount ? getString('veveravod_client.Total') : this.category(_toValueCount - 1);
    this.addLabel(this.category(0), 0, Anchor.START);
    this.addLabel(last, _plotWidth, Anchor.END);
  }

  private layoutForLines(): void {
    const { to, morph, _plotWidth, _toValueCount } = this._transMan;
    this.addLabel(this.category(0), 0, Anchor.START);
    if (_toValueCount >= 2) this.addLabel(this.category(_toValueCount - 1), _plotWidth, Anchor.END);
    if (_toValueCount < 3) return;

    // The middle one shows only if all three fit, since two that can be read say more.
    const indices = [0, middleIndex(to), _toValueCount - 1];
    const [first, middle, last] = indices.map((index) => to.data.categoryLabel(index) ?? '');
    const room = (_plotWidth - 2 * CATEGORY_GAP) / 3;
    if ([first, middle, last].some((text) => labelWidth(text) > room)) return;
    const position = blend(morph, (state) => state.xAxis.positionOf(middleIndex(state)));
    const reach = labelWidth(middle) / 2 + CATEGORY_GAP;
    const between = clamp(position, labelWidth(first) + reach, _plotWidth - labelWidth(last) - reach);
    this.addLabel(middle, between, Anchor.MIDDLE);
  }

  private layoutForScalar(): void {
    const { styleDef, to, _plotWidth } = this._transMan;
    const ticks = this.placeTicks(({ xAxis }) => xAxis, styleDef.xAxisGridLinesVisible);
    if (styleDef.xAxisGridLinesVisible) {
      for (const { position } of ticks) {
        this.drawVerticalLine(position, styleDef.xAxisGridLineColor, styleDef.xAxisGridLineThickness);
      }
    }
    // Without a point there is no scale to read.
    if (!styleDef.xAxisLabelsVisible || to.data.maxSeriesLength === 0) return;
    // At least the first and the last have room.
    const { texts, size } = fitLabels(this.textsOf(to.xAxis, Axis.X), (_plotWidth - NUMBER_GAP) / 2);
    const labels = ticks.map(({ tick, position }) => {
      const text = texts[tick];
      const width = (labelWidth(text) * size) / LABEL_SIZE;
      const anchor = tick === 0 ? Anchor.START : tick === to.xAxis.tickCount - 1 ? Anchor.END : Anchor.MIDDLE;
      return { text, position, anchor, start: position - anchor * width, length: width };
    });
    for (const { text, position, anchor } of evenlyThinned(labels, NUMBER_GAP))
      this.addLabel(text, position, anchor, size);
  }

  /** Short enough for two to stand side by side, unless there is only one. */
  private category(index: number): string {
    const { to, _plotWidth } = this._transMan;
    return fitLabel(
      to.data.categoryLabel(index) ?? '',
      this.placeCount === 1 ? _plotWidth : (_plotWidth - CATEGORY_GAP) / 2,
    );
  }

  private addLabel(text: string, position: number, anchorX: number, size = LABEL_SIZE): void {
    const { styleDef, _plotX, _plotY, _plotHeight } = this._transMan;
    const { xAxisLabelColor: color, xAxisLabelXOffset = 0, xAxisLabelYOffset = 0 } = styleDef;
    const x = _plotX + position + xAxisLabelXOffset;
    const y = _plotY + _plotHeight + xAxisLabelYOffset;
    this._labels.add({ text, x, y, anchorX, anchorY: Anchor.START, color, size });
  }
}
