// The schema of document.json. docs/document-format.md explains the keys that authors need.
import { validate } from 'engine/validate';
import * as v from 'valibot';

export const FORMAT_VERSION = 1;
export const DESCRIPTION_FILE = 'document.json';
const MAX_LEVELS = 16;
const MAX_ENTRIES = 1000;
const MAX_FORMAT_LENGTH = 200;

const text = v.optional(v.string());
const flag = v.optional(v.boolean());
const number = v.optional(v.number());
const whole = v.pipe(v.number(), v.integer(), v.minValue(0));
const positive = v.pipe(v.number(), v.integer(), v.minValue(1));
const textOrNumber = v.optional(v.union([v.string(), v.number()]));
/** A list that grows with the author's work, not with the data. */
const list = <S extends v.GenericSchema>(entry: S) => v.pipe(v.array(entry), v.maxLength(MAX_ENTRIES));
const ids = v.optional(v.array(v.string()), []);

// Ids with a dot and ids that read as numbers are left to the fields that the engine derives.
const id = v.pipe(
  v.string(),
  v.regex(/^[A-Za-z][\w-]*$/, 'an id is a letter followed by letters, digits, "_" or "-"'),
  // Records travel in plain objects, keyed by id, where such a name would seem to be there already.
  v.check((name) => !(name in Object.prototype), 'this id is reserved; choose another'),
);

/** One of some names. An error offers those that the app can show; `others`, which other tools write, are valid too. */
const choice = <const O extends string, const P extends string>(offered: readonly O[], others: readonly P[]) =>
  v.picklist([...offered, ...others], ({ received }) => `${received} is none of ${offered.join(', ')}`);

/** An object with no other keys than these. An error about another one names the key that was meant. */
const object = <const E extends v.ObjectEntries>(entries: E) =>
  v.strictObject(entries, ({ expected, input, message }) => {
    if (expected !== 'never') return message;
    const keys = Object.keys(entries);
    const meant = keys.find((key) => key.toLowerCase() === String(input).toLowerCase());
    return `there is no such key; write ${meant ? `"${meant}"` : `one of ${keys.join(', ')}`}`;
  });

/** The kinds of documents that the app shows. */
export const SHOWN_VIEW_TYPES = ['ROVEN', 'STRAVEL', 'GRAVO', 'DORVAN', 'KIRVO'] as const;

const comparisonMethod = v.optional(v.picklist(['DIFFERENCE', 'PERCENT_DIFFERENCE', 'PERCENT']));
const evaluation = v.optional(v.picklist(['UP_IS_GOOD', 'MIDDLE_IS_GOOD', 'DOWN_IS_GOOD', 'NEUTRAL']));

const field = object({
  id,
  name: v.string(),
  column: text,
  of: text,
  per: text,
  aggregation: v.optional(v.picklist(['sum', 'average', 'minimum', 'maximum', 'count', 'first'])),
  dataType: v.optional(
    v.picklist(['STRING', 'NUMBER', 'DOUBLE', 'CURRENCY', 'DATE', 'URL', 'PHONE', 'EMAIL', 'ADDRESS']),
  ),
  format: v.optional(v.pipe(v.string(), v.maxLength(MAX_FORMAT_LENGTH))),
  currencySymbol: text,
  decimalSeparator: text,
  thousandSeparator: text,
  timeZone: v.optional(v.pipe(v.string(), v.regex(/^[+-]\d{4}$/, 'a time zone is an offset such as "+0100"'))),
});

const axis = v.optional(
  object({ title: text, displayTitle: flag, displayGridlines: flag, zeroBased: flag, valueAbbreviation: flag }),
);

const series = object({
  title: text,
  paletteColorIndex: v.optional(whole),
  axisAffinity: v.optional(v.picklist([0, 1])),
});

const indicator = object({
  iconStyle: v.picklist(['UP_DOWN', 'DIFFERENCE']),
  calculationOriginIndex: v.optional(whole),
  comparisonMethod,
  valueEvaluationMethod: evaluation,
  displayAsPercentagePoints: flag,
});

const comparison = object({
  comparisonMethod,
  valueEvaluationMethod: evaluation,
  thresholdValues: v.optional(v.array(v.number())),
  thresholdBoundaries: v.optional(v.array(v.string())),
  minThresholdValue: number,
  maxThresholdValue: number,
  targetValue: number,
});

