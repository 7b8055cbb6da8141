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

  /** Whether to mark a value as negative. A date before 1970 is held as a number below zero, and is none. */
  isNegative: (value: unknown, type: string | null | undefined): boolean =>
    PkFieldType.isValue(type) && Number(value) < 0,
} as const;
