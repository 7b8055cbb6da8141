import type { Graphics } from 'pixi.js-legacy';
import { isSet, type Length } from 'qv/ui/viewClasses/validating-view';

/** One direction of a scene-graph view's box: `x`, `left`, `right` and `width`, or their vertical counterparts. */
export class BoxAxis {
  offset?: number | null;
  start?: number | null;
  end?: number | null;
  size?: Length | null = 0;

  get isStretched(): boolean {
    return isSet(this.start) && isSet(this.end);
  }

  get sizeFollowsParent(): boolean {
    return this.isStretched || typeof this.size === 'string';
  }

  get placeFollowsParent(): boolean {
    return isSet(this.end) && !isSet(this.start);
  }

  /** Any text counts as a percentage. */
  pixelSize(parentSize: number): number {
    if (isSet(this.start) && isSet(this.end)) return parentSize - this.start - this.end;
    return typeof this.size === 'string' ? (Number.parseFloat(this.size) * parentSize) / 100 : (this.size ?? 0);
  }

  /** Anchors win over the offset. Without either, the view stays where it is. */
  place(parentSize: number, ownSize: number): number | undefined {
    return this.start ?? (isSet(this.end) ? parentSize - this.end - ownSize : (this.offset ?? undefined));
  }
}

/** A value for each edge, clockwise from the top. */
export type Edges = [top: number, right: number, bottom: number, left: number];

/** Reads one to four widths ("1px 0") or colours ("#ff0000") in the order of CSS box values. */
export function parseEdges(value: Length | null | undefined): Edges {
  const parts = typeof value === 'string' ? value.trim().split(/\s+/) : [String(value ?? 0)];
  const numbers = parts.map((part) => Number(part.replace(/px|pt/, '').replace('#', '0x')) || 0);
  const [top, right = top, bottom = top, left = right] = numbers;
  return [top, right, bottom, left];
}

export function drawBorder(graphics: Graphics, width: number, height: number, widths: Edges, colors: Edges): void {
  const corners = [
    [0, 0],
    [width, 0],
    [width, height],
    [0, height],
    [0, 0],
  ] as const;
  graphics.clear();
  widths.forEach((lineWidth, edge) => {
    if (lineWidth <= 0) return;
    const [fromX, fromY] = corners[edge];
    const [toX, toY] = corners[edge + 1];
    graphics.lineStyle(lineWidth, colors[edge]).moveTo(fromX, fromY).lineTo(toX, toY);
  });
}
