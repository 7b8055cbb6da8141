// One icon for each view type: a picture in shades of white on a tile. The types that the app opens have the hues of
// their icons in the library (css/library/view-type-icon.css).
import { arc, bar, box, columns, disc, plate, polar, polyline, sector } from 'tour/art/paths';
import type { Shape, TourSymbol } from 'tour/runtime/symbol';

type Hue = readonly [top: string, bottom: string];

const TILE = plate([0, 0], 224, 196, 40);

/** White at an opacity. */
const white = (path: string, alpha = 1): Shape => ({ path, fill: `rgb(255 255 255 / ${alpha})` });
const line = (path: string, width: number, alpha = 1): Shape => ({
  path,
  stroke: { color: `rgb(255 255 255 / ${alpha})`, width },
});

function icon([top, bottom]: Hue, picture: Shape[], outline = TILE): TourSymbol {
  return {
    nominalBounds: [-112, -98, 224, 196],
    mask: outline,
    layers: [{ path: outline, fill: { colors: [top, bottom], from: [-36, -98], to: [36, 98] } }, ...picture],
  };
}

/** Bars in a V, over a band and a panel of columns. */
const iconViewVesk = icon(
  ['#4CC4FF', '#1A9FF0'],
  [
    white(columns(-86, 86, -2, [68, 60, 52, 44, 36, 28, 20, 12, 12, 20, 28, 36, 44, 52, 60, 68], 4)),
    white(box(-112, 12, 112, 42), 0.28),
    white(bar(-86, 27, 104, 10)),
    white(columns(-86, 86, 82, [26, 16, 22, 12], 10), 0.7),
  ],
);

/** Four panels, each with another chart. */
const iconViewRoven = icon(
  ['#2EA7E8', '#036FB8'],
  [
    white(box(-112, -98, 0, 0) + box(0, 0, 112, 98), 0.14),
    white(columns(-88, -18, -18, [20, 32, 26, 42, 34, 48, 56], 4)),
    white(polyline([18, -18], [18, -44], [38, -66], [60, -52], [88, -74], [88, -18]), 0.45),
    white(polyline([18, -18], [18, -28], [42, -44], [62, -32], [88, -48], [88, -18])),
    line(disc([-53, 47], 23), 14, 0.45),
    line(arc([-53, 47], 23, -80, 140), 14),
    white(bar(18, 34, 70, 16)),
    white(bar(18, 60, 44, 16), 0.6),
  ],
);

/** Three stacked sheets, each with a gauge. */
const iconViewMarlix = icon(
  ['#7FDB48', '#4DB51B'],
  [
    { y: -34, reach: 58, radius: 22, alpha: 0.22 },
    { y: 14, reach: 73, radius: 29, alpha: 0.3 },
    { y: 76, reach: 88, radius: 42, alpha: 0.38 },
  ].flatMap(({ y, reach, radius, alpha }) => [
    white(box(-reach, y - radius - 15, reach, y, [10, 10, 4, 4]), alpha),
    white(sector([0, y], radius, 180, 360), 0.5),
    white(sector([0, y], radius, 180, 300)),
  ]),
);

/** Two list rows, each with a micro chart and a chevron. */
const iconViewDorvan = icon(
  ['#2FC0A4', '#0A8A80'],
  [
    white(box(-112, -98, 112, 0), 0.14),
    white(columns(-86, 44, -22, [18, 26, 22, 34, 30, 42, 36, 28, 38, 46, 50], 5), 0.9),
    white(columns(-86, 44, 70, [48, 40, 44, 32, 36, 24, 30, 20, 26, 34, 28], 5), 0.9),
    ...[-46, 46].map((y) => line(polyline([70, y - 15], [85, y], [70, y + 15]), 8)),
  ],
);

/** Nine tiles, the middle one in focus. */
const iconViewTessim = icon(
  ['#6CDB1E', '#3FAE00'],
  [
    ...[0.4, 0.55, 0.75, 0.65, 0, 0.55, 0.3, 0.55, 0.75].map((alpha, index) =>
      white(plate([((index % 3) - 1) * 60, (Math.floor(index / 3) - 1) * 52], 52, 44, 10), alpha),
    ),
    line(plate([0, 0], 46, 38, 8), 6),
    white(plate([0, 0], 24, 16, 3)),
  ],
);

/** Four rows with two bars each. */
const iconViewGravo = icon(
  ['#F07A9B', '#CB3D6E'],
  [
    white(box(-112, -98, 112, -45) + box(-112, 0, 112, 45), 0.14),
    ...[112, 78, 96, 56].flatMap((length, row) => [
      white(bar(-86, row * 45 - 67.5, 42, 14), 0.55),
      white(bar(-28, row * 45 - 67.5, length, 14)),
    ]),
  ],
);

/** A rising line. */
const iconView_novar = icon(
  ['#FBCB2E', '#EFA900'],
  [
    white(
      polyline([-112, 98], [-112, 62], [-54, 34], [-30, 0], [-6, 18], [22, -26], [40, -14], [112, -98], [112, 98]),
      0.2,
    ),
    line(polyline([-98, 55], [-92, 52]) + polyline([-77, 45], [-71, 42]), 9, 0.7),
    line(polyline([-56, 35], [-30, 0], [-6, 18], [22, -26], [40, -14], [78, -58]), 11),
    line(polyline([50, -58], [79, -59], [81, -30]), 11),
  ],
);

/** A pie beside a peaked area. */
const iconViewQuento = icon(
  ['#958BA9', '#6A5F80'],
  [
    white(box(0, -98, 112, 98), 0.14),
    white(disc([-55, 0], 39), 0.45),
    white(sector([-55, 0], 39, -90, 20)),
    white(polyline([16, 39], [16, 12], [32, -12], [44, 4], [62, -42], [78, 0], [94, -14], [94, 39]), 0.9),
  ],
);

/** Four bands, one for each level. */
const iconViewStravel = icon(
  ['#8B83F2', '#5A4FCF'],
  [
    ...[-45, 0, 45].map((bottom) => white(box(-112, -98, 112, bottom), 0.13)),
    ...[136, 104, 120, 84].map((length, row) =>
      white(disc([-76, row * 45 - 67.5], 10) + bar(-52, row * 45 - 67.5, length, 12)),
    ),
  ],
);

/** A pie. */
const iconViewZolta = icon(
  ['#F472A6', '#E64587'],
  [
    white(sector([0, 0], 99, 246, 270), 0.78),
    white(sector([0, 0], 99, 190, 246), 0.4),
    line([190, 246, 270].map((angle) => polyline([0, 0], polar([0, 0], 99, angle))).join(''), 4),
  ],
  disc([0, 0], 98),
);

/** An indicator's board, over a row of tiles. */
const iconViewKirvo = icon(
  ['#F9AB3E', '#E4701A'],
  [
    line(polyline([-66, -6], [-66, -64]) + polyline([-85, -46], [-66, -66], [-47, -46]), 11),
    white(columns(-28, 88, 0, [16, 24, 20, 30, 38, 34, 44, 52, 48, 60, 70], 4), 0.85),
    ...[0.4, 0.75, 0.4].map((alpha, index) => white(plate([(index - 1) * 61, 49], 54, 50, 10), alpha)),
  ],
);

export const icons = {
  iconViewVesk,
  iconViewRoven,
  iconViewMarlix,
  iconViewDorvan,
  iconViewTessim,
  iconViewGravo,
  iconView_novar,
  iconViewQuento,
  iconViewStravel,
  iconViewZolta,
  iconViewKirvo,
};

export type IconName = keyof typeof icons;
