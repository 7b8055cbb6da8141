/*
 * Draws comparison bars for a list of values and targets, each case once upright in a common card
 * and once lying in a card of its own. `judged` describes how a difference is rated, `dataOf`
 * wraps that with the figures, and `barIn` creates a canvas and the bar on it. Each bar gets its
 * own data object. A double-click on a lying bar's card replaces that bar's data with the value
 * negated, and the upright bar stays as it was.
 */
import { section } from 'dev/specimen';
import type { ComparisonRecord } from 'platform/engine-protocol/configuration';
import type { FieldRecord } from 'platform/engine-protocol/data';
import { setProperties } from 'platform/set-properties';
import { ComparisonBarView } from 'qv/chartkit/view/comparison/comparison-bar-view';
import { ComparisonSettings } from 'qv/chartkit/view/comparison/comparison-settings';
import { ComparisonData } from 'qv/data/comparison-data';
import { Orientation } from 'qv/layout/orientation';
import { PixiView } from 'qv/ui/pixi-view';

const MARGIN = 6;
const STANDING = { width: 150, height: 220 };

/**
 * Thresholds are passed in the order the record stores them. 'NEUTRAL' is used with none, which
 * gives an empty list, while the boundaries keep two entries.
 */
const judged = (method: ComparisonRecord['valueEvaluationMethod'], ...thresholdValues: number[]): ComparisonRecord => ({
  comparisonMethod: 'DIFFERENCE',
  valueEvaluationMethod: method,
  thresholdValues,
  thresholdBoundaries: ['=', '='],
});

/**
 * Taken as value minus target, the first case is 70 - 100 = -30, beyond both thresholds. The
 * second gives 18, between 12 and 30, and the fourth gives -3, between 0 and -5, with both figures
 * far from zero.
 */
const CASES: [title: string, ComparisonRecord, value: number | null, target: number][] = [
  ['Up is good', judged('UP_IS_GOOD', 0, -20), 70, 100],
  ['Middle is good', judged('MIDDLE_IS_GOOD', 30, 12), 118, 100],
  ['Down is good', judged('DOWN_IS_GOOD', 25, 0), 64, 80],
  ['Close thresholds leave zero out', judged('UP_IS_GOOD', 0, -5), 1007, 1010],
  ['Across zero', judged('UP_IS_GOOD', 0, -30), -45, 40],
  ['All negative', judged('MIDDLE_IS_GOOD', 10, 5), -110, -100],
  ['Not judged', judged('NEUTRAL'), 55, 80],
  ['No value', judged('UP_IS_GOOD', 0, -20), null, 100],
];

/**
 * Each figure becomes a field with a single value, in the order value, then target. A null stays
 * as a field holding null, so the target keeps its position.
 */
function dataOf(comparison: ComparisonRecord, ...figures: (number | null)[]): ComparisonData {
  const field = (value: number | null): FieldRecord => ({
    id: '',
    name: '',
    type: 'NUMBER',
    dataType: 'NUMBER',
    values: [value],
  });
  return setProperties(new ComparisonData(), { comparison, data: { fields: figures.map(field) } });
}

/**
 * The canvas comes first because the bar is constructed with its renderer. Settings are applied
 * before the bar joins the canvas.
 */
function barIn(body: HTMLElement, size: Partial<PixiView>, settings: Partial<ComparisonBarView>): ComparisonBarView {
  const canvas = setProperties(new PixiView(), { standalone: true }, size);
  canvas.$el?.css({ display: 'inline-block', position: 'relative' }).appendTo(body);
  const bar = setProperties(new ComparisonBarView({ renderer: canvas.renderer }), settings);
  canvas.addChild(bar);
  return bar;
}

export function show(holder: HTMLElement): void {
  const height = ComparisonSettings.BAR_VIEW_HEIGHT_LANDSCAPE;
  const standing = section(holder, 'Standing');
  for (const [title, comparison, value, target] of CASES) {
    // The constant that is the height of a lying bar serves as the width here, so both
    // orientations have the same thickness.
    const upright = { orientation: Orientation.PORTRAIT, top: MARGIN, bottom: MARGIN, width: height };
    barIn(standing, STANDING, { ...upright, comparisonData: dataOf(comparison, value, target) });

    const card = section(holder, `${title} (hold the bands; double-click to change the sign)`);
    const lying = { left: MARGIN, right: MARGIN, y: MARGIN, height, comparisonData: dataOf(comparison, value, target) };
    const bar = barIn(card, { width: '100%', height }, lying);
    card.addEventListener('dblclick', () => {
      // The sign comes from the bar's current data, so a second double-click restores it: 70, -70,
      // 70. A missing value counts as 1, so 'No value' changes to -1 and then to 1.
      bar.comparisonData = dataOf(comparison, -(bar.comparisonData?.value ?? 1), target);
    });
  }
}
