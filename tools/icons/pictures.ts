import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import opentype from 'opentype.js';
import svgpath from 'svgpath';
import type { Picture } from './icon-table.ts';

/** SVG path data in a box `BOX` high, with y pointing down. */
export interface Outline {
  path: string;
  width: number;
}

export const BOX = 256;

const { resolve } = createRequire(import.meta.url);

/** The logo's three bars, top to bottom, and the square that they fill. */
const LOGO = { lengths: [45, 67.1, 30], thickness: 15, pitch: 26.05, side: 67.1 };

export function outlineOf(picture: Picture): Outline {
  if (picture === 'logo') return { path: logo(40, 40, 176), width: BOX };
  return picture === 'wordmark' ? wordmark() : phosphorIcon(picture);
}

function phosphorIcon(name: string): Outline {
  const weight = /-(thin|light|bold|fill)$/.exec(name)?.[1] ?? 'regular';
  const svg = readFileSync(resolve(`@phosphor-icons/core/${weight}/${name}.svg`), 'utf8');
  const paths = Array.from(svg.matchAll(/ d="([^"]+)"/g), ([, path]) => svgpath(path).abs().toString());
  return { path: paths.join(''), width: BOX };
}

function logo(x: number, y: number, side: number): string {
  const { lengths, thickness, pitch } = LOGO;
  const radius = thickness / 2;
  const end = (dy: number) => `a${radius},${radius} 0 0 1 0,${dy}`;
  const bars = lengths.map((length, row) => {
    const straight = length - thickness;
    return `M${radius},${row * pitch}h${straight}${end(thickness)}h${-straight}${end(-thickness)}z`;
  });
  return svgpath(bars.join(''))
    .abs()
    .scale(side / LOGO.side)
    .translate(x, y)
    .toString();
}

/** The logo, and the name in Inter with capitals as high as the logo. */
function wordmark(): Outline {
  const file = readFileSync(resolve('@fontsource/inter/files/inter-latin-600-normal.woff'));
  const font = opentype.parse(Uint8Array.from(file).buffer);
  const [top, height, gap, fontSize] = [52, 152, 52, 208];

  let path = logo(0, top, height);
  let x = height + gap;
  for (const letter of 'Orlani') {
    const glyph = font.charToGlyph(letter);
    path += glyph.getPath(x, top + height, fontSize).toPathData(2);
    x += ((glyph.advanceWidth ?? 0) * fontSize) / font.unitsPerEm;
  }
  return { path, width: x };
}
