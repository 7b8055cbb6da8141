import type { Position } from 'qv/geom/point';
import type { Size } from 'qv/geom/size';

export const ArrowDirection = { UP: 1, DOWN: 2, LEFT: 4, RIGHT: 8, ANY: 15 } as const;

export type AnchorEdge = 'none' | 'left' | 'right' | 'top' | 'bottom';

/** Where the arrow points: with "up", the popover hangs below its anchor. */
export type ArrowName = 'up' | 'down' | 'left' | 'right';

export interface Box extends Size {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export interface PlacementRequest {
  /** The room in which the popover has to stay. */
  container: Box;
  anchor: Box;
  size: Size;
  /** Tried in order; without any, the arrow points at the anchor's centre. */
  edges?: readonly AnchorEdge[];
  /** A set of `ArrowDirection` bits, or one set for each edge. */
  directions: number | readonly number[];
  arrowSize(name: ArrowName): Size;
}

export interface Placement extends Size {
  left: number;
  top: number;
  /** Relative to the popover. */
  arrow: { name: ArrowName; left: number; top: number };
}

/** One attempt: a point to aim at, and the arrow directions that may be used for it. */
interface Trial {
  request: PlacementRequest;
  point: Position;
  directions: number;
}

const HORIZONTAL = { at: 'x', size: 'width', start: 'left', end: 'right' } as const;
const VERTICAL = { at: 'y', size: 'height', start: 'top', end: 'bottom' } as const;

/**
 * In the order that settles ties. `across` is the axis that leads away from the anchor, `after` says on which side of
 * the anchor the popover lies, and `overlap` is how far it reaches back over the arrow's room.
 */
const SIDES = [
  { name: 'up', bit: ArrowDirection.UP, edge: 'bottom', across: VERTICAL, along: HORIZONTAL, after: true, overlap: 1 },
  {
    name: 'down',
    bit: ArrowDirection.DOWN,
    edge: 'top',
    across: VERTICAL,
    along: HORIZONTAL,
    after: false,
    overlap: 0,
  },
  {
    name: 'left',
    bit: ArrowDirection.LEFT,
    edge: 'right',
    across: HORIZONTAL,
    along: VERTICAL,
    after: true,
    overlap: 0,
  },
  {
    name: 'right',
    bit: ArrowDirection.RIGHT,
    edge: 'left',
    across: HORIZONTAL,
    along: VERTICAL,
    after: false,
    overlap: 0,
  },
] as const;

type Side = (typeof SIDES)[number];

const NO_FIT = Number.POSITIVE_INFINITY;

/** Halves in whole pixels, so that nothing is drawn between two of them. */
function half(size: number): number {
  return Math.floor(Math.trunc(size) / 2);
}

/** A box from its corner and its size, made smaller by a margin on every side. */
export function insetBox(left: number, top: number, size: Size, margin = 0): Box {
  return {
    left: left + margin,
    top: top + margin,
    right: left + size.width - margin,
    bottom: top + size.height - margin,
    width: size.width - 2 * margin,
    height: size.height - 2 * margin,
  };
}

/** The corner of a centred popover. One that is too large starts at the container's corner. */
export function centered(container: Box, size: Size): { left: number; top: number } {
  return {
    left: Math.max(0, container.left + Math.max(0, half(container.width - size.width))),
    top: Math.max(0, container.top + Math.max(0, half(container.height - size.height))),
  };
}

/** Whether a popover of this size has room to open from an edge of the anchor, arrow aside. */
export function hasRoom(anchor: Box, edge: AnchorEdge, direction: number, size: Size, viewport: Size, room: Box) {
  const point = { x: anchor.left + anchor.width / 2, y: anchor.top + anchor.height / 2 };
  const facing = SIDES.find((side) => side.edge === edge);
  if (facing) point[facing.across.at] = anchor[facing.edge];
  if (point.y <= 0 || point.y >= viewport.height || point.x <= 0 || point.x > viewport.width) return false;

  const side = SIDES.find(({ bit }) => bit === direction);
  if (!side) throw `Unknown arrow direction: ${direction}`;
  const { at, size: length, start, end } = side.across;
  return side.after ? point[at] + size[length] <= room[end] : point[at] - size[length] >= room[start];
}

/** Finds a popover's place beside its anchor: the side that needs the least shifting, else the least shrinking. */
export class PopoverPlacer {
  /** Whether the popover may shrink. A search over edges leaves it off. */
  private resizeToFit = true;

  /** @throws when no permitted direction leaves room. */
  place(request: PlacementRequest): Placement {
    const { point, side } = request.edges ? this.searchEdges(request, request.edges) : this.tryCenter(request);
    if (!point || !side) {
      throw new Error('Popover._layout: Cannot determine the arrow direction to best position the Popover.');
    }
    return this.position(side, { request, point, directions: side.bit });
  }

