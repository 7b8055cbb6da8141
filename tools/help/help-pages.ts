// What the help pages say. `npm run generate -- help` makes them into public/help/en/ipad/.

/** A heading and its paragraph; with the name of an icon, a button of the bar. */
export type Tip = [heading: string, text: string, icon?: string];

/** Which sketch stands at the top of a page. */
export type Sketch = 'dashboard' | 'grid' | 'list' | 'tiles';

export interface HelpPage {
  name: string;
  sketch: Sketch;
  /** Only the pages of the view types that the app opens follow the dark skin. */
  followsSkin?: boolean;
  sections: Record<string, Tip[]>;
}

const LIBRARY: Tip = ['Library', 'Tap the title to open your library and choose another document.', 'orlani'];
const REFRESH: Tip = ['Refresh', 'Asks the server for newer data.', 'refresh'];
const FILTERS: Tip = ['Filters', 'Chooses the part of the data that the whole view shows.', 'filter'];
const SORT: Tip = ['Sort', 'Orders the rows by a name or a value.', 'sort'];
const COLUMNS: Tip = ['Columns', 'Chooses the columns that are shown.', 'columns'];
const BOOKMARKS: Tip = ['Bookmarks', 'Saves the view as it is now, so that you can come back to it.', 'bookmark'];
const COMMON: Tip[] = [
  ['Parameters', 'Asks the server for the same document with other values, where it offers that.', 'parameters'],
  ['Share', 'Shows a link to the document, and sends it by e-mail. Samples cannot be shared.', 'share'],
  ['Info', 'Shows who made the document and when it was last updated.', 'info'],
  ['More', 'Holds the buttons that do not fit into the bar.', 'more'],
];

const GRID_GESTURES: Tip[] = [
  ['Scroll', 'Drag up and down for more rows, and sideways for more columns. The row names stay in place.'],
  ['Read long names', 'Double-tap the row names to widen their column, and again to narrow it.'],
];
const GRID_BUTTONS: Tip[] = [
  LIBRARY,
  REFRESH,
  SORT,
  COLUMNS,
  ['Filters', 'Keeps only the rows that meet your conditions.', 'filter'],
  ['Levels', 'Shows or hides the levels of the hierarchy, where there are several.', 'levels'],
  BOOKMARKS,
  ...COMMON,
];

function unsupported(name: string, sketch: Sketch): HelpPage {
  const text = `This version of Orlani does not open ${name} documents. Ask the author for the same data in another view.`;
  return { name, sketch, sections: { 'About this view': [['Not available', text]] } };
}

/** By file name. */
export const HELP_PAGES: Record<string, HelpPage> = {
  helpRovens: {
    name: 'Roven',
    sketch: 'dashboard',
    followsSkin: true,
    sections: {
      Gestures: [
        ['Move around', 'Swipe to reach the charts, tables and figures that do not fit on the screen.'],
        [
          'Read a chart',
          'Tap a chart to select it, and then drag across it to read its values. A pie turns and spins.',
        ],
        ['Change the series', 'Tap the selected chart, or the series’ name above it, to step to its next series.'],
        ['Change a comparison', 'Tap the selected comparison to go from percent to difference and back.'],
        ['Use data bars', 'Once they are selected, tap a heading to sort, and tap the bars to see their values.'],
        ['Turn your phone', 'Held sideways, a phone gives the dashboard the whole screen.'],
      ],
      Buttons: [LIBRARY, REFRESH, FILTERS, ...COMMON],
    },
  },
  helpFeldra: {
    name: 'Stravel',
    sketch: 'grid',
    followsSkin: true,
    sections: {
      Gestures: [
        ...GRID_GESTURES,
        [
          'Change the level',
          'Tap a row name or spread two fingers for more detail. Tap a parent or pinch to go back up.',
        ],
        [
          'See the details',
          'Double-tap a row or pull the arrow at the edge, for the dashboard of the row at the arrow.',
        ],
        ['Explain a chart', 'On a tablet, tap a chart to see its legend and its values.'],
      ],
      Buttons: GRID_BUTTONS,
    },
  },
  helpGravo: {
    name: 'Gravo',
    sketch: 'grid',
    followsSkin: true,
    sections: {
      Gestures: [
        ...GRID_GESTURES,
        ['Read a long heading', 'Tap a column’s heading to see all of it.'],
        ['Compare numbers', 'Double-tap a number to see its column as bars, and again to go back.'],
      ],
      Buttons: GRID_BUTTONS,
    },
  },
  helpDorvan: {
    name: 'Dorvan',
    sketch: 'list',
    followsSkin: true,
    sections: {
      Gestures: [
        ['Drill down', 'Tap a row to see what lies below it. The last level shows the dashboard of one item.'],
        ['See other values', 'Swipe the list sideways to page through its columns.'],
        ['Explain a column', 'A chart or a comparison has a button beside its name, which opens its legend.'],
        ['See the whole', '“All” lists every item below a level, and “Summary” opens the level’s own dashboard.'],
        ['Compare items', 'On a dashboard, the two arrows step to the next and the previous item.'],
        ['Go back', 'The back button returns to the level above.'],
      ],
      Buttons: [
        LIBRARY,
        REFRESH,
        ['Search', 'Finds items by name at every level, and opens the one that you tap.', 'search'],
        SORT,
        ['Columns', 'Goes straight to one of the list’s columns.', 'columns'],
        BOOKMARKS,
        ...COMMON,
      ],
    },
  },
  helpNovarCompare: {
    name: 'Kirvo',
    sketch: 'tiles',
    followsSkin: true,
    sections: {
      Gestures: [
        ['Choose an indicator', 'Tap a tile to list what makes up its value. Swipe the tiles for more indicators.'],
        ['Change the figures', 'Tap the selected tile to go from values to variation to percent.'],
        ['Choose a period', 'Drag across the chart. Where there is no chart, double-tap a tile to open it.'],
        ['Choose a member', 'Scroll the list: the tiles show the row under the highlight. Tap a heading to sort.'],
        ['Read the colours', 'Each value is coloured by where it stands between the indicator’s two thresholds.'],
      ],
      Buttons: [
        LIBRARY,
        REFRESH,
        FILTERS,
        ['Thresholds', 'Moves the selected indicator’s thresholds until you choose another filter.', 'thresholds'],
        ...COMMON,
      ],
    },
  },
  helpManager: {
    name: 'Library',
    sketch: 'list',
    sections: {
      Tabs: [
        ['Gallery', 'All the documents on this device. They open without a connection.', 'gallery'],
        ['Favorites', 'The documents that you have marked with a star.', 'favorites'],
        ['Connect', 'Your accounts. Tap one to browse its server and download documents.', 'connect'],
      ],
    },
  },
  helpZolta: unsupported('Zolta', 'dashboard'),
  helpMarlix: unsupported('Marlix', 'list'),
  helpQuento: unsupported('Quento', 'dashboard'),
  helpVesk: unsupported('Vesk', 'tiles'),
  helpTessim: unsupported('Tessim', 'grid'),
  helpTrends: unsupported('Trends', 'dashboard'),
};
