import type { FieldDescription } from 'engine/format/description';
import { isQuantity, isText } from 'engine/table/table';
import { within } from 'engine/validate';
import { omitBy } from 'es-toolkit';
import type { FieldDataType, FieldDefinition, FormatRecord } from 'platform/engine-protocol/data';
import { decimalsOf, hasUnit, separatorsOf, shareUnit, unitOf } from 'platform/number-format';

export type Aggregation = NonNullable<FieldDescription['aggregation']>;

/** A column, with the way in which its rows become one value. */
export interface Field {
  id: string;
  definition: FieldDefinition;
  /** How the column's own values are written, from which a count of them differs. */
  memberDefinition: FieldDefinition;
  /** The id of the stored field whose column this one reads. */
  columnId: string;
  aggregation: Aggregation;
  /** The field by which this one is divided. */
  per?: Field;
}

/** A field with a column of its own. Only these can be levels and dimensions. */
export interface StoredField extends Field {
  /** The column's name in the CSV. */
  header: string;
}

/** The digits of a number format, and the texts in it, which may have digits too. */
const DIGITS_OR_TEXT = /"[^"]*"|[#0][#0,]*/g;

const PLAIN_NUMBER: FormatRecord = { format: '#,##0.##', currencySymbol: '$' };
const DEFAULT_FORMATS: Partial<Record<FieldDataType, FormatRecord>> = {
  NUMBER: PLAIN_NUMBER,
  DOUBLE: PLAIN_NUMBER,
  CURRENCY: { format: '¤#,##0', currencySymbol: '$' },
  DATE: { format: 'MMM d, yyyy', timeZone: '+0000' },
};

/** The fields of a document, by id. */
export class Fields {
  readonly stored: readonly StoredField[];
  /** In the author's order. */
  readonly all: readonly Field[];
  private readonly byId = new Map<string, Field>();

  constructor(descriptions: readonly FieldDescription[]) {
    const add = <F extends Field>(description: FieldDescription, make: (description: FieldDescription) => F) =>
      within(`field "${description.id}"`, () => {
        if (this.byId.has(description.id)) throw new Error('the id is used twice');
        const field = make(description);
        this.byId.set(field.id, field);
        return field;
      });
    this.stored = descriptions.filter(({ of }) => !of).map((description) => add(description, storedField));
    // Ratios come last, so that they can divide by any other field.
    const derived = descriptions.filter(({ of }) => of).sort((a, b) => Number(!!a.per) - Number(!!b.per));
    for (const description of derived) add(description, () => this.derive(description));
    this.all = descriptions.map(({ id }) => this.get(id));
  }

  find(id: string): Field | undefined {
    return this.byId.get(id);
  }

  get(id: string): Field {
    const field = this.byId.get(id);
    if (!field) throw new Error(`there is no field "${id}"${this.hintFor(id)}`);
    return field;
  }

  /** What to write in place of an id that no field has, if that is a field's name or an id in other letters. */
  hintFor(id: string): string {
    const isMeant = (text: string) => text.toLowerCase() === id.toLowerCase();
    const meant = [...this.byId.values()].find((field) => isMeant(field.id) || isMeant(field.definition.name));
    return meant ? `; write the field's id, "${meant.id}"` : '';
  }

  /** A field by which rows can be grouped. */
  dimension(id: string): Field {
    const field = this.get(id);
    if (field.columnId !== id) throw new Error(`"${id}" is computed from another field, so it has no column`);
    return field;
  }

  private derive(description: FieldDescription): Field {
    if (description.column) throw new Error('it takes either "column" or "of"');
    const source = this.dimension(description.of ?? '');
    const aggregation = description.aggregation ?? source.aggregation;
    const sourceType = source.definition.dataType;
    if (aggregation !== 'count') checkAggregation(aggregation, sourceType);

    const per = description.per === undefined ? undefined : this.get(description.per);
    const isNumeric = aggregation === 'count' || isQuantity(sourceType);
    if (per) checkRatio(isNumeric ? per : source, per);
    const ofValues = source.memberDefinition;
    const counted: FormatRecord = aggregation === 'count' ? separatorsOf(ofValues) : ofValues;
    const inherited = per ? ratioFormat(counted, per.definition) : counted;
    const definition = define(description, description.dataType ?? inherited.dataType ?? 'NUMBER', inherited);
    if (isNumeric ? !isQuantity(definition.dataType) : isText(definition.dataType) !== isText(sourceType)) {
      throw new Error(`the ${aggregation} of "${source.id}" cannot be ${definition.dataType}`);
    }
    return {
      id: description.id,
      definition: aggregation === 'count' && !per ? withoutUnit(definition) : definition,
      memberDefinition: definition,
      columnId: source.id,
      aggregation,
      per,
    };
  }
}

