/** What a field holds. Dates are unix seconds; DOUBLE, NUMBER and CURRENCY are numbers; the rest are texts. */
export type FieldDataType =
  'DOUBLE' | 'STRING' | 'NUMBER' | 'CURRENCY' | 'DATE' | 'URL' | 'PHONE' | 'EMAIL' | 'ADDRESS';

/** One cell. A missing value is null. */
export type FieldValue = number | string | null;

/** The lowest and the highest of some values. */
export interface ValueRange {
  min: number;
  max: number;
}

/** How the values of a field are written out. */
export interface FormatRecord {
  dataType?: FieldDataType;
  /** A number format such as "¤#,##0.00", or an LDML pattern for dates. */
  format?: string;
  /** Read when `format` is absent. */
  formatString?: string;
  currencySymbol?: string;
  decimalSeparator?: string;
  thousandSeparator?: string;
  /** Dates only: the offset east of UTC at which they are shown, such as "+0100". */
  timeZone?: string;
}

/** An entry of the data source's field list; every field id in a reply has one. */
export interface FieldDefinition extends FormatRecord {
  id: string;
  name: string;
  dataType: FieldDataType;
}

/** One column of a data record. */
export interface FieldRecord extends FieldDefinition {
  /** Always equal to `dataType`. */
  type: FieldDataType;
  values: FieldValue[];
  /** In a chart of measures, the field of each value, in whose format it is written. */
  measureIds?: string[];
  /** The places of labels in their natural order, where that is not the order of the texts. */
  ranks?: number[];
  /** The range over all rows, on numeric fields, when the request asked for `extrema`. */
  min?: number;
  max?: number;
  children?: FieldRecord[];
}

/** What one data object shows at one node. */
export interface DataRecord {
  title?: string;
  /** Columns of equal length. Empty when the record has `children`. */
  fields: FieldRecord[];
  /** One record per series; only scatter and bubble charts have them. */
  children?: DataRecord[];
  /** The number of rows before paging, when the request asked for it. */
  maxValuesLength?: number;
}

/** Asks for a page of a data object's rows; a bare id asks for all of them. */
export interface DataObjectRequest {
  id: string;
  offset?: number;
  limit?: number;
  extrema?: boolean;
  maxValuesLength?: boolean;
}

/** The data objects whose records should come with a node. */
export type DataObjectSelection = readonly (string | DataObjectRequest)[];

/** The address of a node. It stays valid through sorting, filtering, hiding levels and reopening; id 0 is the root. */
export interface NodeReference {
  id: number;
}

export type NodeProperty = 'descendantIndex' | 'descendantCount' | 'leafCount' | 'count' | 'index';

/** A member of a hierarchy level, or the root. */
export interface NodeRecord {
  reference: NodeReference;
  /** A number on number and date levels, to be formatted with the level's field format. */
  title: string | number;
  /** Only on a node that shares its title with others in its list: the hidden parents that tell it apart, nearest first. */
  hiddenParents?: string[];
  /** 0 for the root; only visible levels count. */
  depth: number;
  /** The number of children. */
  count: number;
  /** The number of childless nodes below this one. */
  leafCount: number;
  /** The position among the siblings. */
  index?: number;
  /** The position in the root's list of descendants. */
  descendantIndex?: number;
  descendantCount?: number;
  /** Carries its own parent in turn, up to the root, which has none. */
  parent?: NodeRecord | null;
  /** Records by data-object id, when data objects were asked for. */
  data?: Record<string, DataRecord>;
  /** Search results only: the names on the path to the member. */
  tuple?: string[];
}
