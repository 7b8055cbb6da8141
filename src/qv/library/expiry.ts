import { ExpirationUnit } from 'qv/veveravod/publisher/publish/expiration-unit';

const SECOND_MS = 1000;
const SECONDS_PER_UNIT = new Map<string, number>([
  [ExpirationUnit.OFF, 0],
  [ExpirationUnit.SECONDS, 1],
  [ExpirationUnit.MINUTES, 60],
  [ExpirationUnit.HOURS, 3600],
  [ExpirationUnit.DAYS, 86_400],
  [ExpirationUnit.WEEKS, 604_800],
]);

/** For how many milliseconds a download may be opened; 0 for ever. Throws for a unit that it doesn't know. */
export function lifetime(time: number | null | undefined, unit: string | null | undefined): number {
  if (!time || !unit) return 0;
  const seconds = SECONDS_PER_UNIT.get(unit);
  if (seconds === undefined) throw new Error(`Expiration unit: ${unit} not supported.`);
  return time * seconds * SECOND_MS;
}
