// Phones and tablets, drawn upright and large, and then placed small with a tinted panel for their screens' content.
import { box, disc, plate, polyline } from 'tour/art/paths';
import type { Paint, Point, Rectangle, Shape, TourSymbol } from 'tour/runtime/symbol';

/**
 * The colours in which one casing shape can be drawn.
 */
interface Finish {
  /**
   * Gradient stops, from the body's top left corner to its bottom right.
   */
  rim: readonly string[];
  face: string;
  /** Of the earpiece and of the edges of buttons and of the screen. */
  trim: string;
}

const LIGHT: Finish = { rim: ['#DFDFDF', '#949494'], face: '#FFFFFF', trim: '#B9BCC0' };
const SILVER: Finish = { rim: ['#D0D3D6', '#9EA2A7'], face: '#E5E7E8', trim: '#B0B4B9' };
const DARK: Finish = { rim: ['#6A6A6A', '#2E2E2E'], face: '#202020', trim: '#585858' };

const RIM_WIDTH = 7;

/** A body with an opening for its screen. */
function casing([x, y, width, height]: Rectangle, radius: number, screen: string, finish: Finish): Shape[] {
  // The corner radius shrinks by as much as the outline moves in, so the curves stay concentric: a
  // radius of 54 becomes 47 inside the rim. The screen's path is added to the outline so that the
  // even-odd rule leaves it as a hole.
  const inset = (by: number) => box(x + by, y + by, x + width - by, y + height - by, radius - by) + screen;
  const rim: Paint = { colors: finish.rim, from: [x, y], to: [x + width, y + height] };
  // The rim's colour fills the whole body first, and the face then covers it up to a 7-wide edge.
  // Both leave the screen open, so a panel drawn beneath the device shows through.
  return [
    { path: inset(0), fill: rim, fillRule: 'evenodd' },
    { path: inset(RIM_WIDTH), fill: finish.face, fillRule: 'evenodd' },
    { path: screen, stroke: { color: finish.trim, width: 3 } },
  ];
}

function camera(center: Point, radius: number): Shape[] {
  // The highlight's gradient has the same centre and radius as its disc, so it runs from pale in
  // the middle to its darker blue exactly at the edge.
  return [
    { path: disc(center, radius), fill: '#3A3D42' },
    { path: disc(center, 0.45 * radius), fill: { colors: ['#BEE7FF', '#2EA7C5'], center, radius: 0.45 * radius } },
  ];
}

function roundButton(center: Point, radius: number): Shape[] {
  return [{ path: disc(center, radius), fill: '#F4F5F6', stroke: { color: SILVER.trim, width: 4 } }];
}

function flatPhone(finish: Finish): TourSymbol {
  // Also the rectangle from which the casing is drawn, so changing it reshapes the phone.
  const nominalBounds: Rectangle = [-184.6, -359.7, 371.2, 719.4];
  return {
    nominalBounds,
    layers: [
      ...casing(nominalBounds, 54, box(-165.1, -298.5, 164.3, 298.2), finish),
      { path: plate([-0.3, -328.9], 84.1, 7.1, 3.5), fill: finish.trim },
      { path: disc([50.1, -328.3], 3.5) + disc([59.6, -328.3], 3.5), fill: finish.trim },
      ...camera([104.7, -328.3], 5.9),
      { path: plate([-0.5, 327.7], 87, 22, 11), stroke: { color: finish.trim, width: 3.8 } },
    ],
  };
}

const phoneandroid = flatPhone(LIGHT);
const phoneandroidblack = flatPhone(DARK);

/**
 * The bounds are wider than the 370-wide casing, to take in the faint outline and the side keys.
 * The keys span -190 to -182 and are drawn before the casing, which starts at -185, so 5 units of
 * them stick out.
 */
const phone: TourSymbol = {
  nominalBounds: [-190, -393.7, 378.4, 786.6],
  layers: [
    { path: plate([0, 0], 370, 780, 58), stroke: { color: 'rgba(0,0,0,0.102)', width: 6 } },
    { path: [-268, -196, -132].map((y) => plate([-186, y], 8, 32, 3)).join(''), fill: SILVER.rim[1] },
    ...casing([-185, -390, 370, 780], 58, plate([0, 0], 313.3, 554.8), SILVER),
    ...camera([0, -348.8], 7.5),
    { path: plate([0, -320], 61.2, 7.7, 3.8) + disc([-49.6, -320], 4.4), fill: '#55595E' },
    ...roundButton([0, 334], 32),
  ],
};

const ipad: TourSymbol = {
  nominalBounds: [-484.9, -627.9, 966.9, 1254],
  layers: [
    ...casing([-484.9, -627.9, 966.9, 1254], 64, box(-381.3, -518.4, 384.8, 503.1), SILVER),
    ...camera([-1.8, -572.8], 8.5),
    ...roundButton([-0.2, 567], 26.5),
  ],
};

/**
 * A symbol of its own for each part of the camera, so that its instance can carry a shadow.
 */
const cameraPiece = (radius: number, fill: string): TourSymbol => ({
  nominalBounds: [-radius, -radius, 2 * radius, 2 * radius],
  layers: [{ path: disc([0, 0], radius), fill }],
});

