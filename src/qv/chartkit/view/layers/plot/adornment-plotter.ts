import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { ChartPlotter, setColor } from 'qv/chartkit/view/layers/plot/chart-plotter';
import { ColorUtils } from 'qv/chartkit/view/utils/chart-color-utils';

/** The shading lies over the series, so it must leave their colours legible. */
const ODD_OPACITY = 0.12;
const EVEN_OPACITY = 0.04;

/** A shaded stretch of the plot area, in pixels from its left edge. */
export interface PeriodBand {
  x: number;
  width: number;
  /** The first, third, … of the full periods. */
  isOdd: boolean;
}

/** Bands of `size` values each, after a partial one of `offset` values. They meet half-way between two values. */
export function periodBands(plotWidth: number, valueCount: number, size: number, offset: number): PeriodBand[] {
  const step = Math.floor(plotWidth / (valueCount - 1));
  const count = Math.ceil((valueCount - offset) / size) + (offset > 0 ? 1 : 0);
  const edge = (band: number) => {
    if (band === 0) return 0;
    if (band === count) return plotWidth;
    return Math.min(plotWidth, ((offset || size) + (band - 1) * size) * step - Math.floor(step / 2));
  };
  return Array.from({ length: count }, (_, band) => ({
    x: edge(band),
    width: edge(band + 1) - edge(band),
    isOdd: band % 2 === (offset === 0 ? 0 : 1),
  }));
}

/** Draws what lies over the series: the shading of alternate periods. */
export class AdornmentPlotter extends ChartPlotter {
  render(canvas: Canvas2DContext): void {
    this.renderPeriodShading(canvas);
  }

  renderPeriodShading(canvas: Canvas2DContext): void {
    const area = this.plotArea;
    const valueCount = this.plotLayer.chartContext?.maxDataCount;
    const properties = this.plotLayer.chartModel?.cartesianProperties;
    const size = properties?.periodShadingSize ?? 0;
    if (!area || !valueCount || !properties || size <= 0) return;

    const odd = ColorUtils.rgbString2ColorRGBA(properties.oddPeriodShadingColor);
    const even = ColorUtils.rgbString2ColorRGBA(properties.evenPeriodShadingColor);
    for (const { x, width, isOdd } of periodBands(area.width, valueCount, size, properties.periodShadingOffset ?? 0)) {
      setColor(canvas, isOdd ? odd : even, isOdd ? ODD_OPACITY : EVEN_OPACITY);
      canvas.fillRect(area.x + x, area.y, width, area.height);
    }
  }
}
