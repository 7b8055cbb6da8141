import { type TransitionStyles, transition } from 'platform/page';

type Side = JQuery | null | undefined;

/** Along which axis a slide runs, and towards which end of it. */
interface Course {
  axis: 'x' | 'y';
  sign: 1 | -1;
}

const COURSES: Record<string, Course> = {
  left: { axis: 'x', sign: -1 },
  right: { axis: 'x', sign: 1 },
  up: { axis: 'y', sign: -1 },
  down: { axis: 'y', sign: 1 },
};

const OPPOSITES: Record<string, string> = { left: 'right', right: 'left', up: 'down', down: 'up' };

/** The newest move of each element. An older one that ends later must not undo it. */
const latestMove = new WeakMap<HTMLElement, object>();

/** Any other direction than the four straight ones stays as it is. */
export function oppositeDirection(direction: string): string {
  return OPPOSITES[direction] ?? direction;
}

/** An unknown direction counts as "left". */
export function courseOf(direction: string | null | undefined): Course {
  return COURSES[direction ?? ''] ?? COURSES.left;
}

/**
 * Slides one element out and the other in; an unknown direction counts as "left". The outgoing one stays displaced and
 * transparent. `onArrival` is called only if there is an incoming one.
 */
export function slide(
  outgoing: Side,
  incoming: Side,
  direction: string,
  duration: number,
  onArrival: () => void,
): void {
  const { axis, sign } = courseOf(direction);
  if (outgoing) move(outgoing, { opacity: 1 }, { [axis]: `${sign * 100}%` }, duration, { opacity: 0 });
  if (!incoming) return;
  const size = (axis === 'x' ? incoming.width() : incoming.height()) ?? 0;
  move(incoming, { opacity: 1, [axis]: -sign * size }, { [axis]: 0 }, duration, { transform: '' }, onArrival);
}

/** Fades an element to fully visible (1) or invisible (0), from the other of the two. */
export function fade(side: Side, opacity: 0 | 1, duration: number, onArrival?: () => void): void {
  if (side) move(side, { opacity: 1 - opacity }, { opacity }, duration, {}, onArrival);
}

function move(
  $element: JQuery,
  from: TransitionStyles,
  to: TransitionStyles,
  duration: number,
  atRest: Record<string, string | number>,
  onArrival?: () => void,
): void {
  const token = {};
  for (const element of $element) latestMove.set(element, token);
  $element.css({ transform: '', transition: '' });
  transition($element, from, { duration: 0 });
  const complete = () => {
    $element.filter((_index, element) => latestMove.get(element) === token).css(atRest);
    onArrival?.();
  };
  transition($element, to, { duration, complete });
}
