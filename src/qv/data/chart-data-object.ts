import { DataObject } from 'qv/data/data-object';
import { OrlaniData } from 'qv/data/orlani-data';
import { SelectionEvent } from 'qv/events/selection-event';

type Selections = readonly { valueIndices?: readonly number[] | null }[] | null | undefined;

/** A chart's data object, whose selection the engine keeps in the report's view state. */
export class ChartDataObject extends DataObject {
  private currentSelections: Selections;

  get selections(): Selections {
    return this.currentSelections;
  }

  set selections(selections: Selections) {
    this.setSelections(selections);
  }

  /** The engine learns the last value of the first selection. Raises `SELECTION_CHANGE` once it has. */
  setSelections(selections: Selections): JQuery.Promise<unknown> {
    this.currentSelections = selections;
    const valueIndices = selections?.[0]?.valueIndices;
    return OrlaniData.setState(this.reportID, {
      dataObjects: { [this.dataObjectID]: { selections: { value: valueIndices ? valueIndices.at(-1) : null } } },
      selectedNode: this.node.reference ?? null,
    }).done(() => this.trigger(SelectionEvent.SELECTION_CHANGE));
  }
}
