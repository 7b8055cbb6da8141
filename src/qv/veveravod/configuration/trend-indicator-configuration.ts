import type { ComparisonMethod } from 'qv/data/comparison-method';
import type { ValueEvaluationMethod } from 'qv/data/value-evaluation-method';
import { IndicatorConfiguration } from 'qv/veveravod/configuration/indicator-configuration';
import { IndicatorType } from 'qv/veveravod/configuration/indicator-type';
import type { TrendIconStyle } from 'qv/veveravod/configuration/trend-icon-style';

/** The mark that shows how a series moved. */
export class TrendIndicatorConfiguration extends IndicatorConfiguration {
  override type = IndicatorType.TREND_ICON;
  declare comparisonMethod?: ComparisonMethod;
  declare iconStyle?: TrendIconStyle;
  /** The index of the value from which the trend is measured. */
  declare calculationOriginIndex?: number;
  declare valueEvaluationMethod?: ValueEvaluationMethod;
}
