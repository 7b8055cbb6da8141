import { setProperties } from 'platform/set-properties';
import { ComparisonSettings } from 'qv/chartkit/view/comparison/comparison-settings';
import { OrientedView, type Stretch } from 'qv/chartkit/view/comparison/oriented-view';
import { PixiView, type PixiViewOptions } from 'qv/ui/pixi-view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';

const { THRESHOLD_BAR_THICKNESS } = ComparisonSettings;

export interface ThresholdBarPlotOptions extends PixiViewOptions {
  thresholdValues?: readonly number[];
  colors?: readonly number[];
}

/** The bands between ascending positions of 0 to 1: whole pixels with gaps between them, never past their exact ends. */
export function bandStretches(
  positions: readonly number[],
  pixels: number,
  spacing: number,
  minSize: number,
): Stretch[] {
  let start = 0;
  return positions.slice(1).map((position, index, ends) => {
    const exact = pixels * (position - positions[index]);
    if (!(exact > 0 && Number.isFinite(exact))) return { start, length: 0 };
    const gap = index === ends.length - 1 ? 0 : spacing;
    const rounded = Math.floor(Math.max(exact - gap + 0.5, minSize));
    const band = { start, length: Math.max(0, Math.min(rounded, pixels * (position - positions[0]) - start)) };
    if (band.length > 0) start += band.length + spacing;
    return band;
  });
}

/** A row or column of coloured bands. It raises `RENDER_COMPLETE` for each band that reaches its place. */
export class ThresholdBarPlotView extends OrientedView {
  override transition = false;
  minSize = 0;
  thresholdSpacing = 1;

  private readonly bands: PixiView[] = [];
  private positions: readonly number[];
  private _colors: readonly number[];

  constructor(options: ThresholdBarPlotOptions = {}) {
    super(options);
    this.positions = options.thresholdValues ?? [];
    this._colors = options.colors ?? [];
  }

  /** The edges of the bands, ascending from 0 to 1. */
  get normalizedThresholdValues(): readonly number[] {
    return this.positions;
  }

  set normalizedThresholdValues(value: readonly number[]) {
    if (value === this.positions) return;
    this.positions = value;
    this.invalidateProperty('thresholdValues');
  }

  /** Used in turn. */
  get colors(): readonly number[] {
    return this._colors;
  }

  set colors(value: readonly number[]) {
    if (value === this._colors) return;
    this._colors = value;
    this.invalidateProperty('colors');
  }

  override render(changes: Changes): void {
    super.render(changes);
    const { bands, scaleLength } = this;
    const stretches = bandStretches(this.positions, scaleLength, this.thresholdSpacing, this.minSize);
    const collapsedAt = (start: number) => this.boxOf({ start, length: 0 }, THRESHOLD_BAR_THICKNESS);

    // The first bands unfold from the start of the bar; later ones come and go at its far end.
    const entry = collapsedAt(bands.length > 0 ? scaleLength : 0);
    while (bands.length < stretches.length) bands.push(setProperties(this.addPart(new PixiView()), entry));
    for (const band of bands.splice(stretches.length)) {
      this.glide(band, collapsedAt(scaleLength)).done(() => this.removePart(band));
    }

    for (const [index, band] of bands.entries()) {
      band.backgroundColor = this._colors[index % this._colors.length];
      if (changes && hasChanged(changes, 'orientation')) Object.assign(band, collapsedAt(0));
      this.glide(band, this.boxOf(stretches[index], THRESHOLD_BAR_THICKNESS)).done(() =>
        this.trigger(ThresholdBarPlotView.RENDER_COMPLETE),
      );
    }
  }
}
