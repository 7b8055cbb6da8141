import type { IndicatorType } from 'qv/veveravod/configuration/indicator-type';

/** Base of the marks that a micro chart can end in. */
export class IndicatorConfiguration {
  declare type?: IndicatorType;
}
