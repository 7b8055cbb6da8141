import $ from 'jquery';

type Length = number | string;

/** CSS properties by name (numbers are pixels where a unit is needed), plus shorthands for the transform. */
export interface TransitionStyles {
  x?: Length;
  y?: Length;
  scale?: number;
  /** Degrees, or a CSS angle. */
  rotate?: Length;
  [property: string]: Length | undefined;
}

export interface TransitionOptions {
  /** Milliseconds; 400 by default. At 0 the styles are set, and `complete` is called, before the call returns. */
  duration?: number;
  delay?: number;
  /** A CSS timing function, or "in", "out" or "in-out". */
  easing?: string;
  complete?: () => void;
}

const DEFAULT_DURATION_MS = 400;
/** A transition starts with the next painted frame, so on a busy page it ends later than its duration says. */
const LATE_START_ALLOWANCE_MS = 250;
const EASING_ALIASES: Record<string, string> = { in: 'ease-in', out: 'ease-out', 'in-out': 'ease-in-out' };

const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)');

/** The `transition` declarations under way on each element; transitions of different properties can overlap. */
const running = new WeakMap<HTMLElement, Set<{ declaration: string }>>();

/**
 * Moves elements to the given styles by a CSS transition. `complete` is called exactly once, also when nothing
 * changes and when the elements are hidden, detached or missing.
 */
export function transition(
  target: HTMLElement | ArrayLike<HTMLElement>,
  styles: TransitionStyles,
  { duration = DEFAULT_DURATION_MS, delay = 0, easing = 'ease', complete }: TransitionOptions = {},
): void {
  const elements = target instanceof HTMLElement ? [target] : Array.from(target);
  // Who asked for less motion sees things arrive without a way there. The caller still gets its answer later.
  const isSpared = reducedMotion.matches && (styles.x ?? styles.y ?? styles.scale ?? styles.rotate) !== undefined;
  const timing = `${isSpared ? Math.min(duration, 1) : duration}ms ${EASING_ALIASES[easing] ?? easing} ${delay}ms`;
  const isInstant = duration + delay <= 0;
  const releases = elements.map((element) => start(element, toCss(element, styles), timing, isInstant));
  const finish = () => {
    for (const release of releases) release();
    complete?.();
  };
  if (isInstant) finish();
  else whenArrived(elements, duration + delay, finish);
}

/** Sets the styles under a transition, and returns the function that takes the transition off again. */
function start(element: HTMLElement, css: Record<string, Length>, timing: string, isInstant: boolean): () => void {
  const entries = running.get(element) ?? new Set();
  if (isInstant && entries.size === 0) {
    $(element).css(css);
    return () => undefined;
  }
  const entry = {
    declaration: Object.keys(css)
      .map((name) => `${name.replace(/[A-Z]/g, '-$&').toLowerCase()} ${timing}`)
      .join(', '),
  };
  const declare = () => {
    element.style.transition = Array.from(entries, ({ declaration }) => declaration)
      .filter(Boolean)
      .join(', ');
  };
  commitStyles(element);
  running.set(element, entries.add(entry));
  declare();
  $(element).css(css);
  commitStyles(element);
  return () => {
    entries.delete(entry);
    declare();
  };
}

/** The browser starts transitions between the styles it has computed, and it computes them only when asked. */
function commitStyles(element: HTMLElement): void {
  getComputedStyle(element).getPropertyValue('opacity');
}

function whenArrived(elements: HTMLElement[], duration: number, callback: () => void): void {
  const motions = elements.flatMap((element) => element.getAnimations()).filter((it) => it instanceof CSSTransition);
  let moving = motions.length;
  let isDue = false;
  const arrive = () => {
    clearTimeout(timer);
    for (const motion of motions) motion.removeEventListener('finish', onFinish);
    callback();
  };
  const onFinish = () => {
    if (--moving === 0 && isDue) arrive();
  };
  let timer = setTimeout(() => {
    isDue = true;
    if (moving > 0 && motions.some(({ playState }) => playState !== 'idle')) {
      timer = setTimeout(arrive, LATE_START_ALLOWANCE_MS);
    } else {
      arrive();
    }
  }, duration);
  for (const motion of motions) motion.addEventListener('finish', onFinish);
}

/** Folds the shorthands into one transform; the parts that are not named keep what the element has. */
function toCss(element: HTMLElement, { x, y, scale, rotate, ...properties }: TransitionStyles): Record<string, Length> {
  const css: Record<string, Length> = {};
  for (const [name, value] of Object.entries(properties)) {
    if (value !== undefined) css[name] = value;
  }
  if ((x ?? y ?? scale ?? rotate) === undefined) return css;

  const current = (pattern: RegExp) => pattern.exec(element.style.transform)?.[1];
  const [currentX = 0, currentY = 0] = current(/translate(?:3d)?\(([^)]*)\)/)?.split(', ') ?? [];
  const angle = rotate ?? current(/rotate\(([^)]*)\)/);
  const factor = scale ?? current(/scale\(([^)]*)\)/);
  css.transform = `translate(${withUnit(x ?? currentX, 'px')}, ${withUnit(y ?? currentY, 'px')})`;
  if (angle !== undefined) css.transform += ` rotate(${withUnit(angle, 'deg')})`;
  if (factor !== undefined) css.transform += ` scale(${factor})`;
  return css;
}

function withUnit(value: Length, unit: string): string {
  return Number.isNaN(Number(value)) ? String(value) : `${value}${unit}`;
}
