import { TQMathUtil } from 'qv/chartkit/include/utils/tq-math-util';

/** Evenly spaced tick values. */
export interface TickSequence {
  first: number;
  last: number;
  step: number;
}

/** How much each quality of a sequence counts towards its score. */
export type TickWeights = readonly [simplicity: number, coverage: number, density: number];

export interface TickSearch {
  min: number;
  max: number;
  targetCount: number;
  /** The leading digits that a step may have. */
  niceSteps: readonly number[];
  weights: TickWeights;
  /** The first and the last tick must enclose the data. */
  onlyLoose: boolean;
}

const WORST_SCORE = -2;
const ZERO_TOLERANCE = 100 * Number.MIN_VALUE;
/** Missing or overshooting both ends of the data by this share of its range costs one point of coverage. */
const COVERAGE_UNIT = 0.1;

/**
 * The best simplicity that a nice step can reach. A step is rated by the value of its successor in the list, which
 * makes 5 the simplest step and 1 the least simple.
 */
function simplicityMax(niceSteps: readonly number[], index: number, skip: number): number {
  const last = niceSteps.length - 1;
  return 1 - (niceSteps[Math.min(index + 1, last)] - 1) / last - skip + 1;
}

/** A sequence without a tick at zero falls one point short. */
function simplicity(best: number, { first, last, step }: TickSequence): number {
  if (first > 0 || last < 0) return best - 1;
  const rest = TQMathUtil.fmod(first, step);
  return Math.min(rest, step - rest) < ZERO_TOLERANCE ? best : best - 1;
}

function coverage(range: number, lowGap: number, highGap: number): number {
  return 1 - (0.5 * (highGap ** 2 + lowGap ** 2)) / (COVERAGE_UNIT * range) ** 2;
}

function coverageMax(range: number, span: number): number {
  const overshoot = Math.max(0, span - range) / 2;
  return coverage(range, overshoot, overshoot);
}

function density(count: number, { min, max, targetCount }: TickSearch, { first, last }: TickSequence): number {
  const actual = (count - 1) / (last - first);
  const wanted = (targetCount - 1) / (Math.max(last, max) - Math.min(min, first));
  return 2 - Math.max(actual / wanted, wanted / actual);
}

function densityMax(count: number, targetCount: number): number {
  return count >= targetCount ? 2 - (count - 1) / (targetCount - 1) : 1;
}

/** Every sequence of `count` ticks that lies over the data and starts on a multiple of step / skip. */
function* placements({ min, max, onlyLoose }: TickSearch, step: number, skip: number, count: number) {
  const lastStart = Math.ceil(min / step) * skip;
  for (let start = (Math.floor(max / step) - (count - 1)) * skip; start <= lastStart; start++) {
    // Adding zero turns -0 into 0, which a formatter would print with its sign.
    const first = start * (step / skip) + 0;
    const last = first + step * (count - 1);
    if (!onlyLoose || (first <= min && last >= max)) yield { first, last, step };
  }
}

/**
 * The extended Wilkinson search for round tick values. Each loop ends as soon as the best score that it could still
 * reach is below the best one found. The range must not be negligible against the magnitude of its ends; one whose
 * square overflows may give null.
 */
export function searchTicks(search: TickSearch): TickSequence | null {
  const { min, max, targetCount, niceSteps, weights } = search;
  const range = max - min;
  const weigh = (simple: number, covering: number, dense: number) =>
    weights[0] * simple + weights[1] * covering + weights[2] * dense;
  let best: TickSequence | null = null;
  let bestScore = WORST_SCORE;

  const tryCount = (count: number, niceStep: number, skip: number, simplest: number, densest: number) => {
    for (let exponent = Math.ceil(TQMathUtil.log10(range / (count + 1) / skip / niceStep)); ; exponent++) {
      const step = skip * niceStep * 10 ** exponent;
      if (!(weigh(simplest, coverageMax(range, step * (count - 1)), densest) >= bestScore)) return;
      for (const ticks of placements(search, step, skip, count)) {
        const covering = coverage(range, min - ticks.first, max - ticks.last);
        const score = weigh(simplicity(simplest, ticks), covering, density(count, search, ticks));
        if (score > bestScore) [best, bestScore] = [ticks, score];
      }
    }
  };

  for (let skip = 1; ; skip++) {
    for (const [index, niceStep] of niceSteps.entries()) {
      const simplest = simplicityMax(niceSteps, index, skip);
      if (weigh(simplest, 1, 1) < bestScore) return best;
      for (let count = 2; weigh(simplest, 1, densityMax(count, targetCount)) >= bestScore; count++) {
        tryCount(count, niceStep, skip, simplest, densityMax(count, targetCount));
      }
    }
  }
}
