// The app formats values itself, but chart categories, wedge titles and search paths reach it as finished texts.

import { zoneSeconds } from 'engine/format/dates';
import { memoize } from 'es-toolkit';
import type { FieldDefinition, FieldValue } from 'platform/engine-protocol/data';
import { readableText } from 'platform/labelled-link';
import type { Language } from 'platform/languages';
import { DEFAULT_NUMBER_FORMAT, formatNumber } from 'platform/number-format';

const TARGET: Record<Language, string> = {
  en: 'Target',
  es: 'Objetivo',
  de: 'Ziel',
  fr: 'Objectif',
  it: 'Obiettivo',
  ja: '目標',
  ko: '목표',
  pt: 'Meta',
  ru: 'Цель',
  tr: 'Hedef',
  zh: '目标',
  'zh-tw': '目標',
};

/** The names that a document doesn't give. For dates, a run of more than three letters asks for the full name. */
function namesIn(language: Language) {
  const named = (part: 'month' | 'weekday') => {
    const format = memoize(
      (style: 'short' | 'long') => new Intl.DateTimeFormat(language, { [part]: style, timeZone: 'UTC' }),
    );
    return (date: Date, width: number) => format(width > 3 ? 'long' : 'short').format(date);
  };
  return { month: named('month'), weekday: named('weekday'), target: TARGET[language] };
}

let names = namesIn('en');

/** Chooses the language of months, weekdays and targets, which is English until then. */
export function setLabelLanguage(language: Language): void {
  names = namesIn(language);
}

/** What a fixed target is called, since it has no field to name it. */
export const targetLabel = () => names.target;

const pad = (value: number, width: number) => String(value).padStart(width, '0');
const month = (date: Date, width: number) =>
  width > 2 ? names.month(date, width) : pad(date.getUTCMonth() + 1, width);

/** What a run of an LDML pattern letter shows. */
const DATE_PARTS: Record<string, (date: Date, width: number) => string> = {
  y: (date, width) => (width > 2 ? pad(date.getUTCFullYear(), 4) : pad(date.getUTCFullYear() % 100, 2)),
  Q: (date, width) => `${width > 2 ? 'Q' : ''}${Math.floor(date.getUTCMonth() / 3) + 1}`,
  M: month,
  L: month,
  d: (date, width) => pad(date.getUTCDate(), width),
  E: (date, width) => names.weekday(date, width),
  H: (date, width) => pad(date.getUTCHours(), width),
  h: (date, width) => pad(date.getUTCHours() % 12 || 12, width),
  m: (date, width) => pad(date.getUTCMinutes(), width),
  s: (date, width) => pad(date.getUTCSeconds(), width),
  a: (date) => (date.getUTCHours() < 12 ? 'am' : 'pm'),
};

/** A value as one line of text, in its field's format. A missing value is the empty text. */
export function labelOf(value: FieldValue, definition: FieldDefinition): string {
  if (typeof value === 'string') return onOneLine(readableText(value));
  if (value === null) return '';
  return definition.dataType === 'DATE'
    ? dateLabel(value, definition)
    : formatNumber(value, definition.format || DEFAULT_NUMBER_FORMAT, { currencySymbol: '$', ...definition });
}

function onOneLine(text: string): string {
  // Faster than a pattern. A pie has a label for each wedge, at each node.
  if (!text.includes('\n') && !text.includes('\r')) return text;
  const lines = text.split(/[\r\n]+/);
  return lines.map((line) => line.trim()).join(' ');
}

function dateLabel(seconds: number, { format = '', timeZone }: FieldDefinition): string {
  const date = new Date((seconds + zoneSeconds(timeZone)) * 1000);
  if (Number.isNaN(date.getTime())) return String(seconds);
  return format.replace(/'((?:[^']|'')*)'|([A-Za-z])\2*/g, (run, quoted?: string, letter?: string) => {
    if (letter) return DATE_PARTS[letter]?.(date, run.length) ?? run;
    return quoted ? quoted.replaceAll("''", "'") : "'";
  });
}
