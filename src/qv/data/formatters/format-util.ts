import { writeLdmlField } from 'qv/data/formatters/ldml-fields';
import { RUN, tokenizeLdml } from 'qv/data/formatters/ldml-tokens';

/** For each LDML letter, the Day.js tokens of a run of one, two, ... of it. Longer runs take the last. */
const DATE_TOKENS: Partial<Record<string, string[]>> = Object.fromEntries(
  Object.entries({
    yY: ['YY', 'YY', 'YYYY'],
    wW: ['w', 'ww', 'www', 'wwww'],
    ML: ['M', 'MM', 'MMM', 'MMMM'],
    D: ['DDD', 'DDD', 'DDDD'],
    d: ['D', 'DD'],
    E: ['ddd', 'ddd', 'ddd', 'dddd'],
    e: ['d', 'd', 'ddd', 'dddd'],
    G: [''],
    l: ['L', 'LL', 'LLL', 'LLLL'],
    Hk: ['H', 'HH'],
    hK: ['h', 'hh'],
    m: ['m', 'mm'],
    S: ['S', 'SS', 'SSS'],
    s: ['s', 'ss', 'sss'],
    z: ['z', 'zz'],
    aA: ['a'],
  }).flatMap(([letters, tokens]) => [...letters].map((letter) => [letter, tokens])),
);

/** Two quotes, or a quoted section, which may run to the end of the pattern. */
const QUOTED = /(''|'(?:''|[^'])*'?)/;

function mapRun(run: string): string {
  if (run[0] === 'W') console.warn('The week of the month is not supported; the week of the year is shown.');
  const tokens = DATE_TOKENS[run[0]];
  return tokens ? tokens[Math.min(run.length, tokens.length) - 1] : run[0];
}

function mapQuoted(quoted: string): string {
  if (quoted === "''") return "'";
  const text = quoted.slice(1).replace(/''|'/g, (quotes) => quotes.slice(1));
  // Day.js ends a literal at the first "]", and copies one that stands alone.
  return text.replace(/[^\]]+/g, '[$&]');
}

/** Operations on LDML date patterns, in which documents give their date formats. */
export const FormatUtil = {
  /** The same pattern in the language of Day.js: "MM/dd/yyyy" gives "MM/DD/YYYY". */
  mapLDMLToDatePattern(pattern?: string | null): string {
    const pieces = (pattern ?? '').split(QUOTED);
    return pieces.map((piece) => (piece.startsWith("'") ? mapQuoted(piece) : piece.replace(RUN, mapRun))).join('');
  },

  parseUnicodePatterns: (pattern: string): string[] => tokenizeLdml(pattern).map((token) => token.text),

  /** Writes a date field by field, in the browser's locale and time zone. */
  formatDateFromUnicode(date: Date | number | string, pattern: string): string {
    const moment = new Date(date);
    return tokenizeLdml(pattern)
      .map(({ text, isField }) => (isField ? writeLdmlField(moment, text) : text.replace(/^'(?:(.*)')?$/s, '$1')))
      .join('');
  },

  /** A text as a literal inside a regular expression; a blank stands for any white space. */
  regexEscape: (text: string): string => text.replace(/[\\/.()|[\]{}+*?$]/g, '\\$&').replaceAll(' ', '\\s'),
};
