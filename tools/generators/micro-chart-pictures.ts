// Makes the trend icons and the badge of micro charts. They are white, because the app tints them.
import { mkdirSync, writeFileSync } from 'node:fs';
import { crc32, deflateSync } from 'node:zlib';
import { clamp } from 'es-toolkit';

const FOLDER = new URL('../../public/image/veveravod/client/micro-chart/', import.meta.url);
const RATIOS = [1, 2, 3];

type Point = readonly [x: number, y: number];
/** How far a point lies outside a shape; negative inside it. */
type Shape = (point: Point) => number;

interface Picture {
  size: Point;
  shape: Shape;
}

const ICON_SIZE: Point = [26, 26];
const BADGE_SIZE: Point = [52, 23];
const ICON_STROKE = 2.4;
const BADGE_STROKE = 1;
const BADGE_RADIUS = 6;

/** Round-ended strokes through the given points. */
function strokes(...lines: Point[][]): Shape {
  const segments = lines.flatMap((line) => line.slice(1).map((to, index) => [line[index], to]));
  return ([x, y]) => {
    const distances = segments.map(([[x0, y0], [x1, y1]]) => {
      const [dx, dy] = [x1 - x0, y1 - y0];
      const along = clamp(((x - x0) * dx + (y - y0) * dy) / (dx * dx + dy * dy), 0, 1);
      return Math.hypot(x - x0 - along * dx, y - y0 - along * dy);
    });
    return Math.min(...distances) - ICON_STROKE / 2;
  };
}

const arrowUp = strokes(
  [
    [13, 19.5],
    [13, 6.5],
  ],
  [
    [7.5, 12],
    [13, 6.5],
    [18.5, 12],
  ],
);

const badgeOutline: Shape = (point) => {
  const [dx, dy] = point.map((at, axis) => Math.abs(at - BADGE_SIZE[axis] / 2) - BADGE_SIZE[axis] / 2 + BADGE_RADIUS);
  const outside = Math.hypot(Math.max(dx, 0), Math.max(dy, 0)) + Math.min(Math.max(dx, dy), 0) - BADGE_RADIUS;
  return Math.abs(outside + BADGE_STROKE / 2) - BADGE_STROKE / 2;
};

const PICTURES: Record<string, Picture> = {
  MicrochartAlertIconUp: { size: ICON_SIZE, shape: arrowUp },
  MicrochartAlertIconDown: { size: ICON_SIZE, shape: ([x, y]) => arrowUp([x, ICON_SIZE[1] - y]) },
  MicrochartAlertIconNeutral: {
    size: ICON_SIZE,
    shape: strokes([
      [8, 13],
      [18, 13],
    ]),
  },
  MicrochartTrendBG: { size: BADGE_SIZE, shape: badgeOutline },
};

export function generate(): void {
  mkdirSync(FOLDER, { recursive: true });
  for (const [name, picture] of Object.entries(PICTURES)) {
    for (const ratio of RATIOS) {
      writeFileSync(new URL(`${name}${ratio > 1 ? `@${ratio}x` : ''}.png`, FOLDER), toPng(picture, ratio));
    }
  }
}

const PNG_SIGNATURE = Buffer.from('89504e470d0a1a0a', 'hex');
/** Eight bits of grey and eight of alpha, with the standard compression and filters, not interlaced. */
const PNG_FORMAT = Buffer.from([8, 4, 0, 0, 0]);
const NO_FILTER = 0;
const FULL = 255;

function toPng({ size, shape }: Picture, ratio: number): Buffer {
  const [width, height] = size.map((length) => length * ratio);
  const bytes: number[] = [];
  for (let y = 0; y < height; y++) {
    bytes.push(NO_FILTER);
    for (let x = 0; x < width; x++) {
      const coverage = 0.5 - shape([(x + 0.5) / ratio, (y + 0.5) / ratio]) * ratio;
      bytes.push(FULL, Math.round(FULL * clamp(coverage, 0, 1)));
    }
  }
  return Buffer.concat([
    PNG_SIGNATURE,
    chunk('IHDR', Buffer.concat([uint32(width), uint32(height), PNG_FORMAT])),
    chunk('IDAT', deflateSync(Buffer.from(bytes))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type), data]);
  return Buffer.concat([uint32(data.length), body, uint32(crc32(body))]);
}

function uint32(value: number): Buffer {
  const buffer = Buffer.alloc(4);
  buffer.writeUInt32BE(value);
  return buffer;
}
