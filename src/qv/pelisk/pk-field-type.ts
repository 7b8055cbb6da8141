const TEXT_TYPES: readonly unknown[] = ['STRING', 'URL', 'PHONE', 'EMAIL', 'ADDRESS'];

/** The types of the engine's fields. */
export const PkFieldType = {
  DOUBLE: 'DOUBLE',
  STRING: 'STRING',
  NUMBER: 'NUMBER',
  CURRENCY: 'CURRENCY',
  DATE: 'DATE',
  URL: 'URL',
  PHONE: 'PHONE',
  EMAIL: 'EMAIL',
  ADDRESS: 'ADDRESS',

  isString: (type: string | null | undefined): boolean => TEXT_TYPES.includes(type),

  /** Neither a text nor a date; a field without a type counts as a number. */
  isValue: (type: string | null | undefined): boolean => !TEXT_TYPES.includes(type) && type !== 'DATE',

  /**
   * Whether to mark a value as negative where it is written as `text`. One that rounds to nothing isn't, and neither is a
   * date before 1970, which is held as a number below zero.
   */
  isNegative: (value: unknown, type: string | null | undefined, text: string): boolean =>
    PkFieldType.isValue(type) && Number(value) < 0 && /[1-9∞]/.test(text),
} as const;
