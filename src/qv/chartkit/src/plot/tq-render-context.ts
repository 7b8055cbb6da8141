/*
 * Gathers the frame, insets, dots, shadows, axes and colours a chart is drawn with, and puts them
 * back to defaults. Two lifetimes meet here: `init` replaces the plain settings, while the palette
 * has its own create and free steps, so that a caller's palette can outlive a reset. The geometry
 * accessors work through `frame`, and the trend and series colours through whichever palette is
 * current.
 */
import type { Rgb24 } from 'qv/chartkit/data/color-forms';
import { TQEdgeInsets } from 'qv/chartkit/data/tq-edge-insets';
import { TQFontAlignment } from 'qv/chartkit/data/tq-font-alignment';
import { TQOrientation } from 'qv/chartkit/data/tq-orientation';
import { TQPalette } from 'qv/chartkit/data/tq-palette';
import type { TQPoint } from 'qv/chartkit/data/tq-point';
import { TQRect } from 'qv/chartkit/data/tq-rect';
import { TQSeriesPalette } from 'qv/chartkit/data/tq-series-palette';
import type { TQSize } from 'qv/chartkit/data/tq-size';
import { TQTrendColorCoding } from 'qv/chartkit/data/tq-trend-color-coding';
import { TQColorPalettes } from 'qv/chartkit/include/utils/tq-color-palettes';
import { AxisRenderSettings, GREY, SHADOW, WHITE } from 'qv/chartkit/src/plot/axis-render-settings';

const GREEN: Rgb24 = 0x00ff00;
const RED: Rgb24 = 0xff0000;

/** The colour of a value that is measured against another. */
export type ColorCallback = (value: number, comparisonValue: number) => Rgb24;

/** Everything about a chart's picture that is not data. Lengths are pixels; assigned objects are kept, not copied. */
export class TQRenderContext {
  // All set by `init`.
  declare frame: TQRect;
  declare plotInsets: TQEdgeInsets;
  declare orientation: TQOrientation;
  declare trendColorCoding: TQTrendColorCoding;
  declare shadowEnabled: boolean;
  declare shadowColor: Rgb24;
  declare shadowOffsetX: number;
  declare shadowOffsetY: number;
  declare shadowRadius: number;
  declare extremaDotsEnabled: boolean;
  declare extremaDotDiameter: number;
  declare selectionDotDiameter: number;
  declare selectionDotStrokeColor: Rgb24;
  declare selectionDotFillColor: Rgb24;
  declare selectionTouchPositionColor: Rgb24;
  declare colorClosure: { colorCallback: ColorCallback | null; info: unknown };
  declare valueAxis: AxisRenderSettings;
  declare secondaryValueAxis: AxisRenderSettings;
  declare categoryAxis: AxisRenderSettings;

  /** A palette that a caller assigns is read and written in place, and survives `reset`. */
  palette = new TQPalette();
  /**
   * These two remember what `createPalette` made. The free methods compare against them by
   * identity to tell the default palette from a caller's.
   */
  private defaultPalette: TQPalette | null = null;
  private defaultSeriesPalettes: TQSeriesPalette[] | null = null;

  constructor() {
    // Replaces the empty palette from the field initialiser. `init` leaves the palette alone, so
    // calling it again keeps the colours.
    this.createPalette();
    this.init();
  }

  /** Restores every setting but the palette. */
  init(): void {
    this.frame = TQRect.createRectZero();
    this.plotInsets = new TQEdgeInsets({ top: 0, left: 0, bottom: 0, right: 0 });
    this.orientation = TQOrientation.HORIZONTAL;
    this.trendColorCoding = TQTrendColorCoding.UP_IS_GOOD;
    this.shadowEnabled = false;
    this.shadowColor = SHADOW;
    this.shadowOffsetX = 1;
    this.shadowOffsetY = 1;
    this.shadowRadius = 2;
    this.extremaDotsEnabled = true;
    this.extremaDotDiameter = 6;
    this.selectionDotDiameter = 8;
    this.selectionDotStrokeColor = GREY;
    this.selectionDotFillColor = WHITE;
    this.selectionTouchPositionColor = 0x000000;
    this.colorClosure = { colorCallback: null, info: null };
    // The axes get new objects on each `init`, so settings fetched before a reset no longer belong
    // to this context and must be fetched again.
    this.valueAxis = new AxisRenderSettings(TQFontAlignment.RIGHT);
    this.secondaryValueAxis = new AxisRenderSettings(TQFontAlignment.LEFT);
    this.categoryAxis = new AxisRenderSettings(TQFontAlignment.CENTER, { hideGrid: true });
  }

  reset(): void {
    // A context on the default palette is left with an empty one, since `init` does not bring the
    // default back; `createPalette` does.
    this.freePalette();
    this.init();
  }

  free(): void {
    this.reset();
  }

