/** A wedge of a pie. Angles are radians from the start of the first wedge, clockwise on the screen. */
export class TQPieWedgeData {
  index = 0;
  value = NaN;
  /** What sizes the wedge. */
  absValue = NaN;
  /** The share of the series' absolute sum, from 0 to 1. */
  percent = NaN;
  startAngle = 0;
  midAngle = 0;
  endAngle = 0;
  isOther = false;
  /** False for a wedge whose value is missing or zero. */
  isRenderable = false;

  constructor(init?: Partial<TQPieWedgeData>) {
    Object.assign(this, init);
  }

  static make(
    index: number,
    value: number,
    absValue: number,
    percent: number,
    startAngle: number,
    midAngle: number,
    endAngle: number,
    isOther: boolean,
    isRenderable: boolean,
  ): TQPieWedgeData {
    return new TQPieWedgeData({
      index,
      value,
      absValue,
      percent,
      startAngle,
      midAngle,
      endAngle,
      isOther,
      isRenderable,
    });
  }
}
