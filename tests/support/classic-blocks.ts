/*
 * Builds a one-store dashboard document from a fixed description and CSV text, and hands tests the
 * parts for making classic blocks from it. The description goes through `shop`, whose defaults it
 * overrides key by key, and the result is packed, stored and opened by `openDocument`. The blocks
 * then draw on the metadata of that one opened report, so they share its report ID and field
 * tables, while each has its own config, data provider and state.
 */
import type { ClassicBlock } from 'qv/veveravod/client/blocks/classic/block-state';
import { DataObjectData } from 'qv/veveravod/client/dto/data-object-data';
import { shop } from 'support/document-fixtures';
import { openDocument } from 'support/documents';

/**
 * Further rows are appended as they are, so the text must end with a line break and each added row
 * needs all nine columns in this order. Sales add up to 10 + 30 = 40 against a plan of 20 + 30 =
 * 50, and "nothing" is empty in both rows.
 */
const CSV = `store,month,product,sales,plan,change,nothing,note,trap
Oslo,2025-01-01,Tea,10,20,30,,[Menu](https://example.com/menu),[Run](javascript:alert)
Oslo,2025-02-01,Coffee,30,30,-10,,[Menu](https://example.com/menu),[Run](javascript:alert)
`;

/** A block of each kind. */
const DESCRIPTION: Parameters<typeof shop>[0] = {
  viewType: 'ROVEN',
  columns: undefined,
  fields: [
    { id: 'store', name: 'Store' },
    { id: 'month', name: 'Month', dataType: 'DATE', format: 'MMM' },
    { id: 'product', name: 'Product' },
    { id: 'sales', name: 'Sales', dataType: 'CURRENCY' },
    { id: 'plan', name: 'Plan', dataType: 'CURRENCY' },
    { id: 'change', name: 'Change', dataType: 'NUMBER', format: '0' },
    { id: 'nothing', name: 'Nothing', dataType: 'NUMBER' },
    { id: 'note', name: 'Note' },
    { id: 'trap', name: 'Trap' },
  ],
  hierarchy: ['store'],
  dataObjects: [
    {
      type: 'CHART',
      dimensions: ['month'],
      id: 'trend',
      title: 'Trend',
      chartType: 'LINE_CHART',
      measures: ['sales', 'plan'],
    },
    { type: 'CHART', id: 'mix', title: 'Mix', chartType: 'PIE_CHART', dimensions: ['product'], measures: ['sales'] },
    { type: 'COMPARISON', id: 'toPlan', title: 'To Plan', measures: ['sales', 'plan'] },
    { type: 'SINGLE_VALUE', id: 'sum', title: '<b>Sum</b>', measures: ['sales'], link: 'https://example.com/sum' },
    { type: 'DATA_BARS', id: 'bars', title: 'Bars', dimensions: ['product'], measures: ['change'] },
    { type: 'DATA_BARS', id: 'totals', title: 'Totals', measures: ['sales', 'change'] },
    { type: 'CHART', id: 'parts', title: 'Parts', chartType: 'PIE_CHART', measures: ['sales', 'change'] },
    {
      type: 'CHART',
      dimensions: ['month'],
      id: 'stack',
      title: 'Stack',
      chartType: 'STACKED_COLUMN',
      measures: ['sales', 'change'],
    },
    { type: 'HAMBURGER', id: 'links', title: 'Links', measures: ['note', 'trap'] },
    { type: 'HAMBURGER', id: 'empty', title: 'Empty', measures: ['nothing'] },
  ],
  dashboard: ['trend', 'mix', 'toPlan', 'sum', 'bars', 'links', 'empty'],
};

/**
 * Opens a small dashboard in the real engine, with any further rows. `block` makes a fresh block of it, whose data is
 * yet to be fetched.
 */
export async function openClassicDashboard(moreRows = '') {
  const { reportID, document, widgetMetadata } = await openDocument(shop(DESCRIPTION, CSV + moreRows));
  const block = (id: string, changes: object = {}): ClassicBlock => {
    const found = widgetMetadata.dataObjects[id];
    if (!found) throw new Error(`There is no block ${id}.`);
    // A shallow copy keeps the changes of one block out of the shared metadata. A changed list
    // replaces the old one whole: `{ measures: ['plan'] }` on "toPlan" leaves one measure, not
    // three.
    const config = { ...found, ...changes };
    const { fields: fieldsById, fieldFormats: fieldFormatsById } = widgetMetadata;
    // The provider takes the merged config, so that it and the block agree on the changes.
    const dataProvider = new DataObjectData({ reportID, dataObject: config, fieldsById, fieldFormatsById });
    return { id, config, dataProvider, rovenItem: { id }, stateProperties: {} };
  };
  return { reportID, configuration: document.metadata.configuration, widgetMetadata, block };
}