  get origin(): TQPoint {
    return this.frame.origin;
  }

  set origin(value: TQPoint) {
    this.frame.origin = value;
  }

  get size(): TQSize {
    return this.frame.size;
  }

  set size(value: TQSize) {
    this.frame.size = value;
  }

  get x(): number {
    return this.origin.x;
  }

  set x(value: number) {
    this.origin.x = value;
  }

  get y(): number {
    return this.origin.y;
  }

  set y(value: number) {
    this.origin.y = value;
  }

  get width(): number {
    return this.size.width;
  }

  set width(value: number) {
    this.size.width = value;
  }

  get height(): number {
    return this.size.height;
  }

  set height(value: number) {
    this.size.height = value;
  }

  /** The frame less the insets, as a new rectangle. */
  get plotFrame(): TQRect {
    return TQEdgeInsets.insetRect(this.frame, this.plotInsets);
  }

  get plotSize(): TQSize {
    // Computed anew on each read, so writing to the result does not resize the plot; change the
    // frame or the insets instead. With a frame width of 300 and side insets of 40 and 10,
    // `plotWidth` is 250.
    return this.plotFrame.size;
  }

  get plotWidth(): number {
    return this.plotSize.width;
  }

  get plotHeight(): number {
    return this.plotSize.height;
  }

  getValueAxisProperties(): AxisRenderSettings {
    return this.valueAxis;
  }

  getSecondaryValueAxisProperties(): AxisRenderSettings {
    return this.secondaryValueAxis;
  }

  get trendColorGood(): Rgb24 | undefined {
    return this.palette.trendColorGood;
  }

  set trendColorGood(value: Rgb24 | undefined) {
    // Changes the palette object itself, so other holders of a caller's palette see the new colour
    // too.
    this.palette.trendColorGood = value;
  }

  get trendColorBad(): Rgb24 | undefined {
    return this.palette.trendColorBad;
  }

  set trendColorBad(value: Rgb24 | undefined) {
    this.palette.trendColorBad = value;
  }

  get trendColorNeutral(): Rgb24 | undefined {
    return this.palette.trendColorNeutral;
  }

  set trendColorNeutral(value: Rgb24 | undefined) {
    this.palette.trendColorNeutral = value;
  }

  get seriesPaletteCount(): number {
    return this.palette.seriesPaletteCount;
  }

  get seriesPalettes(): TQSeriesPalette[] {
    return this.palette.seriesPalettes;
  }

  set seriesPalettes(palettes: TQSeriesPalette[]) {
    // Passes the present count on with the new list. A list of another length needs
    // `setSeriesPalettes` with its own count.
    this.setSeriesPalettes(this.seriesPaletteCount, palettes);
  }

  setSeriesPalettes(count: number, palettes: TQSeriesPalette[]): void {
    this.palette.seriesPaletteCount = count;
    this.palette.seriesPalettes = palettes;
  }

  /** Series beyond the palette reuse it from the start. An empty palette gives plain signal colours. */
  getSeriesPaletteAtIndex(index: number): TQSeriesPalette {
    // Also guards the remainder below: a number % 0 is NaN, and the lookup would give undefined.
    if (this.seriesPaletteCount === 0) return new TQSeriesPalette([WHITE, WHITE, GREEN, GREEN, RED, RED, GREY, GREY]);
    // With 4 palettes, index 6 gives 6 % 4 = 2, the third palette. The index must not be negative,
    // as the remainder would be too.
    return this.seriesPalettes[index % this.seriesPaletteCount];
  }

  /** Switches to a private copy of the product's palette. */
  createPalette(): void {
    // Copies the outer list and each series in it, so recolouring a series here does not alter the
    // shared constant.
    this.defaultSeriesPalettes = TQColorPalettes.COLOR_PALETTE_ORLANI.map((series) => series.map((color) => color));
    this.defaultPalette = new TQPalette({
      trendColorGood: GREEN,
      trendColorBad: RED,
      trendColorNeutral: WHITE,
      seriesPalettes: this.defaultSeriesPalettes,
    });
    // This takes the place of a caller's palette as well.
    this.palette = this.defaultPalette;
  }

  /** Leaves an empty palette in place of the default one. A caller's palette stays. */
  freePalette(): void {
    // Has to come before the swap, because it works on `this.palette` and would otherwise look at
    // the new, empty one.
    this.freeSeriesPalettes();
    // Series palettes that a caller put into the default palette go with it here; only a palette
    // object of the caller's own is kept.
    if (this.palette === this.defaultPalette) this.palette = new TQPalette();
    this.defaultPalette = null;
  }

  /** Drops the default series palettes. A caller's stay. */
  freeSeriesPalettes(): void {
    if (this.seriesPalettes === this.defaultSeriesPalettes) this.setSeriesPalettes(0, []);
    this.defaultSeriesPalettes = null;
  }
}
