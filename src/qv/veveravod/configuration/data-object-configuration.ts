import type { DataObjectRecord } from 'platform/engine-protocol/configuration';

/** Base of the settings that a micro chart or a table block builds from a data object's record. */
export class DataObjectConfiguration {
  declare id?: string;
  declare type?: DataObjectRecord['type'];
  declare title?: string;
}