/**
 * Shared by both camera parts, to keep them concentric.
 */
const TABLET_CAMERA = { x: 182.1, y: -731 };
const CAMERA_SHADOW = 'rgba(0,0,0,0.749)';
/**
 * Drawn twice: in black, then as a translucent white sheen that fades out towards the middle. It
 * is 14 smaller than the body on each side, which leaves the rim.
 */
const TABLET_FACE = plate([0, -115.4], 815, 1454, 62);
/**
 * The middle key's outline is closed with a Z, while the first stays an open arrow. Joined, the
 * three take one stroke.
 */
const NAVIGATION_KEYS = [
  polyline([-144, 411], [-160, 422], [-144, 433]),
  `${polyline([-18, 433], [-18, 420], [0, 411], [18, 420], [18, 433])}Z`,
  box(135, 412, 169, 433, 3),
];

/**
 * Unlike the casings, this body has no opening. Its face is opaque, so a screen panel has to be
 * drawn over it.
 */
const tablet: TourSymbol = {
  nominalBounds: [-421.5, -856.4, 843, 1482],
  layers: [
    {
      path: plate([0, -115.4], 843, 1482, 76),
      fill: { colors: ['#7C7C7C', '#000000'], from: [-421, -856], to: [421, 625] },
    },
    { path: TABLET_FACE, fill: '#000000' },
    { path: box(-356.4, -681.3, 355.5, 451.6), stroke: { color: '#262626', width: 2 } },
    {
      path: TABLET_FACE,
      fill: { colors: ['rgba(255,255,255,0.298)', 'rgba(255,255,255,0)'], from: [-407, -842], to: [0, -115] },
    },
    { symbol: cameraPiece(12, '#262626'), ...TABLET_CAMERA, shadow: { color: CAMERA_SHADOW, blur: 9 } },
    { symbol: cameraPiece(6, '#130D53'), ...TABLET_CAMERA, shadow: { color: CAMERA_SHADOW, blur: 12 } },
    { path: NAVIGATION_KEYS.join(''), stroke: { color: '#A4A4A4', width: 5 } },
  ],
};

/** A quarter turn and a mirror image: the top points right. */
const ON_ITS_SIDE = { skewX: 90, skewY: -90 };

/**
 * The panel comes first and shows through the opening. Scaled and turned, the opening spans about
 * -129 to 126 across, and the panel -138.2 to 136.7, so its edges stay hidden behind the face.
 */
export const devices02: TourSymbol = {
  nominalBounds: [-156.7, -120.8, 313.5, 241.8],
  layers: [
    { path: box(-138.2, -104.4, 136.7, 104.7), fill: '#FFE8F1' },
    { symbol: ipad, y: 0.1, scale: 0.25, rotation: -90, regX: -1.6, regY: -1 },
  ],
};

/**
 * The bounds are those of the turned phone at a quarter of its size: 719.4 becomes 179.9 across,
 * and 371.2 becomes 92.8 down.
 */
export const devices03: TourSymbol = {
  nominalBounds: [-90, -45.6, 179.9, 92.8],
  layers: [
    { path: box(-80.5, -41.4, 76.6, 44.3), fill: '#EDE7FA' },
    { symbol: phoneandroidblack, y: 1.2, scale: 0.25, ...ON_ITS_SIDE, regX: -0.8, regY: -0.4 },
  ],
};

export const devices05: TourSymbol = {
  nominalBounds: [-47.3, -98.3, 94.6, 196.6],
  layers: [
    { path: box(-42.4, -76, 41.5, 72.9), fill: '#D8F0FC' },
    { symbol: phone, y: 0.1, scale: 0.25, regX: -0.8, regY: -0.4 },
  ],
};

export const devices06: TourSymbol = {
  nominalBounds: [-56.5, -97.9, 111.4, 215.8],
  layers: [
    { path: box(-51.1, -80, 49, 100), fill: '#F6EED7' },
    { symbol: phoneandroidblack, x: -1.3, y: 9.9, scale: 0.3, regX: -0.7, regY: -0.4 },
  ],
};

/**
 * The panel follows the tablet, which would otherwise cover it. It ends at 118.7, just above the
 * navigation keys, which land at about 123 to 128 after scaling.
 */
export const devices07: TourSymbol = {
  nominalBounds: [-98.2, -173.2, 197.1, 346.5],
  layers: [
    { symbol: tablet, y: 26.7, scale: 0.234, regX: -1.7, regY: -1.1 },
    { path: box(-83.3, -132, 83.4, 118.7), fill: '#FFEEDC' },
  ],
};

/**
 * The same turn at a scale of 0.3, so the bounds are those of the upright phone in devices06 with
 * width and height exchanged.
 */
export const devices08: TourSymbol = {
  nominalBounds: [-108, -53.8, 215.8, 111.4],
  layers: [
    { path: box(-92.2, -49.9, 90.2, 53), fill: '#E3DCF4' },
    { symbol: phoneandroid, y: 2.4, scale: 0.3, ...ON_ITS_SIDE, regX: -0.8, regY: -0.4 },
  ],
};
