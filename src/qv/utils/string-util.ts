import { upperFirst } from 'es-toolkit';
import { LOREM_WORDS } from 'qv/utils/lorem-words';
import { register } from 'qv/utils/register';

const SCRIPT_BLOCK = /<script[^>]*>[\s\S]*?<\/script>/gi;

/** Small text helpers. */
export const StringUtil = {
  trim: (text: string): string => text.trim(),

  titleCase: (text: string): string => upperFirst(text),

  snakeCaseToPretty: (text: string): string => text.split('_').map(upperFirst).join(' '),

  /** Fills "{0}", "{1}", ... with the values. Placeholders without a value stay. */
  substitute(text: string | null | undefined, ...values: unknown[]): string {
    return (text ?? '').replace(/\{(\d+)\}/g, (placeholder, index) =>
      index in values ? String(values[index]) : placeholder,
    );
  },

  /** Two-letter initials: "ST" for "Sales Team", "Ma" for "Marketing". */
  initialize(text: string): string {
    const [first, second] = text.split(/\s?[^\p{L}\p{M}\p{N}_]\s?/u);
    const [initial = '', next = ''] = first;
    if (second === undefined) return initial.toUpperCase() + next.toLowerCase();
    const [secondInitial = ''] = second;
    return (initial + secondInitial).toUpperCase();
  },

  /** Drops script blocks from a text; other values pass. It tidies typed input and is no substitute for escaping. */
  sanitize<T>(value: T): T | string {
    return typeof value === 'string' ? value.replace(SCRIPT_BLOCK, '') : value;
  },

  getLoremWord: (): string => LOREM_WORDS[Math.round(Math.random() * (LOREM_WORDS.length - 1))],

  getLoremSentence: (count = 1): string => `${Array.from({ length: count || 1 }, StringUtil.getLoremWord).join(' ')}.`,
};

register('qv.utils.StringUtil', StringUtil);
