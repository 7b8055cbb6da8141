// The app and the engine both write numbers, so they share this.
import { memoize } from 'es-toolkit';

export const DEFAULT_NUMBER_FORMAT = '#,##0.##;-#,##0.##';

/** One section of a format string such as "¤#,##0.00;(¤#,##0.00)", read once. */
interface Section {
  isGrouped: boolean;
  minDecimals: number;
  maxDecimals: number;
  /** The blank, if any, that parts the currency symbol from the number; absent on the side without a symbol. */
  currencyBefore?: string;
  currencyAfter?: string;
  percentSuffix: string;
  isAbbreviated: boolean;
  isOrdinal: boolean;
  hasParentheses: boolean;
  hasPlus: boolean;
  /** The section ends in its sign, which then follows the number. */
  foundSuffix: boolean;
  /** The quoted texts on either side of the number. */
  textBefore: string;
  textAfter: string;
  /** One of them has letters, as "bn" and "days" do and "€" doesn't. */
  hasWords: boolean;
}

/**
 * What a caller wants instead of what the format says, whose words, unit and signs stay. Abbreviated for a caller, a
 * number is in capitals, its currency symbol included.
 */
export type Digits = Partial<Pick<Section, 'isGrouped' | 'minDecimals' | 'maxDecimals' | 'isAbbreviated' | 'hasPlus'>>;

export interface NumberSymbols {
  thousandSeparator?: string;
  decimalSeparator?: string;
  currencySymbol?: string;
}

const ABBREVIATIONS = [
  { size: 1e12, suffix: 't' },
  { size: 1e9, suffix: 'b' },
  { size: 1e6, suffix: 'm' },
  { size: 1e3, suffix: 'k' },
];

