import type { DataObject } from 'engine/model/data-objects';
import { BOARD_TABLE_ID, type Model } from 'engine/model/model';
import type { BoardView } from 'engine/records/board';
import type { NodeReference } from 'platform/engine-protocol/data';
import type { DataObjectState, PartialState } from 'platform/engine-protocol/state';

const LAST_PERIOD = Number.MAX_SAFE_INTEGER;

type TableSort = Required<Pick<DataObjectState, 'sortField' | 'sortOrder' | 'sortedFor'>>;

/** What is selected on a dashboard or an indicator board. It arrives in pieces, which are merged here. */
export class BoardSelection {
  private selectedObject = '';
  private selectedNode: NodeReference | null = null;
  /** One for all indicators, although the app only tells the selected one. */
  private period: number | null = null;
  /** Holds for `selectedNode` only. */
  private row: number | null = null;
  private sort?: TableSort;

  constructor(private readonly model: Model) {}

  merge({ roven, selectedNode, dataObjects = {} }: PartialState): void {
    if (roven) this.selectedObject = roven.selectedObject ?? '';
    if (selectedNode !== undefined) {
      if (idOf(selectedNode) !== idOf(this.selectedNode)) this.row = null;
      this.selectedNode = selectedNode;
    }
    for (const { id } of this.indicators) {
      const selections = dataObjects[id]?.selections;
      if (selections) this.period = selections.value ?? null;
    }
    const table = dataObjects[BOARD_TABLE_ID];
    if (table && this.model.board) this.mergeTable(table);
  }

  /** A state that, merged into a fresh selection, gives this one. */
  toState(): PartialState {
    const state: PartialState = { roven: { selectedObject: this.selectedObject }, selectedNode: this.selectedNode };
    if (this.model.board) {
      state.dataObjects = {
        [this.indicatorOr(this.selectedObject).id]: { selections: { value: this.period } },
        [BOARD_TABLE_ID]: { selections: { value: this.row }, ...this.sort },
      };
    }
    return state;
  }

  /** The selection as it applies to one node, with its defaults filled in. */
  viewAt(node: NodeReference): BoardView {
    const { sort } = this;
    return {
      indicator: this.indicatorOr(this.selectedObject),
      period: this.period ?? LAST_PERIOD,
      row: node.id === idOf(this.selectedNode) ? (this.row ?? 0) : 0,
      sort: sort && {
        column: sort.sortField,
        order: sort.sortOrder,
        indicator: this.indicatorOr(sort.sortedFor.indicator),
        period: sort.sortedFor.period,
      },
    };
  }

  private mergeTable({ selections, sortField, sortOrder = 'ASCENDING', sortedFor }: DataObjectState): void {
    if (selections) this.row = selections.value ?? null;
    if (sortField === undefined) return;
    const now = { indicator: this.indicatorOr(this.selectedObject).id, period: this.period ?? LAST_PERIOD };
    this.sort = { sortField, sortOrder, sortedFor: sortedFor ?? now };
  }

  private get indicators(): readonly DataObject[] {
    return this.model.board?.indicators ?? [];
  }

  /** The indicator with the id, or else the first. */
  private indicatorOr(id: string): DataObject {
    return this.indicators.find((indicator) => indicator.id === id) ?? this.indicators[0];
  }
}

function idOf(reference: NodeReference | null): number {
  return reference?.id ?? 0;
}
