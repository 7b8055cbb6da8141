import { FrameRequest } from 'platform/frame-request';
import type { ChartSelection } from 'qv/chartkit/model/chart-selection';
import type { PlotRecord } from 'qv/chartkit/src/charts/plot-queries';
import { ChartSelectionEvent } from 'qv/chartkit/view/events/chart-selection-event';
import type { ChartLayer } from 'qv/chartkit/view/layers/chart-layer';
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';

const SVG_NAMESPACE = 'http://www.w3.org/2000/svg';

export interface OverlayOptions {
  chartLayer: ChartLayer;
  selection: ChartSelection;
}

type Attributes = Record<string, string | number>;

/** Sets several attributes of a shape. */
export function setAttributes(shape: Element, attributes: Attributes): void {
  for (const [name, value] of Object.entries(attributes)) shape.setAttribute(name, String(value));
}

/**
 * An SVG element over a chart whose shapes follow a selection. A change of the selection only changes their
 * attributes, once per animation frame; the chart's canvases are not touched.
 */
export abstract class SelectionAdornmentLayer2 {
  readonly chartLayer: ChartLayer;
  readonly selection: ChartSelection;
  readonly adornmentLayerCanvas = document.createElementNS(SVG_NAMESPACE, 'svg');

  private readonly nextUpdate = new FrameRequest(() => {
    const area = this.chartLayer.plotArea;
    if (area) this._update(area);
  });

  constructor({ chartLayer, selection }: OverlayOptions) {
    this.chartLayer = chartLayer;
    this.selection = selection;
    selection.on(ChartSelectionEvent.SELECTION_CHANGED, this.onSelectionChanged, this);
    setAttributes(this.adornmentLayerCanvas, { version: '1.1', 'aria-hidden': 'true' });
    chartLayer.el?.append(this.adornmentLayerCanvas);
    this.onLayoutChanged();
  }

  /** Places the shapes for the current selection. */
  protected abstract _update(area: PlotArea): void;

  /** Places the shapes in the next animation frame. */
  update(): void {
    this.nextUpdate.request();
  }

  onSelectionChanged(): void {
    this.update();
  }

  onLayoutChanged(): void {
    const { width = 0, height = 0 } = this.chartLayer.boundingRect ?? {};
    if (width <= 0 || height <= 0) return;
    setAttributes(this.adornmentLayerCanvas, { width, height });
    this.update();
  }

  destruct(): void {
    this.nextUpdate.cancel();
    this.selection.off(ChartSelectionEvent.SELECTION_CHANGED, null, this);
    this.adornmentLayerCanvas.remove();
  }

  /** The plot record of the selected value, unless that value is missing. */
  protected get selectedRecord(): PlotRecord | null {
    const { selectedSeriesIndex, selectedValueIndex } = this.selection;
    const record = this.chartLayer.chartContext?.getRecord(selectedSeriesIndex ?? -1, selectedValueIndex ?? -1);
    return record && !record.isCorrupt ? record : null;
  }

  /** Adds a shape. It has no size, and so does not show, until `_update` has placed it. */
  protected addShape(tag: 'rect' | 'circle', attributes: Attributes): SVGElement {
    const shape = this.adornmentLayerCanvas.appendChild(document.createElementNS(SVG_NAMESPACE, tag));
    setAttributes(shape, attributes);
    return shape;
  }
}
