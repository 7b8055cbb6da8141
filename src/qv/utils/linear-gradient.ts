/*
 * Turns the settings of a two-colour gradient into uniforms of a pixi filter. Setters keep the
 * latest value in a field and mark its name; the first mark requests an animation frame, and that
 * frame writes the marked uniforms and clears the marks. Sizes and offsets are held in device
 * pixels, so they are converted before they are compared or stored.
 */
import type { Filter } from 'pixi.js-legacy';
import { Orientation, type OrientationName } from 'qv/layout/orientation';
import { ColorUtil } from 'qv/utils/color-util';

type Pair = [number, number];

/** Fills the two colour stops that a two-colour gradient does not use. */
const UNUSED_STOP = [0, 0, 1, 1];

function colorStop(color: number): number[] {
  return [ColorUtil.HEX_TO_RGB_RED(color), ColorUtil.HEX_TO_RGB_GREEN(color), ColorUtil.HEX_TO_RGB_BLUE(color), 1];
}

/** The value of the shader's uniform `colors`. */
export function gradientColors(from: number, to: number): number[] {
  // Four stops of four numbers each, sixteen in all: the two given colours come first, then the
  // filler.
  return [...colorStop(from), ...colorStop(to), ...UNUSED_STOP, ...UNUSED_STOP];
}

export function toDevicePixels(x: number, y: number): Pair {
  // A ratio of 0 or undefined counts as 1. At a ratio of 2, a size of 100 by 50 becomes [200,
  // 100].
  const ratio = window.devicePixelRatio || 1;
  return [x * ratio, y * ratio];
}

/** The parameters of a gradient filter. Changes made in one turn reach the filter together, on the next frame. */
export class LinearGradient {
  /**
   * This starting value marks nothing, so the filter keeps its own `landscape` until the
   * orientation changes or is invalidated by name.
   */
  private _orientation: OrientationName = Orientation.LANDSCAPE;
  private offset?: Pair;
  private size?: Pair;
  private colors?: number[];
  private readonly marked = new Set<string>();

  constructor(readonly filter: Filter) {}

  /** Landscape runs along x; any other orientation along y. */
  get orientation(): OrientationName {
    return this._orientation;
  }

  set orientation(value: OrientationName) {
    if (value === this._orientation) return;
    this._orientation = value;
    this.invalidateProperty('orientation');
  }

  setSize(width: number, height: number): void {
    this.setPair('size', toDevicePixels(width, height));
  }

  setOffset(x: number, y: number): void {
    this.setPair('offset', toDevicePixels(x, y));
  }

  setColors(from: number, to: number): void {
    this.colors = gradientColors(from, to);
    this.invalidateProperty('colors');
  }

  invalidateProperty(name: string): void {
    // An empty set means that no frame is pending, so this test must come before the name is
    // added. Later marks join the frame already requested.
    if (this.marked.size === 0) requestAnimationFrame(() => this.writeUniforms());
    this.marked.add(name);
  }

  private setPair(name: 'size' | 'offset', pair: Pair): void {
    // Compares converted values, so the same size is written again once the device pixel ratio has
    // changed.
    if (this[name]?.every((value, index) => value === pair[index])) return;
    this[name] = pair;
    this.invalidateProperty(name);
  }

  private writeUniforms(): void {
    const { uniforms } = this.filter;
    for (const name of this.marked) {
      // The shader gets a number, 1 for landscape and 0 otherwise, under a name that differs from
      // the property's.
      if (name === 'orientation') uniforms.landscape = Number(this._orientation === Orientation.LANDSCAPE);
      else if (name === 'offset' || name === 'size' || name === 'colors') uniforms[name] = this[name] ?? uniforms[name];
      else console.warn(`property ${name} is not valid on LinearGradient`);
    }
    this.marked.clear();
  }
}
