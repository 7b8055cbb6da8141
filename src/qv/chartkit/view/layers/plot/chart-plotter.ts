import type { RgbChannels } from 'qv/chartkit/data/color-forms';
import type { XY } from 'qv/chartkit/data/tq-point';
import type { Box } from 'qv/chartkit/data/tq-rect';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import type { PlotLayer } from 'qv/chartkit/view/layers/plot-layer';

/** Base of the objects that draw one aspect of a chart for a plot layer. What is missing is silently not drawn. */
export abstract class ChartPlotter {
  readonly plotLayer: PlotLayer;

  constructor({ plotLayer }: { plotLayer: PlotLayer }) {
    this.plotLayer = plotLayer;
  }

  protected get plotArea(): PlotArea | null {
    return this.plotLayer.chartLayer.plotArea;
  }

  /** The whole canvas. */
  protected get offsetBoundingRect(): Box | null {
    return this.plotLayer.chartLayer.offsetBoundingRect;
  }
}

/** Sets the fill and the stroke to one colour. */
export function setColor(canvas: Canvas2DContext, { r, g, b }: RgbChannels, opacity = 1): void {
  canvas.setRGBAFillColor(r, g, b, opacity);
  canvas.setRGBAStrokeColor(r, g, b, opacity);
}

/** Strokes several lines as one path. */
export function strokeLines(canvas: Canvas2DContext, lines: readonly (readonly XY[])[], width: number): void {
  canvas.setLineWidth(width);
  canvas.beginPath();
  for (const line of lines) {
    canvas.pathMoveTo(line[0]);
    for (let index = 1; index < line.length; index++) canvas.lineTo(line[index]);
  }
  canvas.stroke();
}
