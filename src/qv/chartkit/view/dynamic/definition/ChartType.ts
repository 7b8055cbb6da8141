/** The kinds of dynamic charts. */
export enum ChartType {
  Line,
  Area,
  Column,
  StackedColumn,
  Combo,
  Waterfall,
  DataBar,
  Scatter,
  Bubble,
  Pie,
  Custom,
}