  private tryCenter(request: PlacementRequest): { point: Position; side?: Side } {
    const point = centerOf(request.anchor);
    return { point, side: this._getArrowDirection({ request, point, directions: directionsAt(request, 0) }) };
  }

  private searchEdges(request: PlacementRequest, edges: readonly AnchorEdge[]): { point?: Position; side?: Side } {
    let point: Position | undefined;
    let fallback: Side | undefined;
    for (const [index, edge] of edges.entries()) {
      const facing = SIDES.find((side) => side.edge === edge);
      point = facing && this._getAnchorPoint(facing, request.anchor, request.container);
      if (!facing || !point) continue;

      this.resizeToFit = true;
      fallback ??= this._getArrowDirection({ request, point, directions: directionsAt(request, index) });
      this.resizeToFit = false;
      const side = this._getArrowDirection({ request, point, directions: facing.bit });
      if (side) return { point, side };
    }
    return { point, side: fallback };
  }

  /** The middle of the anchor's edge that a side faces, unless that edge lies outside the container. */
  private _getAnchorPoint({ edge, across }: Side, anchor: Box, container: Box): Position | undefined {
    const inside = container[across.start] < anchor[edge] && anchor[edge] < container[across.end];
    return inside ? { ...centerOf(anchor), [across.at]: anchor[edge] } : undefined;
  }

  private _getArrowDirection(trial: Trial): Side | undefined {
    const permitted = SIDES.filter(({ bit }) => trial.directions & bit);
    const shifted = cheapest(permitted, (side) => this._getPositionDelta(side, trial));
    return shifted || !this.resizeToFit ? shifted : cheapest(permitted, (side) => this._getSizeDelta(side, trial));
  }

  /** How far the popover must move along the anchor to stay inside; infinite when it does not fit across. */
  private _getPositionDelta(side: Side, trial: Trial, size = trial.request.size): number {
    if (slack(side, trial, size[side.across.size]) < 0) return NO_FIT;
    const { along } = side;
    const { container } = trial.request;
    const start = trial.point[along.at] - half(size[along.size]);
    if (start < container[along.start]) return container[along.start] - start;
    return Math.min(0, container[along.end] - (start + size[along.size]));
  }

  /** The room to spare across the anchor, negative when the popover is too large; infinite when the arrow is outside. */
  private _getSizeDelta(side: Side, trial: Trial): number {
    return slack(side, trial, 0) < 0 ? NO_FIT : slack(side, trial, trial.request.size[side.across.size]);
  }

  private position(side: Side, trial: Trial): Placement {
    const { across, along, name } = side;
    const { request, point } = trial;
    const size = { ...request.size };
    const spare = this._getSizeDelta(side, trial);
    if (spare < 0) size[across.size] += spare;

    const shift = this._getPositionDelta(side, trial, { ...size, [across.size]: 0 });
    const corner = { x: 0, y: 0 };
    corner[across.at] = nearEdge(side, trial) - (side.after ? 0 : size[across.size]);
    corner[along.at] = point[along.at] - half(size[along.size]) + (shift === NO_FIT ? 0 : shift);

    const arrowSize = request.arrowSize(name);
    const arrow = { x: 0, y: 0 };
    arrow[across.at] = (side.after ? side.overlap - arrowSize[across.size] : size[across.size]) - 1;
    arrow[along.at] = point[along.at] - corner[along.at] - half(arrowSize[along.size]);
    return { ...size, left: corner.x, top: corner.y, arrow: { name, left: arrow.x, top: arrow.y } };
  }
}

function centerOf(box: Box): Position {
  return { x: box.left + half(box.width), y: box.top + half(box.height) };
}

function directionsAt({ directions }: PlacementRequest, index: number): number {
  return typeof directions === 'number' ? directions : directions[index] || ArrowDirection.UP;
}

/** The popover's edge that carries the arrow. */
function nearEdge({ name, across, after, overlap }: Side, { request, point }: Trial): number {
  const gap = request.arrowSize(name)[across.size] - overlap;
  return point[across.at] + (after ? gap : -gap);
}

/** What is left between the far edge of a popover of this length and the container. */
function slack(side: Side, trial: Trial, length: number): number {
  const { container } = trial.request;
  const edge = nearEdge(side, trial);
  return (side.after ? container[side.across.end] - edge : edge - container[side.across.start]) - length;
}

function cheapest(sides: readonly Side[], delta: (side: Side) => number): Side | undefined {
  const costs = sides.map((side) => Math.abs(delta(side)));
  const least = Math.min(...costs);
  return least === NO_FIT ? undefined : sides[costs.indexOf(least)];
}
