import { range, sum } from 'es-toolkit';
import { bar, box, polyline } from 'tour/art/paths';
import type { Shape, TourSymbol } from 'tour/runtime/symbol';

export const ACCENT = '#0380C2';
/** The frame of `orlanibarsanim` that shows the whole logo. */
export const WHOLE_LOGO = 10;

const BAR_LEFT = -33.6;
const BAR_THICKNESS = 15;
const BARS = [
  { y: -26.9, length: 45 },
  { y: -0.8, length: 67.1 },
  { y: 25.2, length: 30 },
];

/** A stretch of the course that runs through the bars like lines of text, in tenths of it. */
function logoBetween(from: number, to: number): Shape[] {
  const strokes = BARS.map(({ length }) => length - BAR_THICKNESS);
  const tenth = sum(strokes) / WHOLE_LOGO;
  return BARS.flatMap(({ y }, index) => {
    const before = sum(strokes.slice(0, index));
    const start = Math.max(from * tenth - before, 0);
    const end = Math.min(to * tenth - before, strokes[index]);
    const path = bar(BAR_LEFT + start, y, end - start + BAR_THICKNESS, BAR_THICKNESS);
    return end > start ? { path, fill: ACCENT } : [];
  });
}

/** The logo is drawn in over frames 0 to 10, and wiped out along the same course over 11 to 21. */
export const orlanibarsanim: TourSymbol = {
  nominalBounds: [-37, -37, 74, 74],
  duration: 22,
  layers: [
    {
      states: [
        ...range(WHOLE_LOGO + 1).map((drawn) => logoBetween(0, drawn)),
        ...range(WHOLE_LOGO + 1).map((wiped) => logoBetween(wiped, WHOLE_LOGO)),
      ],
    },
  ],
};

const HATCH_LINES = 240;
const HATCH_STEP = 3 / Math.SQRT2;
const HATCH_REACH = 267.6;

const hatch = range(HATCH_LINES).map((index) => {
  const middle = 268.1 + index * HATCH_STEP;
  return polyline([middle - HATCH_REACH, middle + HATCH_REACH], [middle + HATCH_REACH, middle - HATCH_REACH]);
});

const ClipGroup: TourSymbol = {
  nominalBounds: [286.6, 362.5, 472.7, 395.5],
  mask: box(286.7, 362.6, 759.2, 757.9, 113.2),
  layers: [{ path: hatch.join(''), stroke: { color: '#FFFFFF', width: 1 } }],
};

const SQUARE = box(-128.2, -128.2, 128.3, 128.3, 60);

export const iconAppBG: TourSymbol = {
  nominalBounds: [-129, -129, 258, 258],
  layers: [
    { path: SQUARE, fill: { colors: ['#C1E7F7', '#FFFFFF'], from: [-2.3, 131.8], to: [-2.3, -80.2] } },
    { symbol: ClipGroup, x: -0.5, y: 0.1, scale: 0.544, regX: 521.5, regY: 521.5 },
    // Without a rim, the white top of the square is lost on the white stage.
    { path: SQUARE, stroke: { color: '#CFE8F5', width: 1.2 } },
  ],
};
