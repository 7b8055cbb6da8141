/*
 * Works out from a key press which axis of a scroll view to move and to what position, and moves
 * nothing itself. The key code picks a move from a table, the extent is then asked for on that
 * move's axis alone, and the result is kept within the scrollable range. A key without a move
 * gives undefined before anything is measured.
 */
import { clamp } from 'es-toolkit';

export type Axis = 'horizontal' | 'vertical';

/** One axis of a scroll view, in pixels. */
export interface AxisExtent {
  position: number;
  viewPort: number;
  content: number;
}

export interface KeyPress {
  keyCode?: number;
  metaKey?: boolean;
  shiftKey?: boolean;
}

interface KeyMove {
  axis: Axis;
  sign: 1 | -1;
  reach: 'step' | 'page' | 'end';
}

const KEY = { space: 32, pageUp: 33, pageDown: 34, end: 35, home: 36, left: 37, up: 38, right: 39, down: 40 };

const MOVES: Partial<Record<number, KeyMove>> = {
  [KEY.left]: { axis: 'horizontal', sign: -1, reach: 'step' },
  [KEY.right]: { axis: 'horizontal', sign: 1, reach: 'step' },
  [KEY.up]: { axis: 'vertical', sign: -1, reach: 'step' },
  [KEY.down]: { axis: 'vertical', sign: 1, reach: 'step' },
  [KEY.space]: { axis: 'vertical', sign: 1, reach: 'page' },
  [KEY.pageUp]: { axis: 'vertical', sign: -1, reach: 'page' },
  [KEY.pageDown]: { axis: 'vertical', sign: 1, reach: 'page' },
  [KEY.home]: { axis: 'vertical', sign: -1, reach: 'end' },
  [KEY.end]: { axis: 'vertical', sign: 1, reach: 'end' },
};

/** Where a key scrolls to, if anywhere. Only the short steps of the arrows are made at once. */
export function scrollForKey(
  { keyCode = 0, metaKey, shiftKey }: KeyPress,
  step: number,
  extentOf: (axis: Axis) => AxisExtent,
): { axis: Axis; position: number; isSmooth: boolean } | undefined {
  const move = MOVES[keyCode];
  if (!move) return undefined;
  const { position, viewPort, content } = extentOf(move.axis);
  const reach = move.reach === 'step' && metaKey ? 'end' : move.reach;
  const sign = keyCode === KEY.space && shiftKey ? -1 : move.sign;
  const distance = { step, page: viewPort, end: Number.POSITIVE_INFINITY }[reach];
  // The infinite distance of 'end' turns into 0 or the last position here. With position 900,
  // viewPort 400 and content 1200, a page down aims at 1300 and ends at 800. Content smaller than
  // the view leaves only 0.
  const target = clamp(position + sign * distance, 0, Math.max(0, content - viewPort));
  return { axis: move.axis, position: target, isSmooth: reach !== 'step' };
}
