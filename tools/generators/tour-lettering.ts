// Outlines the tour's words in Inter.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { mapValues, memoize } from 'es-toolkit';
import opentype from 'opentype.js';
import svgpath from 'svgpath';
import { LETTERING, type Lettering, type Weight } from '../../src/tour/art/lettering.ts';

const FOLDER = new URL('../../src/generated/', import.meta.url);

/** Texts are set at this size, and then scaled. */
const EM = 1000;
const LINE_HEIGHT = 1.24 * EM;
/** Inter is spaced for small print. */
const TRACKING = -0.018 * EM;

const { resolve } = createRequire(import.meta.url);

const inter = memoize((weight: Weight) => {
  const file = readFileSync(resolve(`@fontsource/inter/files/inter-latin-${weight}-normal.woff`));
  return opentype.parse(Uint8Array.from(file).buffer);
});

export async function generate(): Promise<void> {
  mkdirSync(FOLDER, { recursive: true });
  writeFileSync(new URL('tour-lettering.json', FOLDER), JSON.stringify(mapValues(LETTERING, outline)));
}

/** The path data of each group. */
function outline({ text, weights, box: [x, y, width, height], size = EM, align }: Lettering): string[] {
  const groups = weights.map(() => new opentype.Path());
  for (const [row, line] of text.split('\n').entries()) {
    const { letters, advance } = setLine(line, weights);
    for (const { glyph, group, offset } of letters) {
      groups[group].extend(glyph.getPath(offset - advance / 2, row * LINE_HEIGHT, EM));
    }
  }

  const whole = new opentype.Path();
  for (const group of groups) whole.extend(group);
  const { x1, y1, x2, y2 } = whole.getBoundingBox();
  const scale = Math.min(size / EM, width / (x2 - x1), height / (y2 - y1));
  const indent = align === 'left' ? 0 : (width - (x2 - x1) * scale) / 2;
  const drop = (height - (y2 - y1) * scale) / 2;
  return groups.map((group) =>
    svgpath(group.toPathData(0))
      .translate(-x1, -y1)
      .scale(scale)
      .translate(x + indent, y + drop)
      .rel()
      .round(1)
      .toString(),
  );
}

function setLine(line: string, weights: Weight[]) {
  const letters: { glyph: opentype.Glyph; group: number; offset: number }[] = [];
  let advance = 0;
  for (const [group, words] of line.split('|').entries()) {
    const font = inter(weights[group]);
    const glyphs = Array.from(words, (character) => font.charToGlyph(character));
    for (const [index, glyph] of glyphs.entries()) {
      letters.push({ glyph, group, offset: advance });
      const kerning = index + 1 < glyphs.length ? font.getKerningValue(glyph, glyphs[index + 1]) : 0;
      advance += (((glyph.advanceWidth ?? 0) + kerning) * EM) / font.unitsPerEm + TRACKING;
    }
  }
  return { letters, advance };
}
