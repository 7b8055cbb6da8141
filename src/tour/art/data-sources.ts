// Pictograms of the places that data comes from. They show kinds of source, and nobody's mark.
import lettering from 'generated/tour-lettering.json';
import { laptopAnim } from 'tour/art/laptop-animation';
import { bar, box, disc, plate } from 'tour/art/paths';
import type { Paint, Shape, TourSymbol } from 'tour/runtime/symbol';

/**
 * For the solid marks on coloured grounds. The spreadsheet's lower rows spell out the same white
 * with an alpha of 99 hex, which is 60 percent, so a change here would not reach them.
 */
const WHITE = '#FFFFFF';

/**
 * A vertical gradient centred on the symbol's origin, not on the shape that it fills. With a reach
 * of half the height it spans a centred shape exactly: 50 for the cloud's 100-high plate. The two
 * servers share a reach of 40, so the upper one, from -36 to -1, shows the lighter half and the
 * lower one, from 5 to 40, the darker. The folder's front starts at -38 with a reach of 98, so its
 * top edge is already about 31 percent of the way to the second colour.
 */
const shaded = (top: string, bottom: string, reach: number): Paint => ({
  colors: [top, bottom],
  from: [0, -reach],
  to: [0, reach],
});

/** A sheet of paper with its corner turned down. */
function page(fill: Paint, flap: string): Shape[] {
  // The sheet is 70 by 86 around the origin, with its top right corner cut off from (14, -43) to
  // (35, -22). The flap repeats that cut as its long side and folds inwards to a rounded corner
  // near (14, -22), so it lies on the sheet and has to be drawn after it. Move the cut in one path
  // and the other must follow. Callers put these two shapes first and their own marks on top.
  return [
    { path: 'M-27 -43H14L35 -22V35A8 8 0 0 1 27 43H-27A8 8 0 0 1 -35 35V-35A8 8 0 0 1 -27 -43Z', fill },
    { path: 'M14 -43L35 -22H20A6 6 0 0 1 14 -28Z', fill: flap },
  ];
}

/** Cloud storage. */
export const logoiCloud: TourSymbol = {
  nominalBounds: [-50, -50, 100, 100],
  layers: [
    { path: plate([0, 0], 100, 100, 24), fill: shaded('#4CC2FF', '#1488E0', 50) },
    { path: bar(-33, 7, 66, 26) + disc([-9, -3], 13) + disc([7, -4], 18), fill: WHITE },
  ],
};

/** Servers. */
export const logowindowsD: TourSymbol = {
  nominalBounds: [-60.4, -36, 125.1, 76],
  layers: [-18.5, 22.5].flatMap((y) => [
    { path: plate([2, y], 108, 35, 10), fill: shaded('#4A6FA8', '#27416E', 40) },
    { path: bar(-39, y, 42, 6), fill: '#B9CDEB' },
    { path: disc([26, y], 4), fill: '#B9CDEB' },
    { path: disc([40, y], 4), fill: '#5FE3A1' },
  ]),
};

/** A shared folder. */
export const logogoogledrive: TourSymbol = {
  nominalBounds: [-120.1, -104.3, 240.3, 208.6],
  layers: [
    { path: 'M-120 0V-78Q-120 -98 -100 -98H-42Q-32 -98 -25 -90L-8 -72H100Q120 -72 120 -52V0Z', fill: '#E9A017' },
    { path: box(-100, -56, 100, 0, 8), fill: '#FFF8E6' },
    { path: box(-120, -38, 120, 98, 20), fill: shaded('#FFDB70', '#FBB92E', 98) },
  ],
};

/** A report. */
export const logogDocs: TourSymbol = {
  nominalBounds: [-35, -43, 70, 86],
  layers: [
    ...page(shaded('#9B8CF7', '#6C5CDB', 43), '#D3CCFC'),
    { path: bar(-21, -7, 42, 6) + bar(-21, 7, 42, 6) + bar(-21, 21, 26, 6), fill: WHITE },
  ],
};

/** A spreadsheet. */
export const logoexcel: TourSymbol = {
  nominalBounds: [-55, -53.7, 110, 107.5],
  layers: [
    { path: plate([0, 0], 110, 104, 18), fill: shaded('#45CE86', '#1B9E5E', 52) },
    ...[-29, -10, 9, 28].map((y, row) => ({
      path: [-29, 0, 29].map((x) => plate([x, y + 0.5], 25, 14, 3)).join(''),
      fill: row === 0 ? WHITE : '#FFFFFF99',
    })),
  ],
};

/** An archive. */
export const logoDropBox: TourSymbol = {
  nominalBounds: [-95, -89.1, 190.2, 177.4],
  layers: [
    { path: box(-83, -40, 83, 84, [0, 0, 22, 22]), fill: shaded('#FF9F5A', '#EE6F24', 84) },
    { path: box(-83, -40, 83, -24), fill: '#DD6420' },
    { path: box(-95, -84, 95, -34, 14), fill: '#FFB379' },
    { path: bar(-32, 8, 64, 18), fill: WHITE },
  ],
};

/** A database. */
export const logoDB: TourSymbol = {
  nominalBounds: [-31.4, -33.7, 62.9, 67.4],
  layers: [
    { path: 'M-31 -23V23A31 10.5 0 0 0 31 23V-23Z', fill: shaded('#F7708F', '#DB2D57', 33) },
    { path: 'M-31 -8A31 10.5 0 0 0 31 -8M-31 7.5A31 10.5 0 0 0 31 7.5', stroke: { color: WHITE, width: 2.2 } },
    { path: 'M-31 -23A31 10.5 0 0 0 31 -23A31 10.5 0 0 0 -31 -23Z', fill: '#FFB3C4' },
  ],
};

/** A file of comma-separated values. */
export const logoCSV: TourSymbol = {
  nominalBounds: [-42.7, -43, 77.7, 86],
  layers: [
    ...page(shaded('#E9EDF2', '#D3DAE3', 43), '#B6C0CC'),
    { path: box(-35, -7, 21, 20.5, [0, 6, 6, 0]), fill: '#B6C0CC' },
    { path: box(-42.7, -10.2, 19.3, 17.8, 5), fill: '#1C8FD6' },
    { path: lettering.csv[0], fill: WHITE },
  ],
};

/** A web service. */
export const logobox: TourSymbol = {
  nominalBounds: [-141.8, -78.2, 283.7, 156.5],
  layers: [
    { path: plate([0, 0], 264, 156, 38), fill: shaded('#2FC7C0', '#0C9299', 78) },
    { path: lettering.api[0], fill: WHITE },
  ],
};

/**
 * Rows are 17.4 apart and 8.5 thick, which leaves gaps of 8.9. A top of -47.1 with four lengths
 * puts them at -47.1, -29.7, -12.3 and 5.1. The result is one path string, so two blocks can be
 * joined and filled together.
 */
const listLines = (left: number, top: number, lengths: number[]) =>
  lengths.map((length, row) => bar(left, top + row * 17.4, length, 8.5)).join('');

/** A business application, on a small laptop. */
export const logosf: TourSymbol = {
  nominalBounds: [-205.3, -109.4, 392.4, 225.4],
  layers: [
    { symbol: laptopAnim, x: -9, y: 3.4, scale: 0.293 },
    { path: listLines(-141.7, -47.1, [135, 96, 118, 72]) + listLines(16.4, 22.6, [114, 80, 100, 62]), fill: '#E8E8E8' },
  ],
};
