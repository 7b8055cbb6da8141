/*
 * Holds the row style and colour coding of a table block, beside the inherited id, type and title.
 */
import { ValueEvaluationMethod } from 'qv/data/value-evaluation-method';
import { DataBarsStyle } from 'qv/veveravod/configuration/data-bars-style';
import { DataObjectConfiguration } from 'qv/veveravod/configuration/data-object-configuration';

/** How a table block shows its rows. */
export class TableConfiguration extends DataObjectConfiguration {
  static readonly STYLE_STANDARD = DataBarsStyle.STANDARD;
  static readonly STYLE_COMPRESSED = DataBarsStyle.COMPRESSED;

  /**
   * Neutral until assigned, whereas `style` is absent until then.
   */
  colorCoding: ValueEvaluationMethod = ValueEvaluationMethod.NEUTRAL;
  declare style?: DataBarsStyle;
}
