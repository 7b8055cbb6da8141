import { register } from 'qv/utils/register';

/** The colours of one chart series, each as "#RRGGBB". */
export class SeriesPalette {
  declare positiveMinValue: string;
  declare positiveMaxValue: string;
  declare negativeMinValue: string;
  declare negativeMaxValue: string;
  declare lineValue: string;
  declare labelValue: string;
}

register('qv.styles.SeriesPalette', SeriesPalette);
