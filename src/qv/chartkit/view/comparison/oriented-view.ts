import { ComparisonSettings } from 'qv/chartkit/view/comparison/comparison-settings';
import type { EventType } from 'qv/events/event-source';
import { resolved } from 'qv/execution/settled';
import { Orientation, type OrientationName } from 'qv/layout/orientation';
import { PixiView, type TweenValues } from 'qv/ui/pixi-view';

/** A piece of a bar: pixels from the low end of the scale, which is on the left or at the bottom. */
export interface Stretch {
  readonly start: number;
  readonly length: number;
}

/** What the parts of a comparison bar share: they lie along the width or stand along the height, and glide. */
export abstract class OrientedView extends PixiView {
  static readonly RENDER_COMPLETE: EventType<[]> = 'renderComplete';

  /** Without it, every change shows at once. */
  transition = true;

  private readonly parts = new Set<PixiView>();
  private _orientation: OrientationName = Orientation.LANDSCAPE;

  get orientation(): OrientationName {
    return this._orientation;
  }

  set orientation(value: OrientationName) {
    if (value === this._orientation) return;
    this._orientation = value;
    this.invalidateProperty('orientation');
    this.invalidateLayout();
  }

  get orientedPortrait(): boolean {
    return this._orientation === Orientation.PORTRAIT;
  }

  get orientedLandscape(): boolean {
    return !this.orientedPortrait;
  }

  override destroy(): this {
    for (const part of this.parts) part.destroy();
    this.parts.clear();
    return super.destroy();
  }

  /** The pixels that the scale is spread over. */
  protected get scaleLength(): number {
    return this.orientedPortrait ? this.pixelHeight : this.pixelWidth;
  }

  /** The box of a stretch that is `thickness` across, `offset` from the top or the left. */
  protected boxOf({ start, length }: Stretch, thickness: number, offset = 0): TweenValues {
    return this.orientedPortrait
      ? { x: offset, y: this.pixelHeight - start - length, width: thickness, height: length }
      : { x: start, y: offset, width: length, height: thickness };
  }

  /** Adds a child that ends with this view. */
  protected addPart<Part extends PixiView>(part: Part): Part {
    part.renderer = this.renderer;
    this.parts.add(part);
    this.addChild(part);
    return part;
  }

  protected removePart(part: PixiView): void {
    this.parts.delete(part);
    this.removeChild(part);
    part.destroy();
  }

  /** Resolves when the part is in place, unless a later move overtakes this one. */
  protected glide(
    part: PixiView,
    to: TweenValues,
    duration: number = ComparisonSettings.TRANSITION_DURATION,
  ): JQuery.Promise<void> {
    if (this.transition) return part.animate({ ...to, duration });
    Object.assign(part, to);
    return resolved(undefined);
  }
}
