import type { IExtrema } from 'qv/chartkit/view/dynamic/data/i-extrema';

/** The lowest and the highest of some values. */
export class Extrema implements IExtrema {
  constructor(
    public min = 0,
    public max = 0,
  ) {}
}
