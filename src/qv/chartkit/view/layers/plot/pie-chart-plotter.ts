import type { RgbChannels } from 'qv/chartkit/data/color-forms';
import { HOLLOW } from 'qv/chartkit/data/parts';
import type { TQPieWedgeData } from 'qv/chartkit/data/tq-pie-wedge-data';
import type { XY } from 'qv/chartkit/data/tq-point';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { ChartPlotter, setColor } from 'qv/chartkit/view/layers/plot/chart-plotter';
import type { RecordPairs } from 'qv/chartkit/view/layers/record-pairing';
import { ColorUtils } from 'qv/chartkit/view/utils/chart-color-utils';
import { MathUtils } from 'qv/chartkit/view/utils/chart-math-utils';

const RING = { width: 4, color: 'rgba(200, 200, 200, 0.8)' };
const POINTER = { length: 20, from: 1.45 * Math.PI, to: 1.55 * Math.PI, color: 'rgba(255, 255, 255, 0.8)' };
/** Wedges in a transition are smaller by this share, and lighter by up to this amount per round of the palette. */
const MOVING = { shrinkage: 0.08, lightening: 200 };

interface Disc extends XY {
  radius: number;
}

/** Begins the shape between a tip and an arc of the disc. */
function traceFan(canvas: Canvas2DContext, tip: XY, disc: Disc, startAngle: number, endAngle: number): void {
  canvas.beginPath();
  canvas.pathMoveTo(tip);
  canvas.arc(disc.x, disc.y, disc.radius, startAngle, endAngle);
  canvas.closePath();
}

function fillFan(...fan: Parameters<typeof traceFan>): void {
  traceFan(...fan);
  fan[0].fill();
}

/** Draws a pie's wedges, which turn, and its ring and pointer, which do not. The caller clears the canvases. */
export class PieChartPlotter extends ChartPlotter {
  /** The wedges of the first series, turned by `startAngle`. */
  renderAnimationParts(canvas: Canvas2DContext, context: TQContext | null, startAngle: number): void {
    const pie = this.offsetPieArea;
    if (!pie) return;
    const disc = { ...pie, radius: pie.radius - RING.width };
    const [wedges = []] = context?.pieWedgeData ?? [];
    const drawWedge = (wedge: TQPieWedgeData, opacity: number, finish: () => void) => {
      const color = this.colorOf(wedge);
      if (!color || !wedge.isRenderable) return;
      setColor(canvas, color, opacity);
      traceFan(canvas, disc, disc, wedge.startAngle + startAngle, wedge.endAngle + startAngle);
      finish();
    };
    for (const wedge of wedges) drawWedge(wedge, wedge.value < 0 ? HOLLOW.fillAlpha : 1, () => canvas.fill());
    // Over the neighbours, which would cover half of an edge.
    canvas.setLineWidth(HOLLOW.edge);
    for (const wedge of wedges) if (wedge.value < 0) drawWedge(wedge, 1, () => canvas.stroke());
  }

  /** The ring, and the pointer at its top. */
  renderStillParts(canvas: Canvas2DContext): void {
    const pie = this.offsetPieArea;
    if (!pie) return;
    canvas.setHexStrokeColor(RING.color);
    canvas.setLineWidth(RING.width);
    canvas.beginPath();
    canvas.arc(pie.x, pie.y, pie.radius - RING.width / 2, 0, 2 * Math.PI);
    canvas.stroke();

    canvas.setHexFillColor(POINTER.color);
    fillFan(canvas, { x: pie.x, y: pie.y - pie.radius + POINTER.length }, pie, POINTER.from, POINTER.to);
  }

  /** The wedges on their way from their old angles to their new ones. */
  renderAnimationFrame(
    canvas: Canvas2DContext,
    { from, to }: RecordPairs<'pieWedgeData'>,
    progress: number,
    startAngle: number,
  ): void {
    const pie = this.offsetPieArea;
    if (!pie) return;
    const disc = { ...pie, radius: pie.radius * (1 - MOVING.shrinkage) };
    for (const [index, wedge] of from[0]?.entries() ?? []) {
      const color = this.colorOf(wedge);
      if (!color) continue;
      const amount = (wedge.index / this.palettes.length) * MOVING.lightening;
      const angle = (edge: 'startAngle' | 'endAngle') =>
        MathUtils.lerp(wedge[edge], to[0][index][edge], progress) + startAngle;
      setColor(canvas, ColorUtils.adjustBrightnessColorRGBA(color.r, color.g, color.b, amount));
      fillFan(canvas, disc, disc, angle('startAngle'), angle('endAngle'));
    }
  }

  /** The largest disc in the plot area. Its centre is exactly that of the canvas, or it would wobble as it turns. */
  private get offsetPieArea(): Disc | null {
    const area = this.plotArea;
    return area && { x: area.xAt(0.5), y: area.yAt(0.5), radius: area.shorterSide / 2 };
  }

  private get palettes() {
    return this.plotLayer.chartProperties?.palettes.seriesPalettes ?? [];
  }

  private colorOf({ index }: TQPieWedgeData): RgbChannels | undefined {
    return this.palettes[index % this.palettes.length]?.color;
  }
}
