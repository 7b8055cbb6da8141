import { clamp } from 'es-toolkit';
import { barStretch } from 'qv/chartkit/view/comparison/bar-stretch';
import { ComparisonSettings } from 'qv/chartkit/view/comparison/comparison-settings';
import { OrientedView, type Stretch } from 'qv/chartkit/view/comparison/oriented-view';
import type { ScaleRange } from 'qv/chartkit/view/dynamic/data/padded-extrema';
import { PixiView } from 'qv/ui/pixi-view';
import { type Changes, hasChanged, isSet } from 'qv/ui/viewClasses/validating-view';

const { DATA_BAR_MIN_PX, DATA_BAR_THICKNESS, DEFAULT_DATA_BAR_COLOR, TRANSITION_DURATION } = ComparisonSettings;

/**
 * The bar that reaches `distance` from the baseline, on a scale of `pixels`. It grows from `root`: the baseline, or
 * the end of the scale that is nearest to it. A bar of no length is a sliver across its root.
 */
export function dataBarStretch(
  distance: number,
  baseline: number,
  { min, max }: ScaleRange,
  pixels: number,
): Stretch & { root: number } {
  const pixelsPerUnit = max === min ? 1 : pixels / (max - min);
  const rootValue = clamp(baseline, min, max);
  const root = Math.round((rootValue - min) * pixelsPerUnit);
  const tip = root + (baseline + distance - rootValue) * pixelsPerUnit;
  const sliver = distance === 0 ? DATA_BAR_MIN_PX / 2 : 0;
  return { root, ...barStretch(root - sliver, tip - sliver, pixels) };
}

/** The value bar of a comparison. A value that changes sides shrinks onto the baseline before it grows again. */
export class DataBarView extends OrientedView {
  baselineValue = 0;

  private bar?: PixiView;
  private drawnValue = 0;
  private _value = Number.NaN;
  private _color: number = DEFAULT_DATA_BAR_COLOR;
  private _extrema?: ScaleRange;

  /** The distance from `baselineValue`. NaN is drawn as 0. */
  get value(): number {
    return this._value;
  }

  set value(value: number | null | undefined) {
    if (!isSet(value) || value === this._value) return;
    this._value = value;
    this.invalidateProperty('value');
  }

  /** Without them, the bar fills the view. */
  get extrema(): ScaleRange | undefined {
    return this._extrema;
  }

  set extrema(value: ScaleRange | undefined) {
    if (value === this._extrema) return;
    this._extrema = value;
    this.invalidateProperty('extrema');
  }

  get color(): number {
    return this._color;
  }

  set color(value: number) {
    this._color = value;
    if (this.bar) this.bar.backgroundColor = value;
  }

  override initialize(): void {
    super.initialize();
    this.bar = this.addPart(new PixiView());
    this.bar.backgroundColor = this._color;
  }

  override render(changes: Changes): void {
    super.render(changes);
    const { bar, baselineValue, scaleLength } = this;
    if (!bar || !hasChanged(changes, 'value', 'extrema', 'orientation', 'width', 'height')) return;

    const value = this._value || 0;
    const range = this._extrema ?? { min: baselineValue + Math.min(value, 0), max: baselineValue + Math.max(value, 0) };
    const { root, ...stretch } = dataBarStretch(value, baselineValue, range, scaleLength);
    const sliver = this.boxOf({ start: root, length: DATA_BAR_MIN_PX }, DATA_BAR_THICKNESS);
    const crosses = value * this.drawnValue < 0 && root > 0 && root < scaleLength;
    this.drawnValue = value;

    if (hasChanged(changes, 'orientation')) Object.assign(bar, sliver);
    const grow = (duration?: number) =>
      this.glide(bar, this.boxOf(stretch, DATA_BAR_THICKNESS), duration).done(() =>
        this.trigger(DataBarView.RENDER_COMPLETE),
      );
    if (crosses) this.glide(bar, sliver, TRANSITION_DURATION / 2).done(() => grow(TRANSITION_DURATION / 2));
    else grow();
  }
}
