import { register } from 'qv/utils/register';

/** What editing may do to a row. Only DELETE shows controls. */
export const CellEditingStyle = {
  NONE: 'none',
  INSERT: 'insert',
  DELETE: 'delete',
} as const;

export type CellEditingStyle = (typeof CellEditingStyle)[keyof typeof CellEditingStyle];

register('qv.ui.tableViewClasses.CellEditingStyle', CellEditingStyle);
