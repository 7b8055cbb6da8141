import 'css/classic-chart.css';
import { isEqual } from 'es-toolkit';
import { FrameRequest } from 'platform/frame-request';
import { $ } from 'platform/page';
import type { ChartModel } from 'qv/chartkit/model/chart-model';
import { ChartInput, MIN_DRAG_THRESHOLD, TAP_DELAY } from 'qv/chartkit/view/chart-input';
import { ChartModelEvents } from 'qv/chartkit/view/events/chart-model-events';
import { ChartViewEvents } from 'qv/chartkit/view/events/chart-view-events';
import { ChartLayer, type SelectionColorCallback } from 'qv/chartkit/view/layers/chart-layer';
import { marginFor } from 'qv/chartkit/view/utils/margin-for';
import { Rectangle } from 'qv/geom/rectangle';

const DEFAULT_PADDING = 32;

/** Pixels at the left and the right. */
export interface Sides {
  readonly left: number;
  readonly right: number;
}

/**
 * Shows a chart model in a page element. It passes the model's changes and, while selection is on, the pointer input
 * to its chart layer, which draws. The owner calls `layout` when the container's size has changed.
 */
export class ChartView {
  static readonly Events = ChartViewEvents;
  static readonly TAP_DELAY = TAP_DELAY;
  static readonly MIN_DRAG_THRESHOLD = MIN_DRAG_THRESHOLD;

  /** Gives the highlight of a selected column its colour. */
  selectionColorCallback: SelectionColorCallback | null = null;
  readonly chartLayer = new ChartLayer({ view: this });

  private host: HTMLElement | null = null;
  private element: HTMLElement | null = null;
  private model: ChartModel | null = null;
  private inset = DEFAULT_PADDING;
  private sides: Sides = { left: 0, right: 0 };
  private isSelectable = false;
  private input: ChartInput | null = null;
  private bounds: Rectangle | null = null;
  private readonly nextLayout = new FrameRequest(() => this.layout());

  constructor({ container, chartModel }: { container?: HTMLElement; chartModel?: ChartModel } = {}) {
    this.chartLayer.on(ChartViewEvents.DATA_RENDERED, () => this.model?.onDataRendered());
    this.container = container;
    this.chartModel = chartModel;
  }

  /** The view's own element, which fills the container. */
  get el(): HTMLElement | null {
    return this.element;
  }

  get container(): HTMLElement | null {
    return this.host;
  }

  set container(container: HTMLElement | null | undefined) {
    if (container === undefined) return;
    this.host = container;
    this.onAttachView();
  }

  get chartModel(): ChartModel | null {
    return this.model;
  }

  set chartModel(model: ChartModel | null | undefined) {
    if (!model) return;
    this.unfollowModel();
    this.model = model;
    const layer = this.chartLayer;
    model
      .on(ChartModelEvents.UPDATED, () => layer.update(), this)
      .on(ChartModelEvents.DATA_UPDATED, this.onDataUpdated, this)
      .on(ChartModelEvents.DATA_UPDATED_IMMEDIATE, () => layer.renderImmediate(), this)
      .on(ChartModelEvents.AXIS_UPDATED, () => layer.updateAxis(), this)
      .on(ChartModelEvents.ADORNMENT_UPDATED, () => layer.updateAdornment(), this)
      .on(ChartModelEvents.LABEL_UPDATED, () => layer.updateLabel(), this);
    layer.update();
    layer.render();
  }

  /** The pixels kept free on every side of the plot area. */
  get padding(): number {
    return this.inset;
  }

  set padding(padding: number) {
    this.inset = padding;
    this.invalidateLayout();
  }

  /** What the value axes' scales and titles want beside the plot area, on top of the padding. */
  get axisRoom(): Sides {
    return this.sides;
  }

  set axisRoom(room: Sides) {
    if (isEqual(room, this.sides)) return;
    this.sides = room;
    this.invalidateLayout();
  }

  /** Whether the chart takes pointer input and shows its selection. */
  get selectionEnabled(): boolean {
    return this.isSelectable;
  }

  set selectionEnabled(enabled: boolean) {
    if (enabled === this.isSelectable) return;
    this.isSelectable = enabled;
    this.rewireInput();
  }

  /** The container's place in the document, as of the last layout. */
  get boundingRect(): Rectangle | null {
    if (!this.bounds && this.host) {
      const container = $(this.host);
      const { left: x = 0, top: y = 0 } = container.offset() ?? {};
      this.bounds = new Rectangle({ x, y, width: container.width(), height: container.height() });
    }
    return this.bounds;
  }

  /** The whole view, in its own coordinates. */
  get offsetBoundingRect(): Rectangle | null {
    const bounds = this.boundingRect;
    return bounds && new Rectangle({ width: bounds.width, height: bounds.height });
  }

  /** The plot area, in the view's coordinates. Null while the container has not been measured. */
  get paddedBoundingRect(): Rectangle | null {
    const { bounds, inset, sides } = this;
    if (!bounds) return null;
    const [left, right] = [sides.left, sides.right].map((room) => marginFor(inset + room, inset, bounds.width));
    return new Rectangle({
      x: left,
      y: inset,
      width: bounds.width - left - right,
      height: bounds.height - 2 * inset,
    });
  }

  /** Builds the view's element anew in the container. */
  onAttachView(): void {
    this.detach();
    if (!this.host) return;
    this.element = this.host.appendChild(document.createElement('div'));
    this.element.className = 'chart-view-holder';
    this.rewireInput();
    this.chartLayer.update();
    this.layout();
  }

  layout(): void {
    this.invalidatePosition();
    const bounds = this.boundingRect;
    if (!bounds || !this.element) return;
    $(this.element).css({ left: 0, top: 0, width: bounds.width, height: bounds.height });
    this.chartLayer.onLayoutChanged();
  }

  /** Lays out in the next animation frame. */
  invalidateLayout(): void {
    this.nextLayout.request();
  }

  /** Forgets where the container was measured to be. */
  invalidatePosition(): void {
    this.bounds = null;
  }

  reposition(): void {
    this.invalidatePosition();
  }

  /** Redraws the chart and puts the selection back on the selected value. */
  onDataUpdated(): void {
    this.chartLayer.invalidCachedData();
    this.chartLayer.render();
    this.setSelectedValueIndex(this.model?.selectedValueIndex ?? -1);
  }

  /** Acts only while selection is on. */
  setSelectedValueIndex(valueIndex: number): void {
    this.chartLayer.setSelectedValueIndex(valueIndex);
  }

  /** Acts only while selection is on. */
  selectIndexInSeries(valueIndex: number, seriesIndex: number): void {
    this.chartLayer.selectIndexInSeries(valueIndex, seriesIndex);
  }

  /** Takes the chart out of the page and lets go of the model, which stays its owner's to destroy. */
  destruct(): void {
    this.detach();
    this.unfollowModel();
    this.host = null;
    this.model = null;
  }

  private detach(): void {
    this.nextLayout.cancel();
    this.chartLayer.destruct();
    this.input?.destroy();
    this.input = null;
    this.element?.remove();
    this.element = null;
    this.invalidatePosition();
  }

  private rewireInput(): void {
    this.input?.destroy();
    this.input = this.isSelectable && this.element ? new ChartInput(this.element, this.chartLayer) : null;
  }

  private unfollowModel(): void {
    for (const type of Object.values(ChartModelEvents)) this.model?.off(type, null, this);
  }
}
