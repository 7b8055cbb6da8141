/*
 * Shows a settings form that covers many kinds of field, inside a navigation stack. `GROUPS`
 * describes the fields and `show` supplies the model they are bound to by key. The model is
 * created anew on each call, but the group descriptions are shared.
 */
import { showInStack } from 'dev/sample-screens';
import { SettingsViewController, type Specifier } from 'qv/ui/settings-view-controller';

/**
 * Titles and values are paired by position, so 'm' stands for 'Medium', and both lists must keep
 * the same length and order.
 */
const SIZES = { titles: ['Small', 'Medium', 'Large'], values: ['s', 'm', 'l'] };

/**
 * Fields with the same key work on the same model entry, so 'size' appears as a drill-down, a
 * button bar and a radio list. The 'account' group has a key of its own, matching the nested
 * object in the model, while groups without a key use the top level. The row limit carries a
 * condition that `limited` is true.
 */
const GROUPS: Specifier[] = [
  {
    type: 'group',
    key: 'account',
    title: 'Account',
    footerText: 'Only you can see these.',
    items: [
      { type: 'title', key: 'server', title: 'Server', readonly: true },
      { type: 'text', key: 'name', title: 'Name' },
      { type: 'password', key: 'password', title: 'Password', placeholder: 'Required' },
      { type: 'date', key: 'since', title: 'Since' },
      { type: 'textarea', key: 'notes', placeholder: 'Notes' },
    ],
  },
  {
    type: 'group',
    title: 'Limits',
    items: [
      { type: 'checkbox', key: 'limited', title: 'Limit rows' },
      { type: 'number', key: 'limit', title: 'Rows', conditions: [{ type: 'EQUAL_TO', key: 'limited', value: true }] },
      { type: 'range', key: 'zoom', title: 'Zoom', fieldInput: true },
      { type: 'radio', key: 'size', title: 'Size', drill: true, ...SIZES },
      { type: 'child', title: 'Filters', label: 'Region, Quarter' },
      { type: 'innerButton', key: 'cache', title: 'Cache', detailLabel: '12 MB', buttonLabel: 'Empty' },
    ],
  },
  { type: 'group', items: [{ type: 'buttonBar', key: 'size', ...SIZES }] },
  { type: 'group', title: 'Size', items: [{ type: 'radio', key: 'size', ...SIZES }] },
  { type: 'group', title: 'Offered', items: [{ type: 'multi', key: 'offered', ...SIZES }] },
  { type: 'group', items: [{ type: 'datePicker', key: 'due', title: 'Due' }] },
  { type: 'group', items: [{ type: 'button', key: 'remove', title: 'Remove Account', className: 'destructive' }] },
];

export function show(holder: HTMLElement): void {
  // Months count from zero in `Date`, so 2 is March. There is no entry for the password or the
  // notes, so those fields begin without a value.
  const account = { server: 'analytics.example.com', name: 'Dana Reyes', since: new Date(2024, 2, 5) };
  const model = { account, limited: true, limit: 500, zoom: 60, size: 'm', offered: ['s', 'l'] };
  showInStack(holder, new SettingsViewController({ title: 'Form', groups: GROUPS, model }));
}
