import { Level } from 'platform/logging';

export type LogLevel = Level['name'];

const NATIVE_LEVELS = new Map<string | undefined, number>(
  Object.entries({ TRACE: 0, DEBUG: 0, INFO: 1, WARN: 2, ERROR: 3, FATAL: 4 }),
);

/** The names of the levels, and their relation to the stored and the native numbers. */
export const LogLevel = {
  TRACE: 'TRACE',
  DEBUG: 'DEBUG',
  INFO: 'INFO',
  WARN: 'WARN',
  ERROR: 'ERROR',
  FATAL: 'FATAL',

  /** The gravest level that a number reaches. */
  fromNumeric(value: number): LogLevel | undefined {
    return Object.values(Level).findLast(({ level }) => value >= level)?.name;
  },

  /** The level's number in the native log. */
  toLoggingLevel(name: string | undefined): number | undefined {
    return NATIVE_LEVELS.get(name);
  },
} as const;
