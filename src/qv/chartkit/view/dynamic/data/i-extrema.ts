/** The two ends of a range of values. */
export interface IExtrema {
  min: number;
  max: number;
}
