// Small documents, and the oddities that don't belong in a sample.
import { writeCsv } from 'engine/format/csv';
import type { DescriptionSource } from 'engine/format/description';
import { packDocument } from 'engine/format/pack';
import { range } from 'es-toolkit';

/** What a document is packed from; see docs/document-format.md. A template has no CSV. */
export interface Fixture {
  description: DescriptionSource;
  csv?: string;
}

export function packFixture({ description, csv }: Fixture): Uint8Array<ArrayBuffer> {
  return packDocument(description, csv);
}

export const SHOP_CSV = `region,store,month,product,sales,plan,manager
North,Oslo,2025-01-01,Tea,10,20,Ada
North,Oslo,2025-02-01,Coffee,30,20,Ada
North,Bergen,2025-01-01,Coffee,5,10,Bo
North,Bergen,2025-02-01,Coffee,-2,10,Bo
South,Rome,2025-01-01,Tea,50,40,Cy
South,Rome,2025-02-01,Tea,70,40,Cy
South,Bari,2025-02-01,Cocoa,,15,
`;

/**
 * Sales by region and store: North 43 (Oslo 40, Bergen 3) and South 120 (Rome 120, Bari none), over two months and
 * three products. It is a grid with the columns "sales", "trend" and "toPlan", unless `changes` say otherwise.
 */
export function shop(changes: Partial<DescriptionSource> = {}, csv = SHOP_CSV): Fixture {
  const description: DescriptionSource = {
    title: 'Shop',
    viewType: 'STRAVEL',
    fields: [
      { id: 'region', name: 'Region' },
      { id: 'store', name: 'Store' },
      { id: 'month', name: 'Month', dataType: 'DATE', format: 'MMM yyyy' },
      { id: 'product', name: 'Product' },
      { id: 'sales', name: 'Sales', dataType: 'CURRENCY' },
      { id: 'plan', name: 'Plan', dataType: 'CURRENCY' },
      { id: 'manager', name: 'Manager' },
    ],
    hierarchy: ['region', 'store'],
    dataObjects: [
      {
        id: 'trend',
        type: 'CHART',
        title: 'Trend',
        chartType: 'LINE_CHART',
        dimensions: ['month'],
        measures: ['sales', 'plan'],
      },
      { id: 'toPlan', type: 'COMPARISON', title: 'To Plan', measures: ['sales', 'plan'] },
    ],
    columns: ['sales', 'trend', 'toPlan'],
    ...changes,
  };
  return { description, csv: description.requests ? undefined : csv };
}

/** A list whose top node "Online" has no children. */
export const LIST_WITH_CHILDLESS_NODE = shop(
  { viewType: 'DORVAN', showAll: true },
  `${SHOP_CSV}Online,,2025-01-01,Tea,7,5,Di\n`,
);

/** A flat grid whose key is a date, and the first of its fields. */
export const GRID_BY_DATE: Fixture = {
  description: {
    title: 'Daily Visitors',
    viewType: 'GRAVO',
    fields: [
      { id: 'day', name: 'Day', dataType: 'DATE', format: 'MMM d, yyyy' },
      { id: 'visitors', name: 'Visitors', dataType: 'NUMBER' },
    ],
    hierarchy: ['day'],
    columns: ['visitors'],
  },
  csv: writeCsv(range(10, 32).map((day) => ({ day: `2025-03-${day}`, visitors: 100 + day }))),
};

/** A board without filters that has one indicator, "revenue", and 120 members. Store n sells 10n, then 11n. */
export const BOARD_WITH_ONE_INDICATOR: Fixture = {
  description: {
    ...shop().description,
    viewType: 'KIRVO',
    hierarchy: [],
    columns: undefined,
    board: { members: 'store', periods: 'month' },
    dataObjects: [{ id: 'revenue', type: 'COMPARE_CHART', title: 'Revenue', measures: ['sales', 'plan'] }],
  },
  csv: writeCsv(
    range(1, 121).flatMap((n) =>
      [1, 2].map((month) => ({
        region: 'North',
        store: `Store ${n}`,
        month: `2025-0${month}-01`,
        product: 'Tea',
        sales: n * (9 + month),
        plan: 600,
        manager: 'Ada',
      })),
    ),
  ),
};

/** A template of the shop that asks for each of the addresses in turn. `SHOP_CSV` is a valid answer to any. */
export function shopTemplate(...urls: string[]): Fixture {
  return shop({ requests: urls.map((url) => ({ url, headers: { accept: 'text/csv' } })) });
}
