import { register } from 'qv/utils/register';

/** Whether a table's sections run edge to edge or stand apart. */
export const TableViewStyle = {
  GROUPED: 'grouped',
  PLAIN: 'plain',
} as const;

export type TableViewStyle = (typeof TableViewStyle)[keyof typeof TableViewStyle];

register('qv.ui.tableViewClasses.TableViewStyle', TableViewStyle);
