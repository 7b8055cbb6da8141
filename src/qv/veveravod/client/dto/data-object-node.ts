/*
 * Builds a data provider for each block of a dashboard and keeps them all on one filter node.
 * setDataFromDataObjects creates the blocks with the filter, summary flag and field maps held at
 * that moment; later filter changes are passed on to the existing providers.
 */
import type { ReportId } from 'platform/engine-protocol/actions';
import type { DataObjectRecord, LayoutItem } from 'platform/engine-protocol/configuration';
import { ArrayList } from 'qv/collections/array-list';
import { DataObjectTypes } from 'qv/data/data-object-types';
import type { BlockItem } from 'qv/veveravod/client/dto/block-item';
import { DataObjectData, type FilterNode } from 'qv/veveravod/client/dto/data-object-data';
import type { FieldFormatsById, FieldsById } from 'qv/veveravod/client/dto/do-data';
import { DtoDataObjectList } from 'qv/veveravod/client/dto/dto-data-object-list';
import { TreeNode } from 'qv/veveravod/client/dto/tree-node';

const FALLBACK_COLOR_INDEX = 1;

/**
 * Changes the configuration record itself, so whoever else holds it sees the filled-in index. An
 * index of 0 is kept, since only undefined counts as missing.
 */
function giveEverySeriesAColor({ chartType, series = [] }: DataObjectRecord): void {
  for (const [index, entry] of series.entries()) {
    if (entry.paletteColorIndex !== undefined) continue;
    console.warn(
      `CONFIG_ERROR: For ${chartType} at index ${index}, changing 'series[].paletteColorIndex' from ${entry.paletteColorIndex} to ${FALLBACK_COLOR_INDEX}`,
    );
    entry.paletteColorIndex = FALLBACK_COLOR_INDEX;
  }
}

/** The blocks of a first-generation dashboard. It hands the selected filter node to all of their providers. */
export class DataObjectNode extends TreeNode<BlockItem> {
  readonly reportID: ReportId;
  isSummary: boolean;
  /** Whether a change of filter loads every block at once, shown or not. */
  prefetchData = false;
  /**
   * Assign both field maps before setDataFromDataObjects, which hands them to the providers; a
   * later assignment does not reach existing blocks.
   */
  fieldsById: FieldsById;
  fieldFormatsById: FieldFormatsById;
  private filterNode: FilterNode;

  constructor(options: { id?: string; reportID?: ReportId; filter?: FilterNode; isSummary?: boolean } = {}) {
    super(options);
    this.reportID = options.reportID ?? 'NOT_AN_ID';
    this.filterNode = options.filter;
    this.isSummary = options.isSummary === true;
  }

  get filter(): FilterNode {
    return this.filterNode;
  }

  set filter(filter: FilterNode) {
    // Compares objects, not ids: another object for the same node still goes to the providers.
    if (filter === this.filterNode) return;
    this.filterNode = filter;
    for (const { dataProvider } of this.data.toArray()) {
      // Set before getData can run. A changed isSummary reaches existing providers only here, with
      // the next change of filter.
      dataProvider.isSummary = this.isSummary;
      dataProvider.filter = filter;
      if (this.prefetchData && !dataProvider.isLoaded) dataProvider.getData();
    }
  }

  /** Replaces the blocks: one for each data object, placed by the layout item at the same position. */
  setDataFromDataObjects(dataObjects: readonly DataObjectRecord[], rovenItems: readonly LayoutItem[]): void {
    const { reportID, filter, fieldsById, fieldFormatsById, isSummary } = this;
    const blocks = dataObjects.map((dataObject, index): BlockItem => {
      // Has to come before the provider is made, which receives this same record.
      giveEverySeriesAColor(dataObject);
      const Provider = dataObject.type === DataObjectTypes.CHART ? DtoDataObjectList : DataObjectData;
      const dataProvider = new Provider({ dataObject, reportID, filter, fieldsById, fieldFormatsById, isSummary });
      // Pairs by index, so the third data object gets rovenItems[2]. What users chose in the
      // previous blocks is not carried over.
      return { rovenItem: rovenItems[index], config: dataObject, dataProvider, stateProperties: {} };
    });
    this.data = new ArrayList(blocks);
  }
}
