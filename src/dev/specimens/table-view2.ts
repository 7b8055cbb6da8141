/*
 * Shows a large sectioned table over a tree, and then single cells without a table. The table
 * draws its rows from the tree and reports edits as events; the handlers change the tree, which is
 * the table's collection. The single cells go through the accessory and selection settings in
 * `ROWS`, and handle their own taps.
 */
import { section } from 'dev/specimen';
import { range } from 'es-toolkit';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { Tree } from 'qv/collections/tree';
import { PlainTableViewLayout } from 'qv/ui/layouts/plain-table-view-layout';
import { PullToRefresh } from 'qv/ui/pull-to-refresh';
import { TableView2 } from 'qv/ui/table-view2';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellEditingStyle } from 'qv/ui/tableViewClasses/cell-editing-style';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { View2 } from 'qv/ui/view2';

const REGIONS = ['North', 'South', 'East', 'West'];

const ROWS: [label: string, settings: Partial<TableViewCell2>][] = [
  [
    'Disclosure',
    { accessoryType: CellAccessoryType.DISCLOSURE_INDICATOR, imageViewClassName: 'font-icon folder-icon' },
  ],
  [
    'Detail button, and a title too long for any phone to show',
    { accessoryType: CellAccessoryType.DETAIL_DISCLOSURE_BUTTON },
  ],
  ['Alert', { accessoryType: CellAccessoryType.ALERT }],
  ['Single choice', { selectionMode: SelectionMode.SINGLE, selected: true }],
  ['Check box', { selectionMode: SelectionMode.MULTI, selected: true }],
  ['Partly checked', { selectionMode: SelectionMode.MULTI, partiallySelected: true }],
  ['To be deleted', { selectionMode: SelectionMode.MULTI_DESTRUCTIVE, selected: true }],
];

function showRows(card: HTMLElement): void {
  for (const [label, settings] of ROWS) {
    const cell = setProperties(new TableViewCell2(), { data: { label } }, settings);
    // No table looks after these cells, so each one flips its own selection, whatever its
    // selection mode.
    cell.on(TableViewCell2.EVENT_TAP, () => Object.assign(cell, { selected: !cell.selected }));
    card.append(cell.el);
  }
}

function showTable(card: HTMLElement): void {
  // Four regions of 2500 stores make the 10,000 rows. The numbers start again at 1 in each region,
  // so the detail label is what tells two stores of the same name apart.
  const stores = (region: string) => range(2500).map((index) => ({ label: `Store ${index + 1}`, detailLabel: region }));
  const tree = new Tree();
  tree.source = { children: REGIONS.map((label) => ({ label, children: stores(label) })) };

  const table = new TableView2({ contentTagName: 'ul', scrollStyle: 'ELASTIC', width: '100%', height: 340 });
  table.rowHeight = 52;
  // Section headers are made here as plain views, and get their text from `applyFunction` below.
  table.supplementaryViewRenderers = {
    [PlainTableViewLayout.SUPPLEMENTARY_KIND_SECTION_HEADER]: {
      newInstance: () => new View2({ className: 'table-section-header' }),
    },
  };
  // Called for rows and section headers alike, so the class of the view decides. A cell takes the
  // whole data record and its editing settings, while a header only has its text set.
  table.applyFunction = (view: View2, _path, data: { label: string }) => {
    if (view instanceof TableViewCell2)
      Object.assign(view, { data, editingStyle: CellEditingStyle.DELETE, reorderEnabled: true });
    else view.$el.text(data.label);
  };
  // Assigned after the row height, the header renderer and `applyFunction`, so that these are in
  // place once there are rows to show.
  table.collection = tree;
  // The table passes on the path only. The node has to be removed from the tree here, or the data
  // would still hold it; reordering below works the same way.
  table.on(TableViewEvent.DELETE, (_event, path) => tree.removeNodeAtPath(path));
  table.on(TableViewEvent.REORDER, (_event, paths, dropPath) => tree.reorderNodesAtPaths(paths, dropPath));
  new PullToRefresh().tableView = table;

  const edit = $('<button type="button" class="qv-button">Edit</button>');
  // Reads the current state at each tap, so the one button both starts and ends editing.
  edit.on('tap', () => Object.assign(table, { editing: !table.editing }));
  $(card).append(edit, table.el);
}

export function show(holder: HTMLElement): void {
  // Removes the card's padding so that rows reach its edges, and unwraps the jQuery object, since
  // the callers take a plain element.
  const flush = (title: string) => $(section(holder, title)).css({ padding: 0, overflow: 'hidden' })[0];
  showTable(flush('10,000 rows to pull, delete and reorder'));
  showRows(flush('Rows on their own'));
}
