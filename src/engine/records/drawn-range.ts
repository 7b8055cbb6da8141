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

  addSheet({ columns }: Sheet): void {
    for (const { definition, values } of columns) {
      if (!isText(definition.dataType)) for (const value of values) this.include(value);
    }
  }

  /** Adds what is drawn at many nodes, without making a sheet for each. */
  addNodes(slice: Slice, nodes: readonly number[]): void {
    const { dimensions, measures, shape } = this.object;
    if (dimensions.length === 0 || this.addsUpToTotals(slice)) this.addTotals(slice, nodes);
    else this.addGroups(new ChartGroups(slice, nodes, dimensions));
    if (shape === 'partsAndTarget') {
      const targetAt = slice.totalsOf(measures[measures.length - 1]);
      for (const node of nodes) this.include(targetAt(node));
    }
  }

  /** Whether each chart is as large as its node's total, and no part of it is larger. That spares many small groups. */
  private addsUpToTotals({ cube }: Slice): boolean {
    const [measure] = this.object.measures;
    if (this.stack !== 'chart' || measure.aggregation !== 'sum' || measure.per) return false;
    const hasGaps = this.object.dimensions.some((dimension) => cube.dimensionOf(dimension).hasGaps);
    return !hasGaps && !cube.table.hasNegatives(measure);
  }

  private addGroups(groups: ChartGroups): void {
    const readers = plottedMeasures(this.object).map((measure) => groups.valuesOf(measure));
    for (let group = 0; group < groups.beginnings.length; group++) {
      // A point is drawn only if it has all its coordinates.
      if (this.object.shape === 'points' && readers.some((read) => read(group) === null)) continue;
      this.begin(groups.beginnings[group]);
      for (let series = 0; series < readers.length; series++) this.add(readers[series](group), series);
    }
  }

  /** Adds the measures' totals, each as a category of its own. */
  private addTotals(slice: Slice, nodes: readonly number[]): void {
    const { shape, description } = this.object;
    const drawn = plottedMeasures(this.object).filter(({ definition }) => !isText(definition.dataType));
    const readers = drawn.map((measure) => slice.totalsOf(measure));
    for (const node of nodes) {
      for (let category = 0; category < readers.length; category++) {
        this.begin(category === 0 ? BEGINS.chart : BEGINS.category);
        this.add(readers[category](node), 0);
      }
    }
    if (shape === 'comparison' && nodes.length > 0) this.include(description.comparison?.targetValue ?? null);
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
