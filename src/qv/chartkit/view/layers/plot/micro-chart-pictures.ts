import { clamp } from 'es-toolkit';
import { Texture } from 'pixi.js-legacy';
import { PixiUtil } from 'qv/utils/pixi-util';

const FOLDER = 'image/veveravod/client/micro-chart/';
const HIGHEST_RATIO = 3;

const NAMES = [
  'MicrochartAlertIconUp',
  'MicrochartAlertIconDown',
  'MicrochartAlertIconNeutral',
  'MicrochartTrendBG',
] as const;

export type PictureName = (typeof NAMES)[number];

/** The address of a picture in the resolution that is nearest to the scale factor. */
export function pictureAddress(name: PictureName, scaleFactor = PixiUtil.scaleFactor): string {
  const ratio = clamp(Math.round(scaleFactor), 1, HIGHEST_RATIO);
  return `${FOLDER}${name}${ratio > 1 ? `@${ratio}x` : ''}.png`;
}

/** The white picture, shared by all cells. The first request starts loading it; its address gives its resolution. */
export function pictureTexture(name: PictureName): Texture {
  return Texture.from(pictureAddress(name));
}

/** Starts loading all pictures, while there is a network. */
export function preloadPictures(): void {
  for (const name of NAMES) pictureTexture(name);
}
