import type { DataObjectRecord, LayoutItem } from 'platform/engine-protocol/configuration';
import type { DataObjectData } from 'qv/veveravod/client/dto/data-object-data';

/** One block of a first-generation dashboard. */
export interface BlockItem<State extends object = Record<string, unknown>> {
  /** The data object's id; set by the view. */
  id?: string;
  rovenItem: LayoutItem;
  config: DataObjectRecord;
  dataProvider: DataObjectData;
  /** What the user chose in the block; bookmarks keep it. */
  stateProperties: State;
}
