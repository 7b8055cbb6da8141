import type { DataObjectRecord, LayoutItem } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import { DataObjectTypes } from 'qv/data/data-object-types';
import type { CollectionLayout } from 'qv/ui/layouts/collection-layout';
import { FlowLayout } from 'qv/ui/layouts/flow-layout';
import { GridCollectionLayout } from 'qv/ui/layouts/grid-collection-layout';
import { HorizontalLayout } from 'qv/ui/layouts/horizontal-layout';
import type { LayoutHost } from 'qv/ui/layouts/layout-handler';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { rowHeightOf, TableBlockStyles } from 'qv/veveravod/client/blocks/table-block-styles';
import { gridColumnCount, gridRowCount, placeOf } from 'qv/veveravod/client/roven/grid-places';

export type RovenState = 'phonePortrait' | 'phoneLandscape' | 'tabletPortrait' | 'tabletLandscape' | 'stravel';

/** What an arrangement is fitted to. */
export interface Dashboard {
  width: number;
  height: number;
  items: readonly LayoutItem[];
  selectedIndex?: number | null;
  configurationAt(index: number): DataObjectRecord | undefined;
}

/** One way of placing a dashboard's blocks. */
export interface Arrangement {
  layout: CollectionLayout | GridCollectionLayout;
  /** The directions in which it scrolls by whole pages. Without this, the view's own settings stay. */
  paging?: { horizontal: boolean; vertical: boolean };
  /** The blocks reach from one edge of the display to the other. */
  isFullBleed?: boolean;
  /** Called whenever anything in the dashboard may have changed. */
  fit?(dashboard: Dashboard): void;
}

const ROVEN_METRICS = {
  TABLET_LANDSCAPE_COLUMNS: 3,
  TABLET_LANDSCAPE_ROWS: 2,
  TABLET_PORTRAIT_COLUMNS: 2,
  TABLET_PORTRAIT_ROWS: 3,
  /** The heights of an upright phone's blocks, as shares of the view's. */
  EXPANDED_BLOCK_PERCENTAGE: 0.7,
  CONTRACT_BLOCK_PERCENTAGE: 0.5,
} as const;

const { TABLET_LANDSCAPE_COLUMNS, TABLET_LANDSCAPE_ROWS, TABLET_PORTRAIT_COLUMNS, TABLET_PORTRAIT_ROWS } =
  ROVEN_METRICS;
const { EXPANDED_BLOCK_PERCENTAGE, CONTRACT_BLOCK_PERCENTAGE } = ROVEN_METRICS;

const PHONE_GAP = 10;
/** It grows with the device's pixel ratio. */
const GRID_GAP = { least: 10, perPixelRatio: 5 };
const PANEL_GAP = 20;
const PANEL_BLOCK_HEIGHT = 250;
/** A block's title and its bottom padding. */
const FRAME_HEIGHT = 44;

const NO_PAGES = { horizontal: false, vertical: false };

/** In the grid's side panel a table is as high as its rows. */
function panelBlockHeight(configuration: DataObjectRecord | undefined): number {
  const hasBars = configuration?.type === DataObjectTypes.DATA_BARS;
  if (!configuration || (!hasBars && configuration.type !== DataObjectTypes.TABLE)) return PANEL_BLOCK_HEIGHT;
  const rows = (configuration.fields?.length ?? 0) * rowHeightOf(configuration);
  return rows + FRAME_HEIGHT + (hasBars ? TableBlockStyles.HEADER_HEIGHT : 0);
}

function stack(
  collectionView: LayoutHost,
  verticalGap: number,
  heightOf: (dashboard: Dashboard, index: number) => number,
) {
  const layout = setProperties(new VerticalCollectionLayout(), { collectionView, verticalGap });
  const fit = (dashboard: Dashboard) => {
    layout.rowHeightFunction = (_blocks, index) => heightOf(dashboard, index);
  };
  return { layout, fit };
}

function phonePortrait(view: LayoutHost): Arrangement {
  const heightOf = ({ height, selectedIndex }: Dashboard, index: number) =>
    Math.round(
      index === selectedIndex ? EXPANDED_BLOCK_PERCENTAGE * height : CONTRACT_BLOCK_PERCENTAGE * height - PHONE_GAP,
    );
  return { ...stack(view, PHONE_GAP, heightOf), paging: NO_PAGES, isFullBleed: true };
}

function phoneLandscape(collectionView: LayoutHost): Arrangement {
  const layout = setProperties(new HorizontalLayout(), { collectionView });
  const fit = ({ width }: Dashboard) => {
    layout.itemWidth = width;
  };
  return { layout, fit, paging: { horizontal: true, vertical: false }, isFullBleed: true };
}

function tabletPortrait(collectionView: LayoutHost): Arrangement {
  const perPage = { numColsPerPage: TABLET_PORTRAIT_COLUMNS, numRowsPerPage: TABLET_PORTRAIT_ROWS };
  return { layout: setProperties(new FlowLayout(), { collectionView }, perPage), paging: NO_PAGES };
}

/** Makes the grid hold these items, on whole pages. */
function fillGrid(grid: GridCollectionLayout, items: readonly LayoutItem[]): void {
  const places = items.map(placeOf);
  grid.purgeItems();
  for (const [index, { col, row, colSpan, rowSpan }] of places.entries())
    grid.addItem([index], col, row, colSpan, rowSpan);
  grid.columns = gridColumnCount(places, TABLET_LANDSCAPE_COLUMNS);
  grid.rows = gridRowCount(places, TABLET_LANDSCAPE_ROWS);
}

function tabletLandscape(): Arrangement {
  const layout = new GridCollectionLayout();
  let filledWith: Dashboard['items'] | undefined;
  const fit = ({ width, height, items }: Dashboard) => {
    layout.horizontalGap = layout.verticalGap = Math.max(GRID_GAP.least, GRID_GAP.perPixelRatio * devicePixelRatio);
    layout.columnWidth = width / TABLET_LANDSCAPE_COLUMNS;
    layout.rowHeight = height / TABLET_LANDSCAPE_ROWS;
    if (items !== filledWith) fillGrid(layout, items);
    filledWith = items;
  };
  return { layout, fit, paging: { horizontal: true, vertical: true } };
}

function stravel(view: LayoutHost): Arrangement {
  return stack(view, PANEL_GAP, (dashboard, index) => panelBlockHeight(dashboard.configurationAt(index)));
}

/** Makes the arrangement of each state, for one view. */
export const ARRANGEMENTS: Record<RovenState, (view: LayoutHost) => Arrangement> = {
  phonePortrait,
  phoneLandscape,
  tabletPortrait,
  tabletLandscape,
  stravel,
};
