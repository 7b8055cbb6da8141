/** How one series of a dynamic chart is drawn. */
export enum SeriesType {
  Undefined,
  Line,
  Area,
  Column,
  StackedColumn,
  Waterfall,
  SingleBar,
  SingleBarTarget,
  Ellipse,
  Wedge,
}
