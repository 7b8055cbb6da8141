/*
 * Shows a settings screen in a navigation stack, with a second screen for choosing cities.
 * `GROUPS` describes the controls and the model holds their values. The child item raises an event
 * on which a new city screen is pushed, and a search cell in that screen's header narrows its
 * list.
 */
import { showInStack } from 'dev/sample-screens';
import { type SettingsGroup, SettingsViewController2 } from 'qv/ui/settings-view-controller2';
import { TableViewSearchCell } from 'qv/ui/tableViewClasses/table-view-search-cell';
import { View2 } from 'qv/ui/view2';

const CITIES =
  'Amsterdam Berlin Chicago Dublin Geneva Helsinki Lisbon Madrid Nairobi Osaka Paris Quito Rome Seoul'.split(' ');

/**
 * Conditions name a value by group key and item key: `syncing.advanced` is the check box above it.
 * The model starts without that value, so the condition does not hold until the box is ticked.
 */
const GROUPS: SettingsGroup[] = [
  {
    key: 'syncing',
    title: 'Syncing',
    footerText: 'Documents are downloaded in the background, and stay on this device until you remove them.',
    items: [
      { type: 'checkbox', key: 'wifiOnly', title: 'Wi-Fi Only' },
      { type: 'checkbox', key: 'advanced', title: 'Advanced' },
      { type: 'child', key: 'cities', title: 'Cities', label: 'Two chosen' },
    ],
  },
  {
    title: 'Advanced',
    conditions: [{ type: 'EQUAL_TO', key: 'syncing.advanced', value: true }],
    items: [
      { type: 'url', key: 'server', title: 'Server', placeholder: 'https://' },
      { type: 'button', title: 'Log', label: 'View' },
      { type: 'button', label: 'Reset' },
    ],
  },
  { type: 'buttonBar', key: 'order', buttons: ['Ascending', 'Descending'].map((label) => ({ label, value: label })) },
  { type: 'radio', key: 'show', title: 'Show', titles: ['All', 'Unread'], values: ['all', 'unread'] },
  { type: 'multi', key: 'kinds', title: 'Kinds', values: ['Dashboards', 'Grids', 'Lists'], drill: [false, true] },
  { items: [{ type: 'title', title: 'Version', label: '1.0.0' }] },
];

/**
 * Each call makes a new model, so the screen starts with Berlin chosen every time it is opened.
 */
function cityScreen(): SettingsViewController2 {
  const search = new TableViewSearchCell();
  const header = new View2({ className: 'search-header', height: 44 });
  header.addChild(search);
  const groups = [
    { type: 'multi', key: 'cities', values: CITIES, tabBar: {}, header, footerText: 'Choose at least one.' },
  ];
  const screen = new SettingsViewController2({
    title: 'Cities',
    fullScreenView: true,
    groups,
    model: { cities: ['Berlin'] },
  });
  // Serves both search and clear. Without a text the default is empty, which every name includes,
  // so the whole list comes back. Upper and lower case count as equal: "IS" leaves Lisbon and
  // Paris.
  const narrow = (text = '') => {
    const list = screen.listFor('cities');
    // Filters the full `CITIES`, not the values now shown, so that a shorter text can widen the
    // list again.
    if (list) list.values = CITIES.filter((city) => city.toLowerCase().includes(text.toLowerCase()));
  };
  search.delegate = { search: narrow, clear: narrow };
  return screen;
}

export function show(holder: HTMLElement): void {
  const model = { syncing: { wifiOnly: true }, order: 'Ascending', show: 'all', kinds: ['Grids'] };
  const screen = new SettingsViewController2({ title: 'Settings', groups: GROUPS, model });
  // `GROUPS` has a single child item, so the handler need not ask which one was tapped. Outside a
  // navigation controller nothing is pushed.
  screen.on('child', () => screen.presentingNavigationController?.pushViewController(cityScreen()));
  showInStack(holder, screen);
}
