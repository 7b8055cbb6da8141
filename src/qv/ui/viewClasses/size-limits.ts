import { $ } from 'platform/page';

export type Dimension = 'width' | 'height';

/** Pixels, or "auto" for the natural size, or "100%" to fill the parent. */
export type RequestedSize = number | 'auto' | '100%';

export interface Limits {
  min: number;
  max: number;
}

/** Holds a size between limits. The minimum wins when they cross. */
export function clampSize(size: number, { min, max }: Limits): number {
  return Math.max(min, Math.min(size, max));
}

/**
 * A computed length such as "max-width" in pixels; percentages are of the parent's content box.
 * An unset maximum is infinite, an unset minimum is -1.
 */
export function cssDimension(element: HTMLElement | null | undefined, name: string): number {
  const value = element ? getComputedStyle(element).getPropertyValue(name) : '';
  const number = Number.parseInt(value, 10);
  if (!element || Number.isNaN(number)) {
    if (name.includes('max')) return Number.POSITIVE_INFINITY;
    return name.includes('min') ? -1 : Number.NaN;
  }
  if (!value.includes('%')) return number;
  const $parent = $(element).parent();
  return (number / 100) * ((name.includes('width') ? $parent.width() : $parent.height()) ?? 0);
}

/** The outer size that an element would take with this CSS width or height. Leaves that style cleared. */
export function outerSizeWith($el: JQuery, dimension: Dimension, style: string): number {
  $el.css(dimension, style);
  const size = dimension === 'width' ? $el.outerWidth() : $el.outerHeight();
  $el.css(dimension, '');
  return size ?? 0;
}

/** A limit as a style. An infinite one, or a negative one, is no limit. */
function cssLimit(limit: number): number | '' {
  return Number.isFinite(limit) && limit >= 0 ? limit : '';
}

/** The styles that hold a screen within its container's limits, less the height of the container's bar. */
export function limitStyles(widths: Limits, heights: Limits, barHeight: number): Record<string, number | ''> {
  return {
    minWidth: cssLimit(widths.min),
    maxWidth: cssLimit(widths.max),
    minHeight: cssLimit(heights.min - barHeight),
    maxHeight: cssLimit(heights.max - barHeight),
  };
}
