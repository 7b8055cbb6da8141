/**
 * A picture: the name of a Phosphor icon (https://phosphoricons.com), with "-fill", "-bold", "-light" or "-thin" for
 * another weight than the regular one; or "logo" or "wordmark", which are our own.
 */
export type Picture = string;

/**
 * The icon font. A row `add: 'plus'` gives the class "add-icon" and the custom property `--icon-add`.
 * Where code draws a glyph by its character, the row names that character too; the others are numbered automatically.
 */
export const ICONS: Record<string, Picture | [picture: Picture, character: string]> = {
  // The product
  orlani: ['logo', 'O'],
  'orlani-thin': 'logo',
  wordmark: 'wordmark',
  veveravod: 'chart-pie-slice',

  // Tabs and the library
  gallery: 'squares-four',
  favorites: 'star',
  'favorites-selected': 'star-fill',
  connect: 'cloud',
  recieve: 'download-simple',
  settings: 'gear-six',
  folder: 'folder',
  'folder-refresh': 'folder-star',
  'folder-followed': 'folder-star-fill',
  portal: 'buildings',
  menu: 'list',
  offline: 'cloud-slash',
  wifi: 'wifi-slash',
  document: 'file-text',

  // View types
  roven: 'chart-donut-fill',
  dorvan: 'list-bullets-bold',
  stravel: 'chart-bar-fill',
  gravo: 'table-fill',
  kirvo: 'gauge-fill',

  // Actions
  add: 'plus',
  minus: 'minus',
  multiply: 'x',
  clear: 'x-circle-fill',
  done: 'check',
  edit: 'pencil-simple',
  trash: 'trash',
  search: 'magnifying-glass',
  refresh: 'arrow-clockwise',
  share: 'export',
  email: 'envelope-simple',
  more: 'dots-three-bold',
  info: 'info',
  help: 'question',
  alert: 'warning-circle',
  link: ['link-simple', ','],

  // A document's options
  bookmark: 'bookmark-simple',
  filter: 'funnel',
  'filter-selected': 'funnel-fill',
  sort: 'arrows-down-up',
  columns: 'columns',
  levels: 'stack',
  parameters: 'sliders-horizontal',
  thresholds: 'gauge',

  // Directions
  back: 'caret-left',
  forward: ['caret-right', '>'],
  next: 'caret-down',
  previous: 'caret-up',
  up: 'arrow-up',
  down: 'arrow-down',
  ascending: ['caret-up-fill', '\ue613'],
  descending: ['caret-down-fill', '\ue614'],

  // Table rows
  disclosure: 'caret-right-bold',
  'detail-disclosure': 'info',
  'help-disclosure': 'question',
  checkmark: 'check-bold',
  'radio-checked': 'check-circle-fill',
  unchecked: 'circle',
  delete: 'minus-circle-fill',
  grippy: 'equals',

  // Keypads
  calcdelete: 'backspace',
  'plus-minus': 'plus-minus',

  // Indicators
  'vertical-bar': ['chart-bar', '\ue60f'],
  'line-dot': ['chart-line', '\ue610'],
  'trend-down': ['arrow-fat-down-fill', '\ue611'],
  'trend-up': ['arrow-fat-up-fill', '\ue612'],
  varchart: ['chart-bar-horizontal', '\ue615'],
  'alert-good': ['check-circle-fill', '1'],
  'alert-bad': ['warning-circle-fill', '2'],
};
