/*
 * Moves stored metadata into the document: old numeric ids are replaced first, in place, then the
 * members are copied over and the first data source is built into a record. Later data sources
 * stay in stored form.
 */
import type { ConfigurationRecord } from 'platform/engine-protocol/configuration';
import { UidUtil } from 'qv/utils/uid-util';
import { SwipeGroupType } from 'qv/veveravod/configuration/swipe-group-type';
import type { Document } from 'qv/veveravod/publisher/document';
import { CubeMetadata } from 'qv/veveravod/publisher/metadata/cube-metadata';
import { read } from 'qv/veveravod/publisher/metadata/cube-parts';
import { type Stored, sameId } from 'qv/veveravod/publisher/metadata/data-source-metadata';
import { FormattedMetadata } from 'qv/veveravod/publisher/metadata/formatted-metadata';

export type StoredMetadata = Stored<{ configuration?: ConfigurationRecord; dataSources?: Stored<{ type?: string }>[] }>;

/**
 * "12" passes, "12a" and "012" do not. "NaN" would pass the comparison, hence the extra test.
 */
const isPlainNumber = (id: string) => String(Number.parseInt(id, 10)) === String(id) && id !== 'NaN';

/** Older documents number their data objects. Each gets a uid, and its layout item and swipe group follow. */
function replaceNumberedIds({ dataObjects, roven, swipeGroups = [] }: ConfigurationRecord): void {
  if (!roven?.items || !dataObjects) return;
  const groups = swipeGroups.filter((group) => group.type === SwipeGroupType.GROUP);
  for (const dataObject of dataObjects.filter(({ id }) => isPlainNumber(id))) {
    const hasOldId = ({ id }: { id: string }) => sameId(id, dataObject.id);
    const uid = UidUtil.generateUID();
    // The array is built, and both searches are done, before an id changes, because `hasOldId`
    // reads the data object's current id.
    for (const holder of [roven.items.findLast(hasOldId), groups.findLast(hasOldId), dataObject]) {
      if (holder) holder.id = uid;
    }
  }
}

function readDataSource({ isTransactional, isCubeSource }: Document, stored: Stored<{ type?: string }>) {
  const source = read(isTransactional ? CubeMetadata : FormattedMetadata, stored);
  // Kept for writing back, since the next line puts the structure in `type`.
  source._originalType = stored.type;
  source.type = source.structureType;
  if (source instanceof CubeMetadata && !isCubeSource) source.sourceType = 'calc';
  return source;
}

/** Fills a document with its stored metadata, reading the active data source into a record. */
export function readMetadata(document: Document, metadata: StoredMetadata): void {
  if (metadata.configuration) replaceNumberedIds(metadata.configuration);
  // Comes before `readDataSource`, which looks at the document's flags, and before the list with
  // the built source replaces the stored one.
  document.assign(metadata);
  const [active, ...others] = metadata.dataSources ?? [];
  if (active) document.dataSources = [readDataSource(document, active), ...others];
}
