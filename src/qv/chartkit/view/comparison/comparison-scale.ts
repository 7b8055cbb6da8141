import { clamp } from 'es-toolkit';
import { ComparisonSettings } from 'qv/chartkit/view/comparison/comparison-settings';
import { PaddedExtrema, type ScaleRange } from 'qv/chartkit/view/dynamic/data/padded-extrema';

const {
  DEFAULT_PADDING_RATIO: LEAD,
  DEFAULT_PADDING_RATIO_PRE: ROOM,
  MIN_DESIRED_NORMAL_THRESHOLD_SIZE: READABLE_SHARE,
  MIN_VISIBLE_NORMAL_THRESHOLD_SIZE: VISIBLE_SHARE,
} = ComparisonSettings;

/**
 * The least share of the narrowest band on a scale with zero. Bars then start on their scale for the usual band of 10%,
 * also where it lies beyond the target, as it does below a negative one.
 */
const SHARE_WITH_ZERO = READABLE_SHARE / 2;

/** What a comparison bar has to show. */
export interface ComparisonFigures {
  readonly value?: number;
  readonly target?: number;
  /** Highest first. */
  readonly thresholds: readonly number[];
  /** Whether the bar grows from the target rather than from zero. */
  readonly isMiddleGood: boolean;
}

export interface ComparisonScale {
  readonly includesZero: boolean;
  readonly extrema: PaddedExtrema;
}

type Ratios = [low: number, high: number];

function rangeOf({ value, target, thresholds }: ComparisonFigures, includesZero: boolean): ScaleRange {
  const figures = [value, target, ...thresholds].filter((figure) => figure !== undefined);
  if (includesZero || figures.length === 0) figures.push(0);
  return { min: Math.min(...figures), max: Math.max(...figures) };
}

/** The scale that runs exactly from the lowest figure to the highest. */
export function tightScale(figures: ComparisonFigures): ComparisonScale {
  const { min, max } = rangeOf(figures, false);
  return { includesZero: false, extrema: new PaddedExtrema(min, max) };
}

/**
 * The scale on which the narrowest band stays readable. It gives up zero first, where that is enough, and then its outer
 * room.
 */
export function readableScale(figures: ComparisonFigures): ComparisonScale {
  const { thresholds } = figures;
  const bands = thresholds.slice(1).map((threshold, index) => thresholds[index] - threshold);
  const narrowest = Math.min(...bands.filter((band) => band > 0));
  const shareOf = ({ min, max }: ScaleRange) => Math.min(narrowest / (max - min || 1), 1);

  const [shareWithZero, shareWithout] = [true, false].map((isIncluded) => shareOf(rangeOf(figures, isIncluded)));
  const includesZero = shareWithZero >= SHARE_WITH_ZERO || shareWithout < READABLE_SHARE;
  const range = rangeOf(figures, includesZero);
  const ratios = thresholds.length > 0 ? paddingRatios(figures, range, shareOf(range)) : [];
  return { includesZero, extrema: new PaddedExtrema(range.min, range.max, ...ratios) };
}

/** A figure at the end where its bar starts would have no length, so the scale runs on towards zero. */
function leadRatios({ value, target, isMiddleGood }: ComparisonFigures, { min, max }: ScaleRange): Ratios {
  const needsLead = (end: number) => !isMiddleGood && (value === end || target === end);
  return [min > 0 && needsLead(min) ? Math.min(min / (max - min || 1), LEAD) : 0, max < 0 && needsLead(max) ? LEAD : 0];
}

/** What lies beyond the outermost thresholds already, as shares of what lies between them. */
function outerRatios(thresholds: readonly number[], { min, max }: ScaleRange, [lowLead, highLead]: Ratios): Ratios {
  const lowest = lowLead ? min : Math.min(...thresholds);
  const highest = highLead ? max : Math.max(...thresholds);
  // A lone threshold has nothing beside it, so the shares are those of the whole range.
  const between = highest - lowest || max - min || 1;
  return [(lowest - min) / between, (max - highest) / between];
}

function paddingRatios(figures: ComparisonFigures, range: ScaleRange, narrowestShare: number): Ratios {
  const leads = leadRatios(figures, range);
  const [below, above] = outerRatios(figures.thresholds, range, leads);
  if (narrowestShare <= READABLE_SHARE) return [Math.max(0, VISIBLE_SHARE - below), Math.max(0, VISIBLE_SHARE - above)];

  const low = Math.max(ROOM - below, leads[0]);
  const high = Math.max(ROOM - above, leads[1]);
  const wanted = low + high;
  // The padding at which the narrowest band would be just readable.
  const spare = narrowestShare / READABLE_SHARE - 1;
  if (narrowestShare <= READABLE_SHARE / (1 - wanted)) return [(spare * low) / wanted, (spare * high) / wanted];

  // A value at the far end gets the spare room on the side from which its bar grows.
  const { value, isMiddleGood } = figures;
  if (!isMiddleGood && value === range.min && range.max < 0) return [low, clamp(spare - low, 0, 1)];
  if (!isMiddleGood && value === range.max && range.min > 0) {
    const beyond = high / (1 - READABLE_SHARE / narrowestShare);
    return [clamp(spare - beyond, 0, 1), beyond];
  }
  return [low, high];
}
