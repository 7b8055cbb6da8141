// A selection as a list of flat indices in the order of choosing. All of these change the list in place.

export const NO_LIMIT = -1;

export interface SelectionRules {
  multipleSelectionEnabled?: boolean;
  minSelections?: number;
  maxSelections?: number;
}

/** Answers a tap on a cell. A tap that a limit refuses changes nothing, and gives the name of the event to raise. */
export function applyTap(indices: number[], index: number, rules: SelectionRules) {
  const { multipleSelectionEnabled, minSelections = NO_LIMIT, maxSelections = NO_LIMIT } = rules;
  const position = indices.indexOf(index);
  if (!multipleSelectionEnabled) {
    indices.splice(0, indices.length, index);
  } else if (position >= 0) {
    if (indices.length <= minSelections) return 'deselectionPrevent';
    indices.splice(position, 1);
  } else {
    if (maxSelections !== NO_LIMIT && indices.length >= maxSelections) return 'selectionPrevent';
    indices.push(index);
  }
  return undefined;
}

/** Keeps the selection on its items when `count` cells from `start` are removed. */
export function followRemoval(indices: number[], start: number, count: number): void {
  const kept = indices.filter((index) => index < start || index >= start + count);
  indices.splice(0, indices.length, ...kept.map((index) => (index < start ? index : index - count)));
}

/** Keeps the selection on its items when `count` cells move from `from`, so that they then begin at `to`. */
export function followMove(indices: number[], from: number, count: number, to: number): void {
  indices.forEach((index, position) => {
    const isMoved = index >= from && index < from + count;
    const withoutMoved = index < from ? index : index - count;
    indices[position] = isMoved ? to + index - from : withoutMoved + (withoutMoved >= to ? count : 0);
  });
}
