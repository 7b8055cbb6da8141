// All the words of the tour, and their places. They are outlined at build time, so in English the page needs no font.

export type Weight = 300 | 400 | 500 | 600 | 700;

export interface Lettering {
  /** Lines are divided by "\n". In a single line, "|" divides groups that get an outline each. */
  text: string;
  /** One for each group. */
  weights: Weight[];
  /** The text is set as large as fits into this, and centred in it. */
  box: [x: number, y: number, width: number, height: number];
  /** A limit to the font size, which keeps related texts alike. */
  size?: number;
  align?: 'left';
}

const COPY = { weights: [400], size: 59 } satisfies Partial<Lettering>;
const BUTTON_LABEL = { weights: [600], size: 62, align: 'left' } satisfies Partial<Lettering>;

export const LETTERING: Record<string, Lettering> = {
  screen1copy1: { text: 'Meet |Orlani', weights: [300, 600], box: [-486.5, -93.5, 822.9, 86.3] },
  screen1copy2: {
    ...COPY,
    text: 'Your business at a glance,\nanywhere, even offline.',
    box: [-373.5, -67.1, 746.5, 135.8],
  },
  screen2copy1: { ...COPY, text: 'Your company’s data,\nright on your device', box: [-310.8, -83.8, 621.6, 134.1] },
  screen3copy1: {
    ...COPY,
    text: 'Explore it in dashboards,\nscorecards, grids and lists',
    box: [-358.2, -69.8, 716.7, 134.1],
  },
  screen4copy1: { ...COPY, text: 'Your team publishes the views', box: [-466.5, -23.5, 929.4, 63.7] },
  screen5copy1: {
    ...COPY,
    text: 'Orlani keeps them up to date\non all of your devices',
    box: [-454.8, -71.4, 914.7, 137.1],
  },
  caption: { text: 'PUBLISH', weights: [500], size: 61.5, box: [-140, -26.1, 280, 52.3] },
  address: { text: 'analytics.company.example', weights: [400], box: [-202.1, -311, 400, 24] },
  getStarted: { ...BUTTON_LABEL, text: 'Get Started', box: [-306, -30, 470, 60] },
  samples: { ...BUTTON_LABEL, text: 'View Samples', box: [-306, -26, 470, 64] },
  csv: { text: 'CSV', weights: [700], box: [-35, -5, 46, 17.5] },
  api: { text: '{ API }', weights: [600], box: [-92, -38, 184, 76] },
};
