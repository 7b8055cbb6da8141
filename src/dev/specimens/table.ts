/*
 * Shows a sectioned table inside a view controller, with buttons in its navigation bar for style
 * and editing. A data source holds the sections and turns each label into a cell, and the table
 * reads from it. The screen hands out the table's element when its view is created, so that hook
 * is set before the screen goes into the stack.
 */
import { showInStack } from 'dev/sample-screens';
import { range } from 'es-toolkit';
import { $ } from 'platform/page';
import { TableView } from 'qv/ui/table-view';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { TableViewCell } from 'qv/ui/tableViewClasses/table-view-cell';
import { TableViewDataSource } from 'qv/ui/tableViewClasses/table-view-data-source';
import { TableViewStyle } from 'qv/ui/tableViewClasses/table-view-style';
import { ViewController } from 'qv/ui/view-controller';

const ACCESSORIES = Object.values(CellAccessoryType);

export function show(holder: HTMLElement): void {
  const source = new TableViewDataSource<string>();
  source.editingStyle = 'delete';
  source.reorderEnabled = true;
  source.headerRendererFunction = (data) => ({ data, editingStyle: 'delete', reorderEnabled: true });
  // The remainders vary the rows: indexes 0 and 3 get the detail text, and index 5 has the same
  // accessory as index 0.
  source.itemRendererFunction = (label, index) =>
    new TableViewCell({ label, detailLabel: index % 3 ? '' : 'Updated today', accessoryType: ACCESSORIES[index % 5] });
  // The end of `range` is exclusive, so each of the four regions has stores 1 to 6.
  source.hierarchicalData = ['North', 'South', 'East', 'West'].map((region) => ({
    headerText: region,
    data: range(1, 7).map((store) => `${region} store ${store}`),
  }));
  const table = new TableView();
  table.style = TableViewStyle.PLAIN;
  table.dataSource = source;

  // Takes a function rather than a value, so that the new setting is worked out from the table's
  // state at the time of the tap.
  const action = (label: string, change: () => Partial<TableView>) =>
    $('<button class="qv-button">')
      .text(label)
      .on('tap', () => Object.assign(table, change()));
  const screen = new ViewController({ title: 'Stores' });
  screen.onCreateView = () => table.el;
  screen.navigationItem.leftContent = action('Style', () => ({
    style: table.style === TableViewStyle.PLAIN ? TableViewStyle.GROUPED : TableViewStyle.PLAIN,
  }));
  screen.navigationItem.rightContent = action('Edit', () => ({ editing: !table.editing }));
  showInStack(holder, screen);
}
