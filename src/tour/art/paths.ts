// Builders of SVG path data. Angles are degrees, clockwise from the positive x axis.
import type { Point } from 'tour/runtime/symbol';

/** One for all corners, or clockwise from the top left. */
type Radii = number | readonly [number, number, number, number];

/** A rectangle by its edges. */
export function box(left: number, top: number, right: number, bottom: number, radii: Radii = 0): string {
  const [a, b, c, d] = typeof radii === 'number' ? [radii, radii, radii, radii] : radii;
  const corner = (radius: number, x: number, y: number) => `A${radius} ${radius} 0 0 1 ${x} ${y}`;
  return (
    `M${left + a} ${top}H${right - b}${corner(b, right, top + b)}V${bottom - c}${corner(c, right - c, bottom)}` +
    `H${left + d}${corner(d, left, bottom - d)}V${top + a}${corner(a, left + a, top)}Z`
  );
}

/** A rectangle by its centre and size. */
export function plate([x, y]: Point, width: number, height: number, radius = 0): string {
  return box(x - width / 2, y - height / 2, x + width / 2, y + height / 2, radius);
}

/** A horizontal bar with round ends, by its left end and its centre line. */
export function bar(left: number, y: number, length: number, thickness: number): string {
  return plate([left + length / 2, y], length, thickness, thickness / 2);
}

/** Columns that stand side by side on `base`, from `left` to `right`. */
export function columns(left: number, right: number, base: number, heights: readonly number[], gap: number): string {
  const pitch = (right - left + gap) / heights.length;
  const radius = Math.min(3, (pitch - gap) / 2);
  return heights.map((h, i) => box(left + i * pitch, base - h, left + (i + 1) * pitch - gap, base, radius)).join('');
}

export function disc(center: Point, radius: number): string {
  return plate(center, 2 * radius, 2 * radius, radius);
}

export function polar([x, y]: Point, radius: number, angle: number): Point {
  const radians = (angle * Math.PI) / 180;
  return [x + radius * Math.cos(radians), y + radius * Math.sin(radians)];
}

/** Less than a full turn; counter-clockwise if `to` is the smaller angle. */
export function arc(center: Point, radius: number, from: number, to: number): string {
  const flags = `${Number(Math.abs(to - from) > 180)} ${Number(to > from)}`;
  return `M${polar(center, radius, from)}A${radius} ${radius} 0 ${flags} ${polar(center, radius, to)}`;
}

export function sector(center: Point, radius: number, from: number, to: number): string {
  return `${arc(center, radius, from, to)}L${center}Z`;
}

export function polyline(...points: Point[]): string {
  return `M${points.join('L')}`;
}
