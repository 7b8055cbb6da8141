/*
 * Draws an open laptop in two versions, one with an empty browser window and one with a plain
 * green screen. Both lay their screen over the same body, which takes its deck, end and lip
 * colours from the caller.
 */
import lettering from 'generated/tour-lettering.json';
import { box, disc, plate } from 'tour/art/paths';
import type { Rectangle, Shape, TourSymbol } from 'tour/runtime/symbol';

/**
 * Shared by both versions, so one can take the other's place without moving.
 */
const BOUNDS: Rectangle = [-669.9, -377.5, 1339, 769.4];

/** An open laptop from the front, with its screen dark. */
function body(deck: string, ends: string, lip: string): Shape[] {
  // Painted from back to front. The first three boxes shrink slightly, so thin edges of the outer
  // two remain visible. The deck covers the middle of the base and leaves the ends showing, and
  // the notch has to follow the deck or it would vanish under it.
  return [
    { path: box(-545.9, -377.4, 546, 377.5, 36), fill: '#B9BEC4' },
    { path: box(-543.1, -374.6, 543.2, 373.3, 33), fill: '#25272B' },
    { path: box(-540.8, -372.5, 541.1, 335.6, [31, 31, 4, 4]), fill: '#0B0C0E' },
    { path: disc([0, -353], 4), fill: '#2C3138' },
    { path: 'M-668 376.4H667.5Q650 391.8 590 391.8H-590Q-650 391.8 -668 376.4Z', fill: lip },
    { path: plate([-209.5, 389.1], 14.5, 3, 1) + plate([206.5, 389.1], 14.5, 3, 1), fill: '#7A7A7A' },
    { path: box(-669.8, 352.2, 669.1, 377.1, 4), fill: ends },
    { path: box(-610.9, 352.2, 616, 377.1), fill: deck },
    { path: box(-92, 352.2, 92, 364, [0, 0, 11, 11]), fill: lip },
  ];
}

/** With an empty browser window on its screen. */
export const laptop: TourSymbol = {
  nominalBounds: BOUNDS,
  layers: [
    ...body('#3A3C40', '#505358', '#1C1D20'),
    { path: box(-510.4, -266.5, 510.5, 317), fill: '#FFFFFF' },
    { path: box(-510.4, -332.9, 510.5, -266, [10, 10, 0, 0]), fill: '#DFE6EC' },
    ...['#FF3300', '#FFCC00', '#00CC66'].map((fill, index) => ({ path: disc([-483.5 + 29 * index, -301.8], 8), fill })),
    { path: box(-333.4, -317, 333.4, -282, 10), fill: '#FFFFFF' },
    { path: lettering.address[0], fill: '#55595E' },
  ],
};

/**
 * One panel covers the area that the browser's bar and page take up together in the other version,
 * from -332.9 to 317.
 */
export const laptopwithview: TourSymbol = {
  nominalBounds: BOUNDS,
  layers: [
    ...body('#454545', '#5D5D5D', '#2B2B2B'),
    { path: box(-510.4, -332.9, 510.5, 317, [10, 10, 0, 0]), fill: '#CFEBC0' },
  ],
};
