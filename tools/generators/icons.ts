// Makes the icon font and the sheet of its classes from the icon table.
import { mkdirSync, writeFileSync } from 'node:fs';
import opentype from 'opentype.js';
import svgpath from 'svgpath';
import { ICONS } from '../icons/icon-table.ts';
import { BOX, type Outline, outlineOf } from '../icons/pictures.ts';

const FAMILY = 'Brenic Icons Thin';
const FOLDER = new URL('../../src/generated/', import.meta.url);

const UNITS_PER_EM = 1024;
/** An icon fills the em square, an eighth of it below the baseline. */
const ASCENDER = 896;
const SCALE = UNITS_PER_EM / BOX;
/** Private-use code points from here on go to the icons that ask for no character. */
const FIRST_FREE_CODE_POINT = 0xe700;

export async function generate(): Promise<void> {
  const icons = Object.entries(ICONS).map(([name, row], index) => {
    const [picture, character] = typeof row === 'string' ? [row] : row;
    return { name, picture, codePoint: character?.codePointAt(0) ?? FIRST_FREE_CODE_POINT + index };
  });

  const font = new opentype.Font({
    familyName: FAMILY,
    styleName: 'Regular',
    unitsPerEm: UNITS_PER_EM,
    ascender: ASCENDER,
    descender: ASCENDER - UNITS_PER_EM,
    glyphs: [
      new opentype.Glyph({ name: '.notdef', advanceWidth: UNITS_PER_EM, path: new opentype.Path() }),
      ...icons.map(({ name, picture, codePoint }) => toGlyph(name, codePoint, outlineOf(picture))),
    ],
  });

  const sheet = [
    `@font-face { font-family: "${FAMILY}"; src: url("./icons.otf"); font-display: block; }`,
    ':root {',
    ...icons.map(({ name, codePoint }) => `  --icon-${name}: "\\${codePoint.toString(16)}";`),
    '}',
    ...icons.map(({ name }) => `.${name}-icon { --icon: var(--icon-${name}); }`),
  ];

  // The font names the time at which it is written. With the true one, each build would be news to every browser.
  const { getTime } = Date.prototype;
  Date.prototype.getTime = () => 0;
  const bytes = new Uint8Array(font.toArrayBuffer());
  Date.prototype.getTime = getTime;

  mkdirSync(FOLDER, { recursive: true });
  writeFileSync(new URL('icons.otf', FOLDER), bytes);
  writeFileSync(new URL('icons.css', FOLDER), `${sheet.join('\n')}\n`);
}

function toGlyph(name: string, unicode: number, outline: Outline): opentype.Glyph {
  const path = new opentype.Path();
  svgpath(outline.path)
    .abs()
    .unarc()
    .unshort()
    .matrix([SCALE, 0, 0, -SCALE, 0, ASCENDER])
    .round(0)
    .iterate((segment, _index, x, y) => {
      if (segment[0] === 'M') path.moveTo(segment[1], segment[2]);
      else if (segment[0] === 'L') path.lineTo(segment[1], segment[2]);
      else if (segment[0] === 'H') path.lineTo(segment[1], y);
      else if (segment[0] === 'V') path.lineTo(x, segment[1]);
      else if (segment[0] === 'Q') path.quadTo(segment[1], segment[2], segment[3], segment[4]);
      else if (segment[0] === 'C') path.curveTo(segment[1], segment[2], segment[3], segment[4], segment[5], segment[6]);
      else path.close();
    });
  return new opentype.Glyph({ name, unicode, advanceWidth: Math.round(outline.width * SCALE), path });
}
