import { omit } from 'es-toolkit';
import { settings } from 'pixi.js-legacy';
import { PixiUtil as AppPixiUtil, styleOfFont } from 'qv/utils/pixi-util';
import type { TruncatedText } from 'qv/utils/shorten';

// No launcher hosts the tour page, so the scale factor is the device's pixel ratio.
settings.RESOLUTION = AppPixiUtil.scaleFactor;

/** The app's drawing utilities without the gradient shader. Fonts are always CSS shorthands. */
export const PixiUtil = {
  ...omit(AppPixiUtil, ['getLinearGradient']),

  truncateText(
    text: string,
    font: string,
    maxWidth: number,
    ...options: [ellipsis?: string, ignored?: unknown, appendFirst?: boolean, withWidth?: boolean]
  ): string | TruncatedText {
    return AppPixiUtil.truncateText(text, styleOfFont(font), maxWidth, ...options);
  },
};
