import type { ConfigurationRecord } from 'platform/engine-protocol/configuration';
import type { FieldDefinition } from 'platform/engine-protocol/data';

export type ViewTypeName =
  | 'GRAVO'
  | 'STRAVEL'
  | 'ZOLTA'
  | 'MARLIX'
  | 'DORVAN'
  | 'CONTAINER'
  | 'NOVAR'
  | 'QUENTO'
  | 'VESK'
  | 'TESSIM'
  | 'KIRVO'
  | 'CAROUSEL'
  | 'ROVEN';

export type RefreshTypeName = 'AUTO' | 'MANUAL' | 'NONE';
export type ExpirationUnitName = 'SECONDS' | 'MINUTES' | 'HOURS' | 'DAYS' | 'WEEKS' | 'OFF';
export type ParameterTypeName = 'SINGLE_DISCRETE_VALUE' | 'SINGLE_RANGE_VALUE' | 'MULTIPLE_DISCRETE_VALUE';

/** A possible or chosen value of a parameter: `value` for discrete parameters, the bounds for ranges. */
export interface ParameterValueRecord {
  id?: string;
  value?: string | number;
  endValue?: string | number;
  lowerValue?: string | number;
  upperValue?: string | number;
  lowerBoundType?: 'INCLUSIVE' | 'EXCLUSIVE';
  upperBoundType?: 'INCLUSIVE' | 'EXCLUSIVE';
  description?: string;
  /** A value that the user has made up carries its parameter's type and, in the server's spelling, its id. */
  dataType?: string;
  paramterId?: string;
}

/** An input with which the server generates the document's data. */
export interface ParameterRecord {
  id: string;
  name: string;
  type: ParameterTypeName;
  dataType: string;
  isOptional?: boolean;
  /** Unless true, the user may enter values of their own. */
  isConstrained?: boolean;
  currentValues: ParameterValueRecord[];
  /** The possible values, which the app fetches from the server. */
  values?: ParameterValueRecord[];
}

export interface CreatorRecord {
  name?: string;
  title?: string;
  department?: string;
  organization?: string;
  email?: string;
  phoneNumber?: string;
}

export interface MetadataRecord {
  configuration: ConfigurationRecord;
  /** Only the first is read. */
  dataSources: { fields: FieldDefinition[] }[];
}

/** Everything about a document but its data. */
export interface DocumentRecord {
  title: string;
  viewType: ViewTypeName;
  refreshType: RefreshTypeName;
  /** Absent when the document takes none. */
  parameters?: ParameterRecord[];
  expirationTime?: number;
  expirationUnit?: ExpirationUnitName;
  metadata: MetadataRecord;
  /** Unix seconds. */
  dateCreated?: number;
  dateUpdated?: number;
  creator?: CreatorRecord;
  summary?: string;
}

/** Facts about a document's file. Dates are unix seconds. */
export interface ReportInfoRecord {
  creationDate?: number | string;
  lastUpdateDate?: number | string;
  fileSize: number | string;
}
