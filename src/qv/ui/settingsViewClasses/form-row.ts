import { $ } from 'platform/page';
import { KORM } from 'qv/core/korm';
import { tapOnKey } from 'qv/ui/controlClasses/keys';
import type { Specifier } from 'qv/ui/settingsViewClasses/specifier';
import type { CellRecord } from 'qv/ui/tableViewClasses/table-view-cell';
import type { ViewController } from 'qv/ui/view-controller';
import cellTemplate from 'templates/qv/ui/table-view/cells/table-cell.html';

/** What the row of an item knows, and what it may ask of its screen. */
export interface RowContext {
  specifier: Specifier;
  /** The item's full path in the model. */
  path: string;
  /** The fields that all cell records share. */
  cell: CellRecord;
  /** The item's own value, or that at a path from the model's root. */
  read(path?: string): unknown;
  write(value: unknown): void;
  /** Writes what is being typed, which leaves the field alone. */
  writeTyped(value: unknown): void;
  /** Raises "button" with the item's key. */
  press(): void;
  openChild(): void;
  openChoices(): void;
  open(screen: ViewController): void;
  /** A single choice has been made. */
  chosen(): void;
}

/** The rendered and bound row of an item. */
export interface FormRow {
  $el: JQuery;
  show?(value: unknown): void;
  layout?(): void;
  destroy?(): void;
}

export type RowBuilder = (context: RowContext) => FormRow;

/** Binds a row that leads to another screen. */
export function openOnTap($el: JQuery, open: () => void): JQuery {
  return $el.attr({ role: 'button', tabindex: 0 }).on({ tap: open, keydown: tapOnKey });
}

/** Renders a cell record, with the controls that its markup names. The markup is never compiled again. */
export function renderRow<Named extends object = object>(cell: CellRecord) {
  const built = KORM.instantiate<Named>(cellTemplate(cell).trim());
  return { ...built, $el: $(built.el) };
}
