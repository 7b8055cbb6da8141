import { clamp } from 'es-toolkit';
import type { Size } from 'qv/geom/size';
import { clampSize, type Dimension, type Limits } from 'qv/ui/viewClasses/size-limits';

/** Which dimensions follow the content. */
export type ResizeRule = 'none' | 'width' | 'height' | 'both';

export type LimitName = 'minWidth' | 'minHeight' | 'maxWidth' | 'maxHeight';

export type SizeLimits = Record<Dimension, Limits>;

/** Pixels, or for a modal popover a share of the window such as "80%". Anything not positive is unset. */
export type ExplicitSize = number | string;

export const DIMENSIONS = ['width', 'height'] as const;

export const UNSET = -1;

const DEFAULT_MIN_WIDTH = 380;

export function followsContent(rule: ResizeRule, dimension: Dimension): boolean {
  return rule === 'both' || rule === dimension;
}

/** A CSS length in pixels, where a percentage is a share of `whole`; none for anything that is not a number. */
function pixels(length: ExplicitSize, whole: number): number | undefined {
  const number = Number.parseFloat(String(length));
  if (Number.isNaN(number)) return undefined;
  return String(length).includes('%') ? (number * whole) / 100 : number;
}

/** The limits that were assigned, and for the others those of the style sheet. None is larger than the room. */
export function resolveLimits(
  assigned: Partial<Record<LimitName, number>>,
  style: Record<LimitName, string>,
  room: Size,
  containerHeight: number,
): SizeLimits {
  const minWidth = pixels(style.minWidth, room.width) ?? DEFAULT_MIN_WIDTH;
  const minHeight = pixels(style.minHeight, room.height) ?? 0;
  const maxWidth = pixels(style.maxWidth, room.width) ?? room.width;
  const maxHeight = pixels(style.maxHeight, containerHeight) ?? room.height;
  return {
    width: capLimits(
      overrideLimits({ min: minWidth, max: maxWidth }, assigned.minWidth, assigned.maxWidth),
      room.width,
    ),
    height: capLimits(
      overrideLimits({ min: minHeight, max: maxHeight }, assigned.minHeight, assigned.maxHeight),
      room.height,
    ),
  };
}

export function capLimits({ min, max }: Limits, room: number): Limits {
  return { min: Math.min(min, room), max: Math.min(max, room) };
}

/** An assigned limit pushes the opposite one out of its way. */
function overrideLimits(limits: Limits, min = 0, max = 0): Limits {
  return {
    min: min || Math.min(limits.min, max || limits.min),
    max: max || Math.max(limits.max, min),
  };
}

export interface DimensionRequest {
  rule: ResizeRule;
  modal: boolean;
  explicit: ExplicitSize;
  /** What the style sheet makes of the element. */
  current: number;
  available: number;
  limits: Limits;
}

/** Whether a dimension is fixed before the content is looked at, and whether the content wraps in it. */
export function planDimension(dimension: Dimension, request: DimensionRequest): { fixed?: number; wraps: boolean } {
  const { rule, limits } = request;
  if (followsContent(rule, dimension)) return { wraps: true };

  let size = pixels(request.explicit, request.available) ?? UNSET;
  if (rule === 'none' && request.modal && size <= 0) size = request.current;
  if (size <= 0) return { wraps: false };
  return { fixed: clamp(size, limits.min, limits.max), wraps: rule === 'none' };
}

/** By how much a shown popover grows in one dimension for its content to grow by `wanted`. */
export function limitedGrowth(size: number, wanted: number, limits: Limits): number {
  return clampSize(size + wanted, limits) - size;
}
