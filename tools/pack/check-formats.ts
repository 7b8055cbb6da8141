import { patternLetters } from 'engine/format/dates';
import type { Model } from 'engine/model/model';
import { isText } from 'engine/table/table';

/** The runs of pattern letters that show the same everywhere in the app. */
export const DATE_FIELDS = 'yyyy yy MMMM MMM MM M dd d EEEE EEE HH H hh h mm m ss s a Q'.split(' ');
const DATE_TOKEN = /'[^']*'|([^'])\1*|'/g;
/** Elsewhere, a repeated character would show once, and square brackets not at all. */
const DATE_PUNCTUATION = /^[^A-Za-z'[\]]$/;

const QUOTED = ' ?"[^"]*" ?';
const NUMBER = `(?:${QUOTED})?(?:¤ ?)?(?:#,##)?[#0](?:\\.(?:0+#*|#+))?(?: ?[%¤])?(?:${QUOTED})?`;
const POSITIVE = `(?:\\+?${NUMBER}|${NUMBER}\\+)`;
const NEGATIVE = `(?:-${NUMBER}|${NUMBER}-|\\(${NUMBER}\\))`;
const NUMBER_FORMAT = new RegExp(`^${POSITIVE}(?:;${NEGATIVE})?$`);

/** Throws at the first format by which the app would write something else than it says. */
export function checkFormats({ fields }: Model): void {
  for (const { id, definition } of fields.all) {
    const { dataType, format } = definition;
    if (!format || isText(dataType)) continue;
    if (dataType === 'DATE') {
      const [months] = monthsAsMinutes(format) ?? [];
      if (months) throw new Error(`field "${id}": ${months} is minutes; write ${months.toUpperCase()} for months`);
      const unknown = format.match(DATE_TOKEN)?.find((token) => !isDateToken(token));
      if (unknown) throw new Error(`field "${id}": its format has "${unknown}"; ${DATE_HINT}`);
    } else if (isForDates(format)) {
      throw new Error(`field "${id}": only a date can be written as "${format}"; ${DATE_TYPE_HINT}`);
    } else if (!NUMBER_FORMAT.test(format)) {
      throw new Error(`field "${id}": the app cannot write a number as "${format}"; ${NUMBER_HINT}`);
    }
  }
}

/** Warns of dates' formats on texts, which are shown as they stand. */
export function idleDateFormats({ fields }: Model): string[] {
  return fields.stored.flatMap(({ id, definition: { dataType, format } }) =>
    format && isText(dataType) && isForDates(format)
      ? `"${id}" is a text, so its format "${format}" changes nothing; leave it out, or write "dataType": "DATE" if there are dates such as 2025-03-01`
      : [],
  );
}

const DATE_TYPE_HINT = 'write "dataType": "DATE", or leave the format out';
const DATE_HINT = `write it with ${DATE_FIELDS.join(' ')}, and texts in single quotes, such as "dd/MM/yyyy HH:mm" or "'Q'Q yyyy"`;
const NUMBER_HINT =
  'write it like #,##0.00, 0.0% or ¤#,##0, with the symbol for ¤ as "currencySymbol" and texts in double quotes, ' +
  'such as 0 "days". A code with leading zeros is a STRING';

/** Whether a format has letters as those of dates, and no digits. Some authors take other cases than the app. */
function isForDates(format: string): boolean {
  return /^[yQMdEHhmsaDY]+$/.test(patternLetters(format)) && !/[#0]/.test(format);
}

/** Finds the months as spreadsheets write them: beside a date, minutes follow an hour. */
function monthsAsMinutes(format: string): RegExpMatchArray | null {
  const letters = patternLetters(format);
  return /[yQMdE]/.test(letters) ? letters.match(/(?<![Hhm])m+/) : null;
}

function isDateToken(token: string): boolean {
  return DATE_FIELDS.includes(token) || DATE_PUNCTUATION.test(token) || /^'[^']*'$/.test(token);
}