const dataObject = object({
  id,
  type: choice(['SINGLE_VALUE', 'TEXT', 'HAMBURGER', 'COMPARISON', 'COMPARE_CHART', 'DATA_BARS', 'CHART'], ['BAR']),
  title: text,
  dimensions: ids,
  measures: v.optional(v.array(v.string())),
  order: v.optional(v.picklist(['ASCENDING', 'DESCENDING'])),
  link: text,
  comparison: v.optional(comparison),
  indicators: v.optional(v.array(indicator)),
  chartType: v.optional(
    choice(
      [
        'LINE_CHART',
        'AREA_CHART',
        'COLUMN_CHART',
        'STACKED_COLUMN',
        'COMBO_CHART',
        'PIE_CHART',
        'PIE_COMPARE',
        'WATERFALL_CHART',
        'SCATTER_CHART',
        'BUBBLE_CHART',
      ],
      ['STEP_CHART', 'VERTICAL_BAR_CHART', 'VERTICAL_STACKED_BAR_CHART', 'BAR_LINE_CHART'],
    ),
  ),
  series: v.optional(v.array(series)),
  categoryAxis: axis,
  valueAxis: axis,
  secondaryValueAxis: axis,
  bubbles: axis,

  // The rest goes to the views as it stands.
  groupTitle: text,
  paletteId: text,
  defaultLaserPosition: v.optional(v.picklist(['LEFT', 'RIGHT'])),
  labelSeries: v.optional(whole),
  labelType: v.optional(v.picklist(['FULL_VALUE', 'SHORT_VALUE'])),
  periodLength: v.optional(positive),
  periodOffset: v.optional(whole),
  displayStandardDeviation: flag,
  style: v.optional(v.picklist(['STANDARD', 'COMPRESSED'])),
  showNulls: flag,
  valueLabel: text,
  unitsLabel: text,
});

const block = v.union([
  v.string(),
  object({
    id: v.string(),
    rowSpan: v.optional(v.picklist([1, 2])),
    colSpan: v.optional(v.picklist([1, 2, 3])),
  }),
]);

const bound = v.optional(v.picklist(['INCLUSIVE', 'EXCLUSIVE']));

// Parameters are the server's business, so keys that the engine doesn't know pass through.
const parameter = v.looseObject({
  id: v.string(),
  name: v.string(),
  type: v.picklist(['SINGLE_DISCRETE_VALUE', 'SINGLE_RANGE_VALUE', 'MULTIPLE_DISCRETE_VALUE']),
  dataType: v.string(),
  isOptional: flag,
  isConstrained: flag,
  currentValues: v.optional(
    v.array(
      v.looseObject({
        value: textOrNumber,
        lowerValue: textOrNumber,
        upperValue: textOrNumber,
        lowerBoundType: bound,
        upperBoundType: bound,
        description: text,
      }),
    ),
    [],
  ),
});

const request = object({
  url: v.pipe(v.string(), v.regex(/^(https?:\/\/|\/)/, 'an address starts with "https://", "http://" or "/"')),
  headers: v.optional(v.record(v.string(), v.string()), {}),
});

const schema = object({
  formatVersion: v.optional(positive),
  title: v.string(),
  viewType: choice(SHOWN_VIEW_TYPES, ['VESK', 'MARLIX', 'QUENTO', 'ZOLTA', 'TESSIM', 'NOVAR', 'CAROUSEL', 'CONTAINER']),
  summary: text,
  creator: v.optional(
    object({ name: text, title: text, department: text, organization: text, email: text, phoneNumber: text }),
  ),
  dateCreated: textOrNumber,
  dateUpdated: textOrNumber,
  refreshType: v.optional(v.picklist(['AUTO', 'MANUAL', 'NONE']), 'NONE'),
  expirationTime: number,
  expirationUnit: v.optional(v.picklist(['SECONDS', 'MINUTES', 'HOURS', 'DAYS', 'WEEKS', 'OFF'])),
  parameters: v.optional(v.array(parameter), []),

  fields: v.pipe(list(field), v.minLength(1, 'a document needs at least one field')),
  hierarchy: v.optional(v.pipe(v.array(v.string()), v.maxLength(MAX_LEVELS)), []),
  dataObjects: v.optional(list(dataObject), []),
  columns: v.optional(list(v.string())),
  dashboard: v.optional(list(block)),
  summaryDashboards: v.optional(v.pipe(v.array(v.nullable(list(block))), v.maxLength(MAX_LEVELS))),
  showAll: flag,
  headerHeight: v.optional(positive),
  board: v.optional(object({ members: v.string(), periods: v.string() })),
  requests: v.optional(v.pipe(v.array(request), v.minLength(1, 'a template needs at least one request'))),
});

/** document.json as an author writes it. */
export type DescriptionSource = v.InferInput<typeof schema>;
/** document.json, checked and with its defaults filled in. */
export type Description = v.InferOutput<typeof schema>;
export type FieldDescription = v.InferOutput<typeof field>;
export type DataObjectDescription = v.InferOutput<typeof dataObject>;
export type BlockDescription = v.InferOutput<typeof block>;

/** Checks the shape of a parsed document.json. Whether its names fit together is the model's concern. */
export function parseDescription(json: unknown): Description {
  // Looked at first, because a newer format will also have keys that this one refuses.
  const { formatVersion } = validate(v.object({ formatVersion: number }), json, DESCRIPTION_FILE);
  if (formatVersion !== undefined && formatVersion > FORMAT_VERSION) {
    throw new Error(`The document has format version ${formatVersion}; this app reads up to ${FORMAT_VERSION}`);
  }
  return validate(schema, json, DESCRIPTION_FILE);
}
