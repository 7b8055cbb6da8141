import { FormFactor, type FormFactorName } from 'qv/data/device/form-factor';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';

/** A row's value stands beside its title, or below it. */
export type CellStyle = 'SPLIT' | 'STACKED';

export const ALL_HEIGHT = CellHeight.SINGLE;

/** Which of the two rows that may stand above the nodes a list has. */
export interface HeaderRows {
  hasAll: boolean;
  hasSummary: boolean;
}

/** The vertical measures of a list, which all its columns share. */
export interface RowMetrics extends HeaderRows {
  style: CellStyle;
  rowHeight: number;
  summaryTop: number;
  headerHeight: number;
}

/** The measures of a list on a device of this kind. */
export function rowMetrics(formFactor: FormFactorName, { hasAll, hasSummary }: HeaderRows): RowMetrics {
  const isPhone = formFactor === FormFactor.PHONE;
  const rowHeight = isPhone ? CellHeight.TRIPLE : CellHeight.DOUBLE;
  const summaryTop = hasAll ? ALL_HEIGHT : 0;
  const headerHeight = summaryTop + (hasSummary ? rowHeight : 0);
  return { hasAll, hasSummary, style: isPhone ? 'STACKED' : 'SPLIT', rowHeight, summaryTop, headerHeight };
}

/** What lies `y` pixels below the top of the content: a header row, or the index of a node, which need not exist. */
export function rowAt(y: number, metrics: RowMetrics): 'all' | 'summary' | number {
  if (y >= 0 && y < metrics.headerHeight) return y < metrics.summaryTop ? 'all' : 'summary';
  return Math.floor((y - metrics.headerHeight) / metrics.rowHeight);
}
