import { crc32, deflateSync } from 'node:zlib';
import { clamp } from 'es-toolkit';
import { strToU8, zipSync } from 'fflate';

/** Each series as its light and its deep shade. */
const SERIES = [
  ['#14A39A', '#0B6B65'],
  ['#F2A03D', '#B86A0E'],
  ['#4F7BE8', '#2B4DA8'],
  ['#E5607A', '#A62F49'],
  ['#8F6BD9', '#5C3CA0'],
  ['#7DB343', '#4E7A22'],
  ['#3BB4E0', '#1A7A9E'],
  ['#C98A5E', '#8C5630'],
  ['#D473C4', '#973D88'],
  ['#7C8796', '#4B5461'],
];

const THEME = {
  version: '1.0',
  skin: 'white',
  palette: { dataColor: '#14A39A', toolbarColor: '#0B3B45', negativeDataColor: '#E0483C' },
  chartPaletteDefault: 'harbor',
  chartPalettes: [
    {
      id: 'harbor',
      name: { en_US: 'Harbor' },
      seriesPalettes: SERIES.map(([light, deep]) => ({
        positiveMinValue: light,
        positiveMaxValue: deep,
        negativeMinValue: light,
        negativeMaxValue: deep,
        lineValue: light,
        labelValue: light,
      })),
    },
  ],
};

const LOGO_SIZE = 240;
const LOGO_RGB = [0x14, 0xa3, 0x9a];

/** How far a point lies inside the logo, in pixels: a disc crossed by three waves. */
function logoDepth(x: number, y: number): number {
  const radius = LOGO_SIZE / 2;
  const swell = 7 * Math.sin(x / 15);
  const toWaves = [-38, 0, 38].map((offset) => Math.abs(y - radius - offset - swell) - 7);
  const toWaveEnds = Math.abs(x - radius) - 76;
  return Math.min(radius - 1 - Math.hypot(x - radius, y - radius), Math.max(Math.min(...toWaves), toWaveEnds));
}

function pngChunk(type: string, data: Buffer): Buffer {
  const chunk = Buffer.concat([Buffer.alloc(4), Buffer.from(type), data, Buffer.alloc(4)]);
  chunk.writeUInt32BE(data.length);
  chunk.writeUInt32BE(crc32(chunk.subarray(4, -4)), chunk.length - 4);
  return chunk;
}

/** The organization's logo as a PNG file. */
export function logo(): Buffer {
  const rows: number[] = [];
  for (let y = 0; y < LOGO_SIZE; y++) {
    rows.push(0); // The row is not filtered.
    for (let x = 0; x < LOGO_SIZE; x++) rows.push(...LOGO_RGB, 255 * clamp(logoDepth(x, y), 0, 1));
  }
  const header = Buffer.from([0, 0, 0, LOGO_SIZE, 0, 0, 0, LOGO_SIZE, 8, 6, 0, 0, 0]); // 8 bits per channel, RGBA
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    pngChunk('IHDR', header),
    pngChunk('IDAT', deflateSync(Buffer.from(rows))),
    pngChunk('IEND', Buffer.alloc(0)),
  ]);
}

/** The organization's theme archive. A corrupt one unpacks, but its theme file breaks off halfway. */
export function themeArchive(corrupt: boolean): Uint8Array {
  const text = JSON.stringify(THEME);
  return zipSync({ 'theme.json': strToU8(corrupt ? text.slice(0, text.length / 2) : text), 'logo@2x.png': logo() });
}