function storedField(description: FieldDescription): StoredField {
  const { id, dataType = 'STRING' } = description;
  if (description.per) throw new Error('"per" needs "of"');
  const aggregation = description.aggregation ?? (isText(dataType) ? 'first' : dataType === 'DATE' ? 'maximum' : 'sum');
  checkAggregation(aggregation, dataType);
  const memberDefinition = define(description, dataType);
  const definition = aggregation === 'count' ? withoutUnit(memberDefinition) : memberDefinition;
  return { id, definition, memberDefinition, columnId: id, aggregation, header: description.column ?? id };
}

function checkAggregation(aggregation: Aggregation, dataType: FieldDataType): void {
  if (aggregation === 'first' || isQuantity(dataType)) return;
  if (aggregation === 'count') throw new Error(`to count a ${dataType} field, add a field that names it in "of"`);
  if (isText(dataType) || aggregation === 'sum') throw new Error(`a ${dataType} field has no ${aggregation}`);
}

/** `suspect` is the field that may not be a number. */
function checkRatio(suspect: Field, per: Field): void {
  if (per.per) throw new Error(`"per" cannot name "${per.id}", which is a ratio itself`);
  if (isQuantity(suspect.definition.dataType)) return;
  throw new Error(
    `"${suspect.id}" is not a number by its "dataType", so it has no ratio; write "NUMBER" or "CURRENCY" there`,
  );
}

/** An amount per piece keeps the amount's unit, and has decimals. Where the units cancel out, a plain number is left. */
function ratioFormat(amount: FormatRecord, per: FormatRecord): FormatRecord {
  const { format } = amount;
  const unit = unitOf(amount);
  if (!format || (unit && unit === unitOf(per))) return separatorsOf(amount);
  if (decimalsOf(format) > 0) return amount;
  const precise = format.replace(DIGITS_OR_TEXT, (part) => (part.startsWith('"') ? part : '#,##0.00'));
  return { ...amount, format: precise };
}

/** Of a source of another type, only the separators hold. */
function define(description: FieldDescription, dataType: FieldDataType, source: FormatRecord = {}): FieldDefinition {
  const { id, name, format, currencySymbol, decimalSeparator, thousandSeparator, timeZone } = description;
  const own = omitBy({ format, currencySymbol, decimalSeparator, thousandSeparator, timeZone }, (value) => !value);
  const inherited = source.dataType === dataType ? source : { ...DEFAULT_FORMATS[dataType], ...separatorsOf(source) };
  return { ...inherited, ...own, id, name, dataType };
}

/** For a count, which is neither an amount of money nor a percentage, whatever it counts. */
function withoutUnit(definition: FieldDefinition): FieldDefinition {
  return hasUnit(definition.format) ? { ...definition, ...PLAIN_NUMBER } : definition;
}

/** Whether the sum of its values means anything, unlike that of ratios, averages and extremes. */
export function addsUp({ aggregation, per }: Field): boolean {
  return !per && (aggregation === 'sum' || aggregation === 'count');
}

/** The field that holds the names of the measures, where these are the rows of a record. */
export const MEASURE_NAMES: FieldDefinition = { id: 'measure.name', name: '', dataType: 'STRING' };

/**
 * The field that holds their values, if these have no unit in common. Axes and totals are written in its format, with
 * the separators of the given one.
 */
export function measureValues(measure?: Field): FieldDefinition {
  return { id: 'measure.value', name: '', dataType: 'NUMBER', ...PLAIN_NUMBER, ...separatorsOf(measure?.definition) };
}

/** The definition for a column with one value of each measure. */
export function commonDefinition(measures: readonly Field[]): FieldDefinition {
  const definitions = measures.map(({ definition }) => definition);
  return shareUnit(definitions) ? definitions[0] : measureValues(measures[0]);
}

/** The field under which a dimension's finished labels travel. Views would format a date's label as a date again. */
export function labelDefinition({ definition }: Field): FieldDefinition {
  if (definition.dataType === 'STRING') return definition;
  return { id: `${definition.id}.label`, name: definition.name, dataType: 'STRING' };
}
