import type { SortOrderName } from 'platform/engine-protocol/state';
import type { EventType } from 'qv/events/event-source';
import { SelectionEvent } from 'qv/events/selection-event';
import { View2, type View2Options } from 'qv/ui/view2';

export const CELL_CLASS = 'part-kirvo-list-cell';
/** A cell was tapped to sort by it. */
export const EVENT_SORT: EventType<[order: SortOrderName, index: number]> = SelectionEvent.SELECTION_CHANGE;

/** What an amount of millions with cents needs to be read whole. */
const FIGURE_WIDTH = 76;

/** The bar takes half of a row, or what two figures leave of a narrow one. */
export const barWidthIn = (rowWidth: number) => Math.trunc(Math.min(rowWidth / 2, rowWidth - 2 * FIGURE_WIDTH));

/** The order that a tap on a heading asks for. A heading's view state is its sort state. */
export function nextOrderOf(cell: View2): SortOrderName {
  return cell.state === 'ascending' ? 'DESCENDING' : 'ASCENDING';
}

/** Three cells: for a target, a value and a bar. The first two share what the bar leaves. */
export class KirvoRow extends View2 {
  readonly cells: readonly View2[];

  constructor(options: View2Options = {}, lastCell = new View2({ className: CELL_CLASS })) {
    super({ ...options, className: 'kirvo-row' });
    this.cells = [new View2({ className: CELL_CLASS }), new View2({ className: CELL_CLASS }), lastCell];
    for (const cell of this.cells) this.addChild(cell);
  }

  /** Lets the first so many cells raise `EVENT_SORT`. */
  makeSelectable(count: number): void {
    for (const [index, cell] of this.cells.slice(0, count).entries()) {
      cell.$el.addClass('sortable').on('tap', () => this.trigger(EVENT_SORT, nextOrderOf(cell), index));
    }
  }

  /** The texts of the cells in turn. A cell without one makes way for the others. */
  showTexts(texts: readonly (string | undefined)[]): void {
    for (const [index, text] of texts.entries()) {
      const { el } = this.cells[index];
      el.hidden = text === undefined;
      if (el.textContent === (text ?? '')) continue;
      el.textContent = text ?? '';
      el.style.setProperty('--characters', String(text?.length || 1));
    }
  }

  removeChildState(): void {
    for (const cell of this.cells) cell.state = 'default';
  }

  override destroy(): this {
    for (const cell of this.cells) cell.destroy();
    return super.destroy();
  }
}
