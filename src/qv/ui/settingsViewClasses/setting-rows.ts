import { $ } from 'platform/page';
import { splitPath } from 'qv/data/settings/model-path';
import type { SettingsSpecifier } from 'qv/data/settings/settings-specifier';
import { SpecifierType } from 'qv/data/settings/specifier-type';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Button, type ButtonOptions } from 'qv/ui/button';
import { ButtonBar } from 'qv/ui/button-bar';
import { type ListSelectOptions, ListSelectTableView } from 'qv/ui/settingsViewClasses/list-select-table-view';
import { TextInputView } from 'qv/ui/settingsViewClasses/text-input-view';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { SwitchCell } from 'qv/ui/tableViewClasses/switch-cell';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { View2 } from 'qv/ui/view2';

/** One item of a `SettingsViewController2`. Each type reads the fields that concern it. */
export interface ItemDescription extends SettingsSpecifier, ListSelectOptions {
  placeholder?: string;
  selectable?: boolean;
  maxLength?: number;
  /** A switch's state while the model holds no value. */
  checked?: boolean;
  /** The buttons of a button bar. */
  buttons?: ButtonOptions[];
  icon?: string;
  /** What a button without a callback writes to the model. */
  value?: unknown;
  /** Called when a button is tapped, with the screen as its receiver. */
  callback?(event: JQuery.TriggeredEvent): unknown;
}

/** What a row may ask of its screen. */
export interface RowOwner {
  trigger(name: string, ...args: unknown[]): void;
}

/** The view of an item. It reports the user's input by "propertyChange" with the item's key as the path. */
export interface SettingRow {
  view: View2;
  /** The views inside it, which are destroyed with it. */
  parts?: View2[];
  /** Absent for a row that cannot show a value of the model. */
  show?(value: unknown): void;
}

type RowBuilder = (item: ItemDescription, owner: RowOwner) => SettingRow;

const ROW_SIZE = { width: '100%', height: CellHeight.SINGLE };

function report(view: View2, path: string | undefined, value: unknown): void {
  view.trigger(PropertyChangeEvent.PROPERTY_CHANGE, new PropertyChangeEvent({ path, value }));
}

const choiceRow: RowBuilder = (item, owner) => {
  const view = new ListSelectTableView({ ...item, width: '100%' });
  view.on(ListSelectTableView.EVENT_CHILD, (_event, row) => owner.trigger(SpecifierType.TYPE_CHILD, view, row));
  return { view, show: (value) => Object.assign(view, { selectedItems: value }) };
};

const checkboxRow: RowBuilder = ({ key = '', title, checked = false, viewFactory }) => {
  const view = new SwitchCell(title, checked, (isOn) => report(view, key, isOn), ROW_SIZE);
  const parts: View2[] = [];
  view.data = { label: title, viewType: splitPath(key).field };
  const content = viewFactory?.newInstance([]);
  if (content instanceof View2) {
    view.contentView = content;
    parts.push(content);
  }
  return { view, parts, show: (value) => Object.assign(view.checkbox, { checked: !!value }) };
};

const buttonBarRow: RowBuilder = ({ key, buttons = [] }) => {
  const view = new ButtonBar({ ...ROW_SIZE, key });
  const parts = buttons.map((options) => new Button(options));
  for (const button of parts) view.addChild(button);
  return { view, parts, show: (value) => Object.assign(view, { selectedValue: value }) };
};

const buttonRow: RowBuilder = ({ key, title, label, value, className, icon, callback }, owner) => {
  const view = new View2({ ...ROW_SIZE, tagName: 'li', className: `part-button-cell${title ? ' table-cell' : ''}` });
  const button = new Button({ label, value, className, icon });
  button.$el.on('tap', (event) => void (callback ? callback.call(owner, event) : report(view, key, value)));
  if (title) $('<h3 class="title">').text(title).appendTo(view.$el);
  view.addChild(button);
  return { view, parts: [button], show: () => {} };
};

const childRow: RowBuilder = ({ key, title, label }, owner) => {
  const view = new TableViewCell2({ ...ROW_SIZE, className: 'type-disclosure' });
  const open = () => owner.trigger(SpecifierType.TYPE_CHILD, key, title);
  view.accessoryType = CellAccessoryType.DISCLOSURE_INDICATOR;
  view.data = { label: title, detailLabel: label };
  view.on(TableViewCell2.EVENT_TAP, open).on(TableViewCell2.EVENT_ACCESSORY_TAP, open);
  return { view, show: () => {} };
};

const titleRow: RowBuilder = ({ title, label }) => {
  const view = new TableViewCell2({ ...ROW_SIZE, className: 'table-view-group' });
  view.data = { label: title, detailLabel: label ?? ' ' };
  view.pressable = false;
  return { view };
};

const textRow = (specifier: ItemDescription) => ({
  view: new TextInputView({ specifier, tagName: 'li', width: '100%' }),
});

const urlRow: RowBuilder = (item) => {
  const { view } = textRow(item);
  return { view, show: (value) => Object.assign(view, { value: String(value) }) };
};

/** How the row of each supported type is built. The item's `key` is its full path by then. */
export const ROW_BUILDERS: Record<string, RowBuilder | undefined> = {
  [SpecifierType.TYPE_RADIO]: (item, owner) => choiceRow({ ...item, max: 1 }, owner),
  [SpecifierType.TYPE_MULTI]: choiceRow,
  [SpecifierType.TYPE_CHECKBOX]: checkboxRow,
  [SpecifierType.TYPE_BUTTON_BAR]: buttonBarRow,
  [SpecifierType.TYPE_BUTTON]: buttonRow,
  [SpecifierType.TYPE_CHILD]: childRow,
  [SpecifierType.TYPE_TITLE]: titleRow,
  [SpecifierType.TYPE_URL]: urlRow,
  [SpecifierType.TYPE_TEXT]: textRow,
  [SpecifierType.TYPE_TEXTAREA]: textRow,
  [SpecifierType.TYPE_DATE]: textRow,
  [SpecifierType.TYPE_NUMBER]: textRow,
  [SpecifierType.TYPE_EMAIL]: textRow,
  [SpecifierType.TYPE_PHONE]: textRow,
  [SpecifierType.TYPE_PASSWORD]: textRow,
};
