import type { TemplateSource } from 'qv/core/template';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { register } from 'qv/utils/register';

/** The plain record that the row templates render. Each row type reads fields of its own besides. */
export interface CellRecord {
  [field: string]: unknown;
  type?: string;
  id?: string | number;
  label?: unknown;
  detailLabel?: unknown;
  className?: string;
  selected?: boolean;
  /** "none" locks the row against editing; "delete" gives it a delete icon. */
  editingStyle?: string;
  accessoryType?: CellAccessoryType;
  classes?: string[];
  imageView?: unknown;
  imageViewUrl?: string;
  imageViewClassName?: string;
  symbolClassName?: string;
  /** Renders the whole of a "custom" row. A text is compiled, so it must never hold outside text. */
  tmpl?: TemplateSource;
  /** Renders the inside of the row from `data`. */
  contentTmpl?(data: unknown): string;
}

const ACCESSORY_CLASSES: Partial<Record<CellAccessoryType, string>> = {
  [CellAccessoryType.DISCLOSURE_INDICATOR]: 'disclosure-icon',
  [CellAccessoryType.DETAIL_DISCLOSURE_BUTTON]: 'detail-disclosure-icon',
  [CellAccessoryType.CHECKMARK]: 'checkmark-icon',
  [CellAccessoryType.HELP]: 'help-disclosure-icon',
};

/** One row of a `TableView`, as an item renderer makes it. It may carry any field of a `CellRecord`. */
export class TableViewCell {
  [field: string]: unknown;
  declare accessoryType?: CellAccessoryType;
  declare classes?: string[];
  editing = false;
  reorderEnabled = false;
  selected = false;

  constructor(options: CellRecord = {}) {
    Object.assign(this, options);
  }

  toObj(): CellRecord {
    const record: CellRecord = Object.assign({}, this);
    const className =
      this.editing && this.reorderEnabled ? 'grippy-icon' : this.accessoryType && ACCESSORY_CLASSES[this.accessoryType];
    if (className) Object.assign(record, { accessoryClassName: className, accessory: { className } });
    if (this.classes?.length) record.className = this.classes.join(' ');
    return record;
  }
}

register('qv.ui.tableViewClasses.TableViewCell', TableViewCell);
