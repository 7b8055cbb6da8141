// Which tips each help page has. Their words are in texts/, one file to a language, and
// `npm run generate -- help` makes both into public/help/<language>/ipad/.
import type english from './texts/en.json';

export type HelpTexts = typeof english;

type Gesture = keyof HelpTexts['gestureTips'];
export type Button = keyof HelpTexts['buttonTips'];

/** Which sketch stands at the top of a page. */
export type Sketch = 'dashboard' | 'grid' | 'list' | 'tiles';

export interface HelpPage {
  /** The view type's name. The library's page has none. */
  name?: string;
  sketch: Sketch;
  /** A view type that the app doesn't open has no tips, and its page doesn't follow the dark skin. */
  gestures?: Gesture[];
  buttons?: Button[];
  tabs?: Button[];
}

/** A button's tip is headed by what the app calls it: `label` is a key of the string bundles. */
export const BUTTONS: Record<Button, { icon: string; label?: string }> = {
  library: { icon: 'orlani' },
  refresh: { icon: 'refresh', label: 'Refresh' },
  filters: { icon: 'filter', label: 'Filters' },
  rowFilters: { icon: 'filter', label: 'Filters' },
  sort: { icon: 'sort', label: 'Sort' },
  columns: { icon: 'columns', label: 'Columns' },
  goToColumn: { icon: 'columns', label: 'Columns' },
  levels: { icon: 'levels', label: 'Levels' },
  bookmarks: { icon: 'bookmark', label: 'Bookmarks' },
  search: { icon: 'search', label: 'Search' },
  thresholds: { icon: 'thresholds', label: 'Thresholds' },
  parameters: { icon: 'parameters', label: 'Parameters' },
  share: { icon: 'share', label: 'Share' },
  info: { icon: 'info', label: 'Info' },
  more: { icon: 'more', label: 'More' },
  gallery: { icon: 'gallery', label: 'Gallery' },
  favorites: { icon: 'favorites', label: 'Favorites' },
  connect: { icon: 'connect', label: 'Connect' },
};

/** A document's bar, around its view's own buttons. */
const bar = (...own: Button[]): Button[] => ['library', 'refresh', ...own, 'parameters', 'share', 'info', 'more'];

const GRID_BUTTONS = bar('sort', 'columns', 'rowFilters', 'levels', 'bookmarks');

/** By file name. */
export const HELP_PAGES: Record<string, HelpPage> = {
  helpRovens: {
    name: 'Roven',
    sketch: 'dashboard',
    gestures: ['moveAround', 'readChart', 'changeSeries', 'changeComparison', 'dataBars', 'turnPhone'],
    buttons: bar('filters'),
  },
  helpFeldra: {
    name: 'Stravel',
    sketch: 'grid',
    gestures: ['scroll', 'longNames', 'changeLevel', 'details', 'explainChart'],
    buttons: GRID_BUTTONS,
  },
  helpGravo: {
    name: 'Gravo',
    sketch: 'grid',
    gestures: ['scroll', 'longNames', 'longHeading', 'compareNumbers'],
    buttons: GRID_BUTTONS,
  },
  helpDorvan: {
    name: 'Dorvan',
    sketch: 'list',
    gestures: ['drillDown', 'otherValues', 'explainColumn', 'seeWhole', 'compareItems', 'goBack'],
    buttons: bar('search', 'sort', 'goToColumn', 'bookmarks'),
  },
  helpNovarCompare: {
    name: 'Kirvo',
    sketch: 'tiles',
    gestures: ['chooseIndicator', 'changeFigures', 'choosePeriod', 'chooseMember', 'readColours'],
    buttons: bar('filters', 'thresholds'),
  },
  helpManager: { sketch: 'list', tabs: ['gallery', 'favorites', 'connect'] },
  helpZolta: { name: 'Zolta', sketch: 'dashboard' },
  helpMarlix: { name: 'Marlix', sketch: 'list' },
  helpQuento: { name: 'Quento', sketch: 'dashboard' },
  helpVesk: { name: 'Vesk', sketch: 'tiles' },
  helpTessim: { name: 'Tessim', sketch: 'grid' },
  helpTrends: { name: 'Trends', sketch: 'dashboard' },
};
