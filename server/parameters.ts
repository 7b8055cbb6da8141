import { splitRows, writeCsv } from 'engine/format/csv';
import { packDocument } from 'engine/format/pack';
import { uniq, zipObject } from 'es-toolkit';
import type { ParameterValueRecord } from 'platform/engine-protocol/document';
import type { DocumentSource } from '../tools/pack/read-source';

/** The chosen values of each parameter, by its id. A parameter without any narrows nothing. */
export type Choices = Map<string, ParameterValueRecord[]>;

type Row = Record<string, string>;
type Parameter = NonNullable<DocumentSource['description']['parameters']>[number];

const DAY_SECONDS = 24 * 60 * 60;
const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

function unescapeMarkup(text: string): string {
  return text.replace(/&(?:#(\d+)|(\w+));/g, (entity, code, name) =>
    code ? String.fromCodePoint(Number(code)) : (ENTITIES[name] ?? entity),
  );
}

/** Reads the value set that a device sends: XML, which all but Windows devices also URI-encode. Throws if malformed. */
export function parseValueSet(text: string): Choices {
  const xml = text.startsWith('<') ? text : decodeURI(text);
  if (!/<parameters\b/.test(xml)) throw new Error('Not a value set');
  const choices: Choices = new Map();
  for (const [element] of xml.matchAll(/<currentValue(?:\s+\w+="[^"]*")*/g)) {
    const attributes = [...element.matchAll(/\s(\w+)="([^"]*)"/g)].map(([, name, raw]) => [name, unescapeMarkup(raw)]);
    const { id, ...value } = Object.fromEntries(attributes);
    const chosen = choices.get(id) ?? [];
    chosen.push(value);
    choices.set(id, chosen);
  }
  return choices;
}

/** The values that a document is published with. */
export function defaultChoices({ description }: DocumentSource): Choices {
  return new Map(description.parameters?.map(({ id, currentValues = [] }) => [id, currentValues]));
}

/** The source's records as its file writes them. A parameter's id is the name of the column that it narrows. */
function rowsOf({ csv = '' }: DocumentSource): Row[] {
  const [names = [], ...records] = [...splitRows(csv)].map(({ cells }) => cells);
  return records.map((cells) => zipObject(names, cells));
}

/** What can be picked for each parameter that is not a range, by its id. */
export function possibleValues(source: DocumentSource): Map<string, string[]> {
  const rows = rowsOf(source);
  const discrete = source.description.parameters?.filter(({ type }) => type !== 'SINGLE_RANGE_VALUE');
  return new Map(discrete?.map(({ id }) => [id, uniq(rows.map((row) => row[id])).sort()]));
}

/** A date stands for its whole day, in the time zone that this server shares with its devices. */
function isInRange(cell: string, isDate: boolean, range: ParameterValueRecord): boolean {
  const start = isDate ? new Date(`${cell}T00:00`).getTime() / 1000 : Number(cell);
  const end = isDate ? start + DAY_SECONDS - 1 : start;
  const lower = Number(range.lowerValue ?? range.value ?? Number.NEGATIVE_INFINITY);
  const upper = Number(range.upperValue ?? range.endValue ?? Number.POSITIVE_INFINITY);
  const isAbove = range.lowerBoundType === 'EXCLUSIVE' ? end > lower : end >= lower;
  return isAbove && (range.upperBoundType === 'EXCLUSIVE' ? start < upper : start <= upper);
}

/** Whether a row's cell in the parameter's column is among what was chosen, as a test that is cheap to repeat. */
function rowTest({ id, type, dataType }: Parameter, chosen: ParameterValueRecord[] = []): (row: Row) => boolean {
  if (type === 'SINGLE_RANGE_VALUE') {
    const [range] = chosen;
    return (row) => !range || isInRange(row[id], dataType === 'DATE', range);
  }
  const values = new Set(chosen.map(({ value }) => String(value)));
  return (row) => values.size === 0 || values.has(row[id]);
}

/** The document made of the records that the choices admit; undefined when there are none. */
export function generate(source: DocumentSource, choices: Choices): Uint8Array<ArrayBuffer> | undefined {
  const { parameters = [] } = source.description;
  const tests = parameters.map((parameter) => rowTest(parameter, choices.get(parameter.id)));
  const rows = rowsOf(source).filter((row) => tests.every((admits) => admits(row)));
  if (rows.length === 0) return undefined;
  const chosen = parameters.map((parameter) => ({
    ...parameter,
    currentValues: choices.get(parameter.id)?.map((value) => ({ ...value })) ?? [],
  }));
  return packDocument({ ...source.description, parameters: chosen }, writeCsv(rows));
}
