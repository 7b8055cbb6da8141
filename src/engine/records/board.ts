import { comparisonTypeOf, indicatorDefinitions } from 'engine/model/comparisons';
import type { DataObject } from 'engine/model/data-objects';
import type { BoardModel } from 'engine/model/model';
import { pickRows, rowOrder, type Sheet, type SheetColumn } from 'engine/records/sheet';
import { labelColumn } from 'engine/records/sheets';
import { divide } from 'engine/table/tally';
import type { Breakdown, Slice } from 'engine/tree/cube';
import { memoize } from 'es-toolkit';
import type { FieldValue } from 'platform/engine-protocol/data';
import type { SortOrderName } from 'platform/engine-protocol/state';

/** What is selected on a board, as far as one node is concerned. */
export interface BoardView {
  indicator: DataObject;
  period: number;
  /** A position in the sorted table. */
  row: number;
  /** The indicator and period are those of the moment of sorting, so that rows stay put when the selection changes. */
  sort?: { column: number; order: SortOrderName; indicator: DataObject; period: number };
}

/** An indicator's values: one list per member, each with one value per period. */
interface Figures {
  bases: FieldValue[][];
  targets: FieldValue[][];
}

/** The indicators of one node by member and period, from which the tiles and the table are cut. */
export class Board {
  private readonly breakdown: Breakdown;
  private readonly periodLabels: SheetColumn;
  private readonly memberLabels: SheetColumn;

  private readonly figuresOf = memoize((indicator: DataObject): Figures => {
    const [bases, targets] = indicator.measures.map(this.breakdown.valuesOf);
    const fixedTarget = indicator.description.comparison?.targetValue ?? null;
    switch (comparisonTypeOf(indicator)) {
      case 'MEASURE_VS_TARGET_VALUE':
        return { bases, targets: bases.map((periods) => periods.map(() => fixedTarget)) };
      case 'MEMBER_VS_MEMBER':
        return { bases, targets: bases.map((periods) => [null, ...periods.slice(0, -1)]) };
      default:
        return { bases, targets };
    }
  });

  constructor(
    private readonly model: BoardModel,
    slice: Slice,
    node: number,
  ) {
    // Every node has every period, since one selected period serves them all.
    this.breakdown = slice.breakDown(node, [
      { field: model.periods, allMembers: true },
      { field: model.members, allMembers: false },
    ]);
    this.periodLabels = labelColumn(model.periods, this.breakdown.members[0]);
    this.memberLabels = labelColumn(model.members, this.breakdown.members[1]);
  }

  /** An indicator over all periods, for the selected member. */
  indicatorSheet(indicator: DataObject, view: BoardView): Sheet {
    const order = this.memberOrder(view);
    const member = order[Math.min(view.row, order.length - 1)];
    const { bases, targets } = this.figuresOf(indicator);
    const blank = this.periodLabels.values.map(() => null);
    const columns = this.valueColumns(indicator, bases[member] ?? blank, targets[member] ?? blank);
    return { title: indicator.title, columns: [this.periodLabels, ...columns] };
  }

  /** The selected indicator in the selected period, for all members. */
  tableSheet(view: BoardView): Sheet {
    const columns = pickRows(this.tableColumns(view.indicator, view.period), this.memberOrder(view));
    return { title: view.indicator.title, columns };
  }

  private memberOrder({ sort }: BoardView): number[] {
    if (!sort) return [...this.memberLabels.values.keys()];
    return rowOrder(this.tableColumns(sort.indicator, sort.period)[sort.column], sort.order);
  }

  private tableColumns(indicator: DataObject, period: number): SheetColumn[] {
    const { bases, targets } = this.figuresOf(indicator);
    const inPeriod = (periods: FieldValue[]) => periods[Math.min(period, periods.length - 1)] ?? null;
    return [this.memberLabels, ...this.valueColumns(indicator, bases.map(inPeriod), targets.map(inPeriod))];
  }

  private valueColumns(indicator: DataObject, bases: FieldValue[], targets: FieldValue[]): SheetColumn[] {
    const variations = bases.map((base, row) => {
      const target = targets[row];
      return typeof base === 'number' && typeof target === 'number' ? base - target : null;
    });
    const percentVariations = variations.map((variation, row) => divide(variation, Math.abs(Number(targets[row]))));
    const percents = bases.map((base, row) => divide(base, targets[row]));
    const lists = [bases, targets, variations, percentVariations, percents];
    return indicatorDefinitions(indicator, this.model.indicators.indexOf(indicator)).map((definition, index) => ({
      definition,
      values: lists[index],
    }));
  }
}
