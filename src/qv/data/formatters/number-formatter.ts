import { once } from 'es-toolkit';
import { readableText } from 'platform/labelled-link';
import { browserLocale } from 'platform/languages';
import {
  DEFAULT_NUMBER_FORMAT,
  type Digits,
  formatNumber,
  type NumberSymbols,
  roundToDigits,
} from 'platform/number-format';
import { formatDate } from 'qv/data/formatters/date-pattern';
import { FieldFormat } from 'qv/data/formatters/field-format';
import { FormatUtil } from 'qv/data/formatters/format-util';
import { PkFieldType } from 'qv/pelisk/pk-field-type';

/** A `FieldFormat`, a field's definition, or any record with some of their members. */
export interface FormatProps extends NumberSymbols {
  formatString?: string;
  /** Read when `formatString` is absent. */
  format?: string;
  dataType?: string | null;
  /** Read when `dataType` is absent. */
  type?: string;
  /** An offset east of UTC, such as "+0100". */
  timeZone?: string;
  percentSymbol?: string;
}

type Value = number | string | null | undefined;

/** Stands where there is no value. */
export const NO_VALUE = '-';
const UTC = '+0000';
const DEFAULT_DATE_PATTERN = 'll';

const deviceSeparators = once((): NumberSymbols => {
  const parts = new Intl.NumberFormat(browserLocale()).formatToParts(1234567.5);
  const symbol = (type: string) => parts.find((part) => part.type === type)?.value;
  return { thousandSeparator: symbol('group'), decimalSeparator: symbol('decimal') };
});

/** How many optional decimals an abbreviated value gets when no format says. */
function abbreviatedDecimals(value: number, isPercentage: boolean): number {
  const magnitude = Math.abs(value);
  if (!Number.isFinite(magnitude)) return 0;
  if (magnitude >= 1) return 3 - (String(Math.round(magnitude)).length % 3);
  const shown = isPercentage ? magnitude * 100 : magnitude;
  return Number.isInteger(shown) ? 2 : Math.max(1, -Math.floor(Math.log10(shown)));
}

/** Writes a document's values as their fields' formats ask. An instance only remembers a format. */
export class NumberFormatter2 {
  formatString = '';
  thousandSeparator = ',';
  decimalSeparator = '.';
  percentSymbol = '%';
  dataType = '';
  currencySymbol = '$';
  private appliedProps?: FormatProps;

  /**
   * Texts pass through, but for the addresses behind the labels of links. Dates are unix seconds, and a missing or
   * unreadable number shows as "-".
   */
  static format(value: Value, props?: FormatProps | null, digits?: Digits): string {
    const dataType = props?.dataType ?? props?.type;
    if (PkFieldType.isString(dataType)) return readableText(String(value ?? ''));
    const number = Number(value ?? Number.NaN);
    if (Number.isNaN(number)) return NO_VALUE;

    const formatString = props?.formatString ?? props?.format;
    if (dataType !== PkFieldType.DATE) {
      return formatNumber(number, formatString || DEFAULT_NUMBER_FORMAT, props ?? {}, digits);
    }
    const pattern = FormatUtil.mapLDMLToDatePattern(formatString) || DEFAULT_DATE_PATTERN;
    return formatDate(number * 1000, pattern, props?.timeZone || UTC);
  }

  /** With the suffixes K, M, B and T. Without `props`, the decimals follow from the value's size. */
  static formatAbbreviated(value: Value, props?: FormatProps | null, fieldFormat?: FormatProps | null): string {
    const given: FormatProps = props ?? fieldFormat ?? deviceSeparators();
    const dataType = given.dataType ?? given.type;
    if (dataType === PkFieldType.DATE || PkFieldType.isString(dataType)) {
      return NumberFormatter2.format(value, given).toUpperCase();
    }
    // An amount without a format has its symbol in front.
    const formatString = given.formatString || (!props && dataType === PkFieldType.CURRENCY ? '¤0' : '0');
    const digits = props
      ? undefined
      : {
          isGrouped: true,
          minDecimals: 0,
          maxDecimals: abbreviatedDecimals(Number(value), FieldFormat.isPercentage(fieldFormat)),
        };
    return NumberFormatter2.format(value, { ...given, formatString }, { ...digits, isAbbreviated: true });
  }

  get formatProps(): FormatProps {
    const { formatString, thousandSeparator, decimalSeparator, percentSymbol, dataType, currencySymbol } = this;
    return (
      this.appliedProps ?? {
        formatString,
        thousandSeparator,
        decimalSeparator,
        percentSymbol,
        dataType,
        currencySymbol,
      }
    );
  }

  applyFormat(props: FormatProps | null | undefined): void {
    if (props) this.appliedProps = props;
  }

  format(value: Value): string {
    return NumberFormatter2.format(value, this.formatProps);
  }

  formatAbbreviated(value: Value, significantDigits?: number): string {
    const rounded = typeof value === 'number' && significantDigits ? this._sigFigs(value, significantDigits) : value;
    return NumberFormatter2.formatAbbreviated(rounded, this.formatProps);
  }

  /** Percentages closer to 0 than 1% get one digit fewer. */
  private _sigFigs(value: number, digits: number): number {
    const isSmallPercentage = Math.abs(value) < 0.01 && this.formatProps.formatString?.endsWith('%');
    return roundToDigits(value, Math.max(1, isSmallPercentage ? digits - 1 : digits));
  }
}
