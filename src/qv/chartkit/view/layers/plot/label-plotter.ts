/*
 * Writes the axis texts of a chart, going through the same steps for each axis. Tick values become
 * labels, a layout object decides which are shown and where, and the results are drawn one by one.
 * Scales with limited room are first abbreviated or shrunk to fit. Text widths are measured with
 * the canvas's current font, so the font must be set before anything is measured or placed.
 */
import { range } from 'es-toolkit';
import { isEllipseChart } from 'qv/chartkit/data/tq-chart-type';
import type { AxisProperties } from 'qv/chartkit/model/properties/axis-properties';
import type { LabelProperties } from 'qv/chartkit/model/properties/label-properties';
import type { TQAxisContext } from 'qv/chartkit/src/axes/tq-axis-context';
import { isSecondarySeries } from 'qv/chartkit/src/charts/plot-settings';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { ChartPlotter } from 'qv/chartkit/view/layers/plot/chart-plotter';
import {
  type AxisLabelLayout,
  CATEGORY_LABELS,
  fitted,
  NUMERIC_CATEGORY_LABELS,
  type PlacedText,
  PRIMARY_VALUE_LABELS,
  SECONDARY_VALUE_LABELS,
  type TickLabel,
} from 'qv/chartkit/view/layers/plot/label-layout';
import { fitNumbers } from 'qv/chartkit/view/utils/fit-numbers';
import { exactNumber } from 'qv/data/formatters/short-number';
import { Environment } from 'qv/environment/environment';

/**
 * In the unit of the label's font size, by which it is divided to give the smallest share allowed.
 */
const LEAST_LEGIBLE_SIZE = 8;

/** The texts are made on demand, since most ticks of a category axis get no label. */
function tickLabels(axis: TQAxisContext, label: LabelProperties): TickLabel[] {
  return (axis.tickValues ?? []).map((value, tick) => ({
    position: axis.tickPositions?.[tick] ?? NaN,
    // Nothing is cached: each read formats the value again, so a caller that needs the text
    // repeatedly should keep it.
    get text() {
      const { tickLabelFunction, formatter } = label;
      return tickLabelFunction ? tickLabelFunction(value, axis) : exactNumber(value, formatter.formatProps, axis);
    },
  }));
}

function drawText(canvas: Canvas2DContext, { text, x, y, align, baseline, isUpright }: PlacedText): void {
  canvas.save();
  canvas.setTextAlign(align);
  canvas.setTextBaseline(baseline);
  // Moving the origin to the anchor first makes an upright text turn about its own anchor. The
  // restore keeps these shifts from adding up over several texts.
  canvas.translate(x, y);
  if (isUpright) canvas.rotate(-Math.PI / 2);
  canvas.fillText(text, 0, 0);
  canvas.restore();
}

/** Draws the titles and tick labels of the category axis and of the value axes that have series. */
export class LabelPlotter extends ChartPlotter {
  /** A chart without a selected series has no texts. */
  render(canvas: Canvas2DContext, context: TQContext | null): void {
    if (!context || context.selectedSeriesIndex < 0) return;
    const { valueAxisProperties, categoryAxisProperties } = this.plotLayer;
    const series = range(context.seriesCount);
    const isSecondary = (index: number) => isSecondarySeries(context, index);
    // `every` is true for an empty list and `some` is false, so a chart with no series gets
    // neither value axis.
    if (!series.every(isSecondary)) {
      this.drawAxis(canvas, context.valueAxisContext, valueAxisProperties.at(0), PRIMARY_VALUE_LABELS);
    }
    if (series.some(isSecondary)) {
      this.drawAxis(canvas, context.secondaryValueAxisContext, valueAxisProperties.at(1), SECONDARY_VALUE_LABELS);
    }
    const layout = isEllipseChart(context.chartType) ? NUMERIC_CATEGORY_LABELS : CATEGORY_LABELS;
    this.drawAxis(canvas, context.categoryAxisContext, categoryAxisProperties.at(0), layout);
  }

  private drawAxis(
    canvas: Canvas2DContext,
    axis: TQAxisContext | null,
    properties: AxisProperties | undefined,
    layout: AxisLabelLayout,
  ): void {
    const label = properties?.labelProperties;
    const { plotArea: area, offsetBoundingRect: whole } = this;
    if (!axis || !label || !area || !whole) return;
    const { fontSize, title } = label;
    const frame = {
      area,
      canvasWidth: whole.width,
      canvasHeight: whole.height,
      fontSize,
      // Measures in whatever font is set at the time of the call, so the same frame gives smaller
      // widths once the font has shrunk.
      widthOf: (text: string) => canvas.getTextSize(text),
    };
    let ticks = tickLabels(axis, label);
    const setFontSize = (size: number) => canvas.setFont(`${label.fontFamily}, ${Environment.fontFamily()}`, size);

    canvas.save();
    canvas.setShadow(label.shadowColor, 1, 1);
    setFontSize(fontSize);
    canvas.setHexFillColor(label.fontColor);
    // The title comes before the numbers are fitted and so keeps the full font size.
    if (title) drawText(canvas, fitted(layout.title(title, frame), frame));
    // The layout for plain categories has no `room`, which leaves its texts unread until it picks
    // the few it places.
    if (layout.room) {
      const written = ticks.map(({ text }) => text);
      const room = layout.room(frame, Boolean(title));
      // With a font size of 10 the limit is 8 / 10 = 0.8. One share holds for the whole scale, so
      // its numbers are all the same size.
      const { texts, share } = fitNumbers(written, frame.widthOf, room, LEAST_LEGIBLE_SIZE / fontSize);
      ticks = ticks.map(({ position }, tick) => ({ text: texts[tick], position }));
      // The font has to change before the layout below runs, since that measures the texts to
      // place and thin them.
      setFontSize(fontSize * share);
    }
    for (const text of layout.ticks(ticks, frame)) drawText(canvas, fitted(text, frame));
    canvas.restore();
  }
}
