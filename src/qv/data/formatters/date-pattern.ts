import dayjs, { type Dayjs } from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import dayOfYear from 'dayjs/plugin/dayOfYear';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import utc from 'dayjs/plugin/utc';
import weekOfYear from 'dayjs/plugin/weekOfYear';

for (const plugin of [utc, weekOfYear, dayOfYear, advancedFormat, localizedFormat]) dayjs.extend(plugin);

const MS_PER_MINUTE = 60_000;

/** The tokens that Day.js would get wrong, or would take from the browser's time zone. */
const OWN_TOKENS: Record<string, (date: Dayjs, zone: string) => string> = {
  DDDD: (date) => String(date.dayOfYear()).padStart(3, '0'),
  DDD: (date) => String(date.dayOfYear()),
  SSS: (date) => date.format('SSS'),
  SS: (date) => date.format('SSS').slice(0, 2),
  S: (date) => date.format('SSS').slice(0, 1),
  zz: (_date, zone) => (zone ? `UTC${zone}` : 'Coordinated Universal Time'),
  z: (_date, zone) => `UTC${zone}`,
  Z: (_date, zone) => zone || '+00:00',
};

const LITERAL_OR_OWN_TOKEN = new RegExp(`\\[[^\\]]*]|${Object.keys(OWN_TOKENS).join('|')}`, 'g');

/** Writes the wall-clock time at an offset east of UTC ("+0530") by a Day.js pattern, whatever the browser's zone. */
export function formatDate(milliseconds: number, pattern: string, offset: string): string {
  const [, sign = '+', hours = '00', minutes = '00'] = /([+-])(\d\d):?(\d\d)?/.exec(offset) ?? [];
  const offsetMinutes = Number(`${sign}1`) * (Number(hours) * 60 + Number(minutes));
  const zone = offsetMinutes === 0 ? '' : `${sign}${hours}:${minutes}`;
  const date = dayjs.utc(milliseconds + offsetMinutes * MS_PER_MINUTE);
  return date.format(
    pattern.replace(LITERAL_OR_OWN_TOKEN, (token) =>
      token.startsWith('[') ? token : `[${OWN_TOKENS[token](date, zone)}]`,
    ),
  );
}
