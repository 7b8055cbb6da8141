import type { FieldValue, NodeReference } from 'platform/engine-protocol/data';

export type SortOrderName = 'ASCENDING' | 'DESCENDING';
export type ConditionType = 'EQUAL_TO' | 'GREATER_THAN' | 'LESS_THAN' | 'BETWEEN';

/** A field as the sort and filter screens name it. Only `id` identifies it. */
export interface FieldName {
  id: string;
  name?: string;
}

/** One condition on one field. Dates are seconds within the wanted day, in the device's time zone. */
export interface ConditionRecord {
  fieldId: string;
  name?: string;
  values: FieldValue[];
  type: ConditionType;
}

export interface FilterLevelRecord {
  enabled: boolean;
  operator: 'AND' | 'OR';
  filters: ConditionRecord[];
}

/** The whole filter set of a document, by level id. */
export interface FiltersRecord {
  /** The master switch. */
  enabled: boolean;
  levels: Record<string, FilterLevelRecord>;
}

export interface SortRecord {
  order: SortOrderName;
  /** Null for the document's natural order. */
  field: FieldName | null;
}

/** The selection and the order of one data object's rows. */
export interface DataObjectState {
  /** A period of an indicator, or a row of the indicator table in its sorted order. Null means the default. */
  selections?: { value?: number | null };
  /** The position of the field to sort by. */
  sortField?: number;
  sortOrder?: SortOrderName;
  /** The indicator and the period that were selected when the rows were sorted. */
  sortedFor?: { indicator: string; period: number };
}

/** A change to the view state, which the engine merges into the state that it has. */
export interface PartialState {
  dataObjects?: Record<string, DataObjectState>;
  selectedNode?: NodeReference | null;
  /** The empty text stands for no selection. */
  roven?: { selectedObject: string | null };
}

/** The whole view state, as plain JSON. Sent back, it replaces the engine's, also on a later opening. */
export interface ViewState extends PartialState {
  levels: Record<string, { filters?: FilterLevelRecord; sort?: SortRecord; hidden?: boolean }>;
  filtersEnabled?: boolean;
  /** The last sort over all levels. */
  sort?: SortRecord;
}
