import { type DataObject, plottedMeasures } from 'engine/model/data-objects';
import type { Sheet } from 'engine/records/sheet';
import { isText } from 'engine/table/table';
import { BEGINS, ChartGroups } from 'engine/tree/chart-groups';
import type { Slice } from 'engine/tree/cube';
import type { FieldValue, ValueRange } from 'platform/engine-protocol/data';

/** The chart types that add values up: those of a category, or one after the other through the whole chart. */
const STACKS: Partial<Record<string, 'category' | 'chart' | 'steps'>> = {
  STACKED_COLUMN: 'category',
  VERTICAL_STACKED_BAR_CHART: 'category',
  PIE_CHART: 'chart',
  PIE_COMPARE: 'chart',
  WATERFALL_CHART: 'steps',
};

/** The range of every number that the scale of a data object's charts must reach: values, and the sums that are drawn. */
export class DrawnRange {
  private min = Number.POSITIVE_INFINITY;
  private max = Number.NEGATIVE_INFINITY;
  private readonly stack: (typeof STACKS)[string];
  /** The sums of the current stack. */
  private below = 0;
  private above = 0;

  constructor(private readonly object: DataObject) {
    const { chartType = '', order } = object.description;
    // Groups don't come in the order of ranked steps, which stay within the ends of a stack.
    this.stack = STACKS[chartType] === 'steps' && order ? 'chart' : STACKS[chartType];
  }

  /** 0 to 0 when there were no numbers. */
  get range(): ValueRange {
    return this.min <= this.max ? { min: this.min, max: this.max } : { min: 0, max: 0 };
  }

  addSheet({ columns, children }: Sheet): void {
    const numeric = (children?.flatMap((child) => child.columns) ?? columns).filter(
      ({ definition }) => !isText(definition.dataType),
    );
    const rowCount = Math.max(0, ...numeric.map(({ values }) => values.length));
    for (let row = 0; row < rowCount; row++) {
      this.begin(row === 0 ? BEGINS.chart : BEGINS.category);
      for (const [series, { values }] of numeric.entries()) this.add(values[row], series);
    }
  }

  /** Adds the charts of many nodes, without making a sheet for each. The object must have dimensions. */
  addNodes(slice: Slice, nodes: readonly number[]): void {
    const { dimensions, measures, shape } = this.object;
    const groups = new ChartGroups(slice, nodes, dimensions);
    const readers = plottedMeasures(this.object).map((measure) => groups.valuesOf(measure));
    for (let group = 0; group < groups.beginnings.length; group++) {
      // A point is drawn only if it has all its coordinates.
      if (shape === 'points' && readers.some((read) => read(group) === null)) continue;
      this.begin(groups.beginnings[group]);
      for (let series = 0; series < readers.length; series++) this.add(readers[series](group), series);
    }
    if (shape === 'partsAndTarget') {
      const targetAt = slice.totalsOf(measures[measures.length - 1]);
      for (const node of nodes) this.include(targetAt(node));
    }
  }

  private begin(what: number): void {
    if (!this.stack || what < (this.stack === 'category' ? BEGINS.category : BEGINS.chart)) return;
    this.below = this.above = 0;
    if (this.stack !== 'steps') this.include(0);
  }

  private add(value: FieldValue, series: number): void {
    this.include(value);
    // Beside the parts of a chart there is at most their target.
    if (!this.stack || typeof value !== 'number' || (series > 0 && this.stack !== 'category')) return;
    const side = value < 0 && this.stack !== 'steps' ? 'below' : 'above';
    this[side] += value;
    this.include(this[side]);
  }

  private include(value: FieldValue): void {
    if (typeof value !== 'number') return;
    if (value < this.min) this.min = value;
    if (value > this.max) this.max = value;
  }
}
