/*
 * Lets callers read and write a render context's settings as properties of the plot context
 * itself. Nothing is cached: each accessor goes to the current `renderContext`. Setters for the
 * outer geometry pass through `setGeometry`, which compares, stores and then calls
 * `onGeometryChanged` if the value differs; `TQContext` answers that call by committing its
 * selection again. The remaining setters, such as colours and dot sizes, store their value and
 * stop there.
 */
import type { Rgb24 } from 'qv/chartkit/data/color-forms';
import { TQEdgeInsets } from 'qv/chartkit/data/tq-edge-insets';
import type { TQOrientation } from 'qv/chartkit/data/tq-orientation';
import type { TQPalette } from 'qv/chartkit/data/tq-palette';
import { TQPoint } from 'qv/chartkit/data/tq-point';
import { TQRect } from 'qv/chartkit/data/tq-rect';
import type { TQSeriesPalette } from 'qv/chartkit/data/tq-series-palette';
import { TQSize } from 'qv/chartkit/data/tq-size';
import { TQRenderContext } from 'qv/chartkit/src/plot/tq-render-context';
import { ChartEventSource } from 'qv/chartkit/view/events/chart-event-source';

/**
 * Only these keys can go through `setGeometry`, so a new property must be listed here before its
 * setter can report a change.
 */
type Geometry = Pick<TQRenderContext, 'frame' | 'origin' | 'size' | 'x' | 'y' | 'width' | 'height' | 'plotInsets'>;

/** The face of a plot context towards its picture: the settings of its render context, as its own properties. */
export abstract class PlotSurface extends ChartEventSource {
  /**
   * `TQContext.create` puts a new instance here, which drops earlier settings without calling
   * `onGeometryChanged`. Look it up through `this` each time, because a reference kept from before
   * goes stale.
   */
  renderContext = new TQRenderContext();

  /** The frame or the insets have taken a different value. */
  protected abstract onGeometryChanged(): void;

  /**
   * Setting `width` from 300 to 320 calls the hook once, and setting 320 again doesn't call it.
   * With the default `Object.is`, NaN after NaN counts as no change, while 0 and -0 count as
   * different.
   */
  private setGeometry<Key extends keyof Geometry>(
    key: Key,
    value: Geometry[Key],
    equal: (a: Geometry[Key], b: Geometry[Key]) => boolean = Object.is,
  ): void {
    // An alias, not a copy, so the write below lands in the render context.
    const geometry: Geometry = this.renderContext;
    // This has to come before the write, or the new value would be compared with itself and the
    // hook would not run.
    const isChange = !equal(geometry[key], value);
    geometry[key] = value;
    // Called after the write, so that the hook already reads the new geometry.
    if (isChange) this.onGeometryChanged();
  }

  get frame(): TQRect {
    return this.renderContext.frame;
  }

  set frame(value: TQRect) {
    // The comparison is passed as a bare function and runs without a `this`.
    this.setGeometry('frame', value, TQRect.equalToRect);
  }

  get origin(): TQPoint {
    return this.renderContext.origin;
  }

  set origin(value: TQPoint) {
    this.setGeometry('origin', value, TQPoint.equalToPoint);
  }

  get size(): TQSize {
    return this.renderContext.size;
  }

  set size(value: TQSize) {
    this.setGeometry('size', value, TQSize.equalToSize);
  }

  get x(): number {
    return this.renderContext.x;
  }

  set x(value: number) {
    // Each coordinate reports for itself: changing `x` and then `y` commits the selection twice,
    // the first time with the old `y`.
    this.setGeometry('x', value);
  }

  get y(): number {
    return this.renderContext.y;
  }

  set y(value: number) {
    this.setGeometry('y', value);
  }

  get width(): number {
    return this.renderContext.width;
  }

  set width(value: number) {
    this.setGeometry('width', value);
  }

  get height(): number {
    return this.renderContext.height;
  }

  set height(value: number) {
    this.setGeometry('height', value);
  }

  get plotInsets(): TQEdgeInsets {
    return this.renderContext.plotInsets;
  }

  set plotInsets(value: TQEdgeInsets) {
    this.setGeometry('plotInsets', value, TQEdgeInsets.equalToEdgeInsets);
  }

  /**
   * The plot measurements from here to `plotHeight` have no setter on this class.
   */
  get plotFrame(): TQRect {
    return this.renderContext.plotFrame;
  }

  get plotSize(): TQSize {
    return this.renderContext.plotSize;
  }

  get plotWidth(): number {
    return this.renderContext.plotWidth;
  }

  get plotHeight(): number {
    return this.renderContext.plotHeight;
  }

  get colorClosure(): TQRenderContext['colorClosure'] {
    return this.renderContext.colorClosure;
  }

  get palette(): TQPalette {
    return this.renderContext.palette;
  }

  set palette(value: TQPalette) {
    this.renderContext.palette = value;
  }

  get orientation(): TQOrientation {
    return this.renderContext.orientation;
  }

  /**
   * Doesn't go through `setGeometry`, so a new orientation alone leaves the selection uncommitted.
   */
  set orientation(value: TQOrientation) {
    this.renderContext.orientation = value;
  }

  get shadowEnabled(): boolean {
    return this.renderContext.shadowEnabled;
  }

  set shadowEnabled(value: boolean) {
    this.renderContext.shadowEnabled = value;
  }

  get shadowColor(): Rgb24 {
    return this.renderContext.shadowColor;
  }

  set shadowColor(value: Rgb24) {
    this.renderContext.shadowColor = value;
  }

  get shadowOffsetX(): number {
    return this.renderContext.shadowOffsetX;
  }

  set shadowOffsetX(value: number) {
    this.renderContext.shadowOffsetX = value;
  }

  get shadowOffsetY(): number {
    return this.renderContext.shadowOffsetY;
  }

  set shadowOffsetY(value: number) {
    this.renderContext.shadowOffsetY = value;
  }

  get shadowRadius(): number {
    return this.renderContext.shadowRadius;
  }

  set shadowRadius(value: number) {
    this.renderContext.shadowRadius = value;
  }

  get extremaDotsEnabled(): boolean {
    return this.renderContext.extremaDotsEnabled;
  }

  set extremaDotsEnabled(value: boolean) {
    this.renderContext.extremaDotsEnabled = value;
  }

  get selectionDotDiameter(): number {
    return this.renderContext.selectionDotDiameter;
  }

  set selectionDotDiameter(value: number) {
    this.renderContext.selectionDotDiameter = value;
  }

  get selectionDotStrokeColor(): Rgb24 {
    return this.renderContext.selectionDotStrokeColor;
  }

  set selectionDotStrokeColor(value: Rgb24) {
    this.renderContext.selectionDotStrokeColor = value;
  }

  get selectionDotFillColor(): Rgb24 {
    return this.renderContext.selectionDotFillColor;
  }

  set selectionDotFillColor(value: Rgb24) {
    this.renderContext.selectionDotFillColor = value;
  }

  get selectionTouchPositionColor(): Rgb24 {
    return this.renderContext.selectionTouchPositionColor;
  }

  set selectionTouchPositionColor(value: Rgb24) {
    this.renderContext.selectionTouchPositionColor = value;
  }

  getSeriesPaletteAtIndex(index: number): TQSeriesPalette {
    // The index is passed on unchecked.
    return this.renderContext.getSeriesPaletteAtIndex(index);
  }
}