/** The first ";" outside quotes that no backslash escapes. */
const SECTIONS = /^((?:\\.|"[^"]*"|[^\\;"])*);(.*)$/s;
/** A text in quotes, with the blanks that part it from the number. */
const QUOTED = /( ?"[^"]*" ?)/;
/** What follows the last digit position. */
const TRAILER = /[^0#.]*$/;
/** `toFixed` takes no more, and a double holds no more. */
export const MOST_DECIMALS = 20;

/** Digits beyond these are taken for binary noise when rounding. */
const SIGNIFICANT_DECIMALS = 8;
const HALF_TOLERANCE = 1e-8;
/** What a double holds of every decimal number. */
const EXACT_DIGITS = 15;
/** From here on `toFixed` writes an exponent. */
const LARGEST_FIXED = 1e21;

/** Rounds to a number of decimals, halves to the even neighbour. */
export function evenRound(value: number, decimals = 0): number {
  const scale = 10 ** decimals;
  // Of a number so large the decimals are noise, and scaling it adds more.
  if (Math.abs(value * scale) > Number.MAX_SAFE_INTEGER) return value;
  const scaled = Number((value * scale).toFixed(SIGNIFICANT_DECIMALS));
  const floor = Math.floor(scaled);
  const isHalf = Math.abs(scaled - floor - 0.5) < HALF_TOLERANCE;
  return (isHalf ? floor + Math.abs(floor % 2) : Math.round(scaled)) / scale;
}

/** Rounds to a number of significant digits, halves away from 0: 14.95 is 15.0, though it is a bit less in binary. */
export function roundToDigits(value: number, digits: number): number {
  const [mantissa, exponent] = value.toExponential(EXACT_DIGITS - 1).split('e');
  const rounded = Math.round(Number(`${mantissa.replace('-', '')}e${digits - 1}`));
  return Number.isFinite(value) ? Math.sign(value) * Number(`${rounded}e${Number(exponent) - digits + 1}`) : value;
}

function parseSection(written: string, sign: '+' | '-'): Section {
  // Quoted texts are the pieces with an odd index.
  const pieces = written.split(QUOTED);
  const source = pieces.filter((_, index) => index % 2 === 0).join('');
  const digitsAt = pieces.findIndex((piece, index) => index % 2 === 0 && /[0#]/.test(piece));
  const textOf = (part: string[]) =>
    part
      .filter((piece) => QUOTED.test(piece))
      .join('')
      .replaceAll('"', '');

  const withoutSign = source.replace(TRAILER, (trailer) => trailer.replace(sign, ''));
  const text = withoutSign.replaceAll('¤', '$');
  const [, required = '', optional = ''] = /\.(0*)([[\]#0]*)/.exec(text) ?? [];
  const currencyAt = text.indexOf('$');
  const currencyLeads = currencyAt === 0 || (currencyAt === 1 && !/[0#]/.test(text[0]));
  const gap = / \$|\$ /.test(text) ? ' ' : '';
  return {
    isGrouped: text.includes(','),
    minDecimals: Math.min(MOST_DECIMALS, required.length),
    maxDecimals: Math.min(MOST_DECIMALS, required.length + optional.replace(/[[\]]/g, '').length),
    currencyBefore: currencyLeads ? gap : undefined,
    currencyAfter: currencyAt >= 0 && !currencyLeads ? gap : undefined,
    percentSuffix: / ?%/.exec(text)?.[0] ?? '',
    isAbbreviated: text.includes('a'),
    isOrdinal: text.includes('o'),
    hasParentheses: text.includes('(') && text.includes(')'),
    hasPlus: text.includes('+'),
    foundSuffix: withoutSign !== source,
    textBefore: textOf(pieces.slice(0, Math.max(0, digitsAt))),
    textAfter: textOf(pieces.slice(Math.max(0, digitsAt))),
    hasWords: /\p{L}/u.test(textOf(pieces)),
  };
}

/** Formats are few and formatted values many, so each format string is read only once. */
export const parseNumberFormat = memoize((formatString: string): { positive: Section; negative?: Section } => {
  const [, positive = formatString, negative] = SECTIONS.exec(formatString) ?? [];
  const [defaultPositive, defaultNegative] = DEFAULT_NUMBER_FORMAT.split(';');
  return {
    positive: parseSection(positive || defaultPositive, '+'),
    negative: negative === undefined ? undefined : parseSection(negative || defaultNegative, '-'),
  };
});

function writeDigits(magnitude: number, section: Section, symbols: NumberSymbols): string {
  const { thousandSeparator = ',', decimalSeparator = '.' } = symbols;
  const written =
    magnitude < LARGEST_FIXED
      ? magnitude.toFixed(section.maxDecimals)
      : magnitude.toLocaleString('en', { useGrouping: false });
  const [whole, decimals = ''] = written.split('.');
  const fraction = decimals.replace(/0+$/, '').padEnd(section.minDecimals, '0');
  const grouped = section.isGrouped ? whole.replace(/\B(?=(\d{3})+$)/g, () => thousandSeparator) : whole;
  return fraction ? grouped + decimalSeparator + fraction : grouped;
}

function withSign(text: string, isNegative: boolean, section: Section): string {
  if (section.foundSuffix) return text + (isNegative ? '-' : '+');
  if (isNegative) return section.hasParentheses ? `(${text})` : `-${text}`;
  return section.hasPlus ? `+${text}` : text;
}

/** Whether a format parts the thousands. */
export const isGrouped = (formatString = DEFAULT_NUMBER_FORMAT) => parseNumberFormat(formatString).positive.isGrouped;

/** Whether a format shows fractions as percentages. */
export const isPercentFormat = (formatString = '') => parseNumberFormat(formatString).positive.percentSuffix !== '';

/** The words that a format writes beside a number: " days" of '0 "days"'. */
export function wordsOf(formatString = ''): string {
  const { hasWords, textBefore, textAfter } = parseNumberFormat(formatString).positive;
  return hasWords ? textBefore + textAfter : '';
}

/** To how many decimals of the value itself a format rounds: "0.0%" shows three of them. */
export function decimalsOf(formatString = ''): number {
  const { maxDecimals, percentSuffix } = parseNumberFormat(formatString || DEFAULT_NUMBER_FORMAT).positive;
  return maxDecimals + (percentSuffix ? 2 : 0);
}

/** The separators alone, for a figure that is derived from values in this format, such as a percentage. */
export function separatorsOf(symbols: NumberSymbols | null | undefined): NumberSymbols {
  return { thousandSeparator: symbols?.thousandSeparator, decimalSeparator: symbols?.decimalSeparator };
}

/** Whether a format writes amounts of money or percentages. */
export function hasUnit(formatString = ''): boolean {
  const { currencyBefore, currencyAfter, percentSuffix } = parseNumberFormat(formatString).positive;
  return currencyBefore !== undefined || currencyAfter !== undefined || percentSuffix !== '';
}

/** Writes a number by a spreadsheet-like format string. Ties round to the even neighbour. */
export function formatNumber(value: number, formatString: string, symbols: NumberSymbols, digits: Digits = {}): string {
  const { positive, negative = positive } = parseNumberFormat(formatString);
  const section = { ...(value < 0 ? negative : positive), ...digits };
  const scaled = Math.abs(value) * (section.percentSuffix ? 100 : 1);
  // "4.36K%" would be a riddle.
  const isAbbreviated = section.isAbbreviated && !section.percentSuffix;
  const abbreviation = isAbbreviated ? ABBREVIATIONS.find(({ size }) => scaled >= size) : undefined;
  const magnitude = evenRound(scaled / (abbreviation?.size ?? 1), section.maxDecimals);
  // A value that rounds to nothing has no sign to show.
  if (value < 0 && magnitude === 0) return formatNumber(0, formatString, symbols, digits);

  let text = Number.isFinite(value) ? writeDigits(magnitude, section, symbols) + (abbreviation?.suffix ?? '') : '∞';
  if (section.isOrdinal) text += magnitude === 1 ? 'er' : 'ème';
  text += section.percentSuffix;
  const { currencySymbol = '¤' } = symbols;
  if (currencySymbol && section.currencyBefore !== undefined) text = currencySymbol + section.currencyBefore + text;
  if (currencySymbol && section.currencyAfter !== undefined) text += section.currencyAfter + currencySymbol;
  if (isAbbreviated && digits.isAbbreviated) text = text.toUpperCase();
  return withSign(section.textBefore + text + section.textAfter, value < 0, section);
}

interface NumberFormat extends NumberSymbols {
  format?: string;
  formatString?: string;
}

/** What a format writes beside the digits, such as "$" or "%". */
export function unitOf(props: NumberFormat | null | undefined): string {
  const formatString = props?.formatString ?? props?.format;
  return formatNumber(0, formatString || DEFAULT_NUMBER_FORMAT, props ?? {}).replace(/[\d.,+]/g, '');
}

/** Whether values in these formats can share an axis or a total that has their unit. */
export function shareUnit([first, ...others]: readonly (NumberFormat | null | undefined)[]): boolean {
  const unit = unitOf(first);
  return others.every((format) => unitOf(format) === unit);
}

/** The format of such an axis or total: that of the first, or a plain one if there are several units. */
export function commonFormat<Format extends NumberFormat>(
  formats: readonly (Format | null | undefined)[],
): Format | NumberFormat | null | undefined {
  return shareUnit(formats) ? formats[0] : { formatString: DEFAULT_NUMBER_FORMAT, ...separatorsOf(formats[0]) };
}
