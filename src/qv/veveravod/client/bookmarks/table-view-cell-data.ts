/** A row of a table, and the object that it stands for. */
export class TableViewCellData<Data = unknown> {
  declare data: Data;
  declare label?: string;
  declare detailLabel?: string;
}
