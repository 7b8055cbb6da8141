import { isNegligible } from 'qv/chartkit/view/dynamic/data/extrema-math';

/** Evenly spaced ticks. */
export interface Ticks {
  min: number;
  max: number;
  step: number;
  count: number;
}

export interface Labelling extends Ticks {
  score: number;
}

const NO_LABELLING: Labelling = {
  min: Number.NaN,
  max: Number.NaN,
  step: Number.NaN,
  count: Number.NaN,
  score: Number.NaN,
};
const WORST_SCORE = -2;
/** Overshooting both ends of the data by this share of its range costs one point of coverage. */
const COVERAGE_UNIT = 0.1;

/**
 * The extended Wilkinson search for round ticks. Candidates are scored for simplicity, coverage, density and
 * legibility, and each loop ends once the best score that it could still reach is below the best one found.
 *
 * Throughout, `rank` is a step base's place in `Q`, counted from 1, and `skip` the multiple of it that is stepped by.
 */
export class WilkinsonsX {
  static readonly of = (Q: readonly number[], base: number): WilkinsonsX => new WilkinsonsX(Q, base);
  static readonly base10 = () => WilkinsonsX.of([1, 5, 2, 2.5, 4, 3], 10);
  static readonly base2 = () => WilkinsonsX.of([1], 2);
  static readonly base16 = () => WilkinsonsX.of([1, 2, 4, 8], 16);
  static readonly forSeconds = () => WilkinsonsX.of([1, 2, 3, 5, 10, 15, 20, 30], 60);
  static readonly forMinutes = WilkinsonsX.forSeconds;
  static readonly forHours24 = () => WilkinsonsX.of([1, 2, 3, 4, 6, 8, 12], 24);
  static readonly forHours12 = () => WilkinsonsX.of([1, 2, 3, 4, 6], 12);
  static readonly forDays = () => WilkinsonsX.of([1, 2], 7);
  static readonly forWeeks = () => WilkinsonsX.of([1, 2, 4, 13, 26], 52);
  static readonly forMonths = () => WilkinsonsX.of([1, 2, 3, 4, 6], 12);
  static readonly forYears = () => WilkinsonsX.of([1, 2, 5], 10);

  /** Whether the ticks must enclose the data. */
  loose = true;

  /**
   * @param Q the step bases, the most wanted first.
   * @param w the weights of the four scores.
   * @param eps how near to 0 a tick must lie to count as 0.
   */
  constructor(
    readonly Q: readonly number[],
    readonly base: number,
    readonly w: readonly number[] = [0.25, 0.2, 0.5, 0.05],
    readonly eps = 1e-10,
  ) {}

  /** The best ticks for a range, about `wanted` in number. All NaN for a range that is inverted, endless or negligible. */
  search(min: number, max: number, wanted: number): Labelling {
    let best = { ...NO_LABELLING };
    if (!Number.isFinite(max - min) || isNegligible({ min, max })) return best;
    let bestScore = WORST_SCORE;
    const canWin = (simplicity: number, coverage: number, density: number) =>
      this.getW(simplicity, coverage, density, 1) >= bestScore;

    const tryCount = (rank: number, skip: number, count: number) => {
      const stepBase = skip * this.Q[rank - 1];
      const simplest = this.simplicity_max(rank, skip);
      for (let power = Math.ceil(this.logB((max - min) / (count + 1) / stepBase)); ; power++) {
        const step = stepBase * this.base ** power;
        if (!canWin(simplest, this.coverage_max(min, max, step * (count - 1)), this.density_max(count, wanted))) return;
        for (const ticks of this.placements(min, max, step, skip, count)) {
          const score = this.getW(
            this.simplicity(rank, skip, ticks),
            this.coverage(min, max, ticks),
            this.density(min, max, wanted, ticks),
            this.legibility(),
          );
          if (score > bestScore) [best, bestScore] = [{ ...ticks, score }, score];
        }
      }
    };

    for (let skip = 1; ; skip++) {
      for (let rank = 1; rank <= this.Q.length; rank++) {
        const simplest = this.simplicity_max(rank, skip);
        if (!canWin(simplest, 1, 1)) return best;
        for (let count = 2; canWin(simplest, 1, this.density_max(count, wanted)); count++) tryCount(rank, skip, count);
      }
    }
  }

  simplicity(rank: number, skip: number, ticks: Ticks): number {
    return 1 - this.rankCost(rank) - skip + this.v(ticks);
  }

  simplicity_max(rank: number, skip: number): number {
    return 2 - this.rankCost(rank) - skip;
  }

  coverage(min: number, max: number, ticks: Ticks): number {
    const unit = COVERAGE_UNIT * (max - min);
    return 1 - 0.5 * (((max - ticks.max) / unit) ** 2 + ((min - ticks.min) / unit) ** 2);
  }

  coverage_max(min: number, max: number, span: number): number {
    const overshoot = Math.max(0, span - (max - min)) / 2;
    return 1 - (overshoot / (COVERAGE_UNIT * (max - min))) ** 2;
  }

  density(min: number, max: number, wanted: number, ticks: Ticks): number {
    const actual = (ticks.count - 1) / (ticks.max - ticks.min);
    const target = (wanted - 1) / (Math.max(ticks.max, max) - Math.min(ticks.min, min));
    return 2 - Math.max(actual / target, target / actual);
  }

  density_max(count: number, wanted: number): number {
    return count >= wanted ? 2 - (count - 1) / (wanted - 1) : 1;
  }

  /** Nothing is known of the labels, so all ticks are as legible as can be. */
  legibility(): number {
    return 1;
  }

  /** The weighted sum of the four scores. */
  getW(simplicity: number, coverage: number, density: number, legibility: number): number {
    const { w } = this;
    return w[0] * simplicity + w[1] * coverage + w[2] * density + w[3] * legibility;
  }

  logB(value: number): number {
    return Math.log(value) / Math.log(this.base);
  }

  flooredMod(value: number, modulus: number): number {
    return value - modulus * Math.floor(value / modulus);
  }

  /** The bonus for a tick at zero. */
  v({ min, max, step }: Ticks): number {
    return this.flooredMod(min, step) < this.eps && min <= 0 && max >= 0 ? 1 : 0;
  }

  private rankCost(rank: number): number {
    return this.Q.length > 1 ? rank / (this.Q.length - 1) : 0;
  }

  /** Every run of `count` ticks over the data that starts on a multiple of step / skip. */
  private *placements(min: number, max: number, step: number, skip: number, count: number): Generator<Ticks> {
    const lastStart = Math.ceil(min / step) * skip;
    for (let start = Math.floor(max / step - (count - 1)) * skip; start <= lastStart; start++) {
      const first = (start * step) / skip;
      const last = first + step * (count - 1);
      if (!this.loose || (first <= min && last >= max)) yield { min: first, max: last, step, count };
    }
  }
}
