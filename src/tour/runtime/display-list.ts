import type { Caption, Instance, Pose, Shape, TourSymbol } from 'tour/runtime/symbol';

/** An instance as it stands in one frame of its parent. */
export interface Placement {
  instance: Instance;
  pose: Pose;
  /** The frame of its own symbol that it shows. */
  frame: number;
}

export type Matrix = [a: number, b: number, c: number, d: number, x: number, y: number];

const RADIANS_PER_DEGREE = Math.PI / 180;

/** What a symbol shows in one frame, from back to front. */
export function displayList(symbol: TourSymbol, frame: number): (Shape | Caption | Placement)[] {
  return symbol.layers.flatMap<Shape | Caption | Placement>((layer) => {
    if ('path' in layer || 'lines' in layer) return layer;
    if ('states' in layer) return layer.states[latestKey(layer.states, frame)] ?? [];
    const isShown = layer.shown?.some(([first, last]) => frame >= first && frame <= last) ?? true;
    return isShown ? { instance: layer, pose: poseAt(layer, frame), frame: nestedFrame(layer, frame) } : [];
  });
}

/** Brings a position into a symbol's timeline: past the end it wraps around, or stays on the last frame. */
export function frameWithin({ duration = 1 }: TourSymbol, position: number, loop = false): number {
  return loop ? position % duration : Math.min(position, duration - 1);
}

/** From an instance's own units to its parent's. Each axis is turned by its own skew, which is not CSS's shear. */
export function matrixOf({ x, y, scale, rotation, skewX, skewY, regX, regY }: Pose): Matrix {
  const turnX = (rotation + skewY) * RADIANS_PER_DEGREE;
  const turnY = (rotation + skewX) * RADIANS_PER_DEGREE;
  const [a, b, c, d] = [Math.cos(turnX), Math.sin(turnX), -Math.sin(turnY), Math.cos(turnY)].map((n) => n * scale);
  return [a, b, c, d, x - a * regX - c * regY, y - b * regX - d * regY];
}

function poseAt(instance: Instance, frame: number): Pose {
  const { x = 0, y = 0, scale = 1, rotation = 0, skewX = 0, skewY = 0, regX = 0, regY = 0, alpha = 1 } = instance;
  const pose = { x, y, scale, rotation, skewX, skewY, regX, regY, alpha };
  for (const { at, by, to } of instance.moves ?? []) {
    if (frame <= at) break;
    const progress = by.progress(Math.min(frame - at, by.frames));
    for (const [name, target] of Object.entries(to) as [keyof Pose, number][]) {
      pose[name] = pose[name] * (1 - progress) + target * progress;
    }
  }
  return pose;
}

function nestedFrame({ symbol, playback = {} }: Instance, frame: number): number {
  const since = latestKey(playback, frame);
  if (since < 0) return 0;
  const { mode, startPosition, loop } = playback[since];
  return frameWithin(symbol, startPosition + (mode === 'synched' ? frame - since : 0), loop);
}

/** The last of the frames that key a record which is not after `frame`, or -1. */
function latestKey(byFrame: object, frame: number): number {
  return Number(Object.keys(byFrame).findLast((key) => Number(key) <= frame) ?? -1);
}
