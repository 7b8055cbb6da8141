import { clamp, memoize } from 'es-toolkit';
import { Filter, type Graphics, Text, TextMetrics, TextStyle } from 'pixi.js-legacy';
import 'platform/scene/setup';
import { Environment } from 'qv/environment/environment';
import { Orientation, type OrientationName } from 'qv/layout/orientation';
import { FontStyle, fontSizeInPixels, type TextStyleRecord } from 'qv/ui/font-style';
import { ColorUtil } from 'qv/utils/color-util';
import { gradientColors, LinearGradient, toDevicePixels } from 'qv/utils/linear-gradient';
import { shorten, type TruncatedText } from 'qv/utils/shorten';
import gradientShader from 'templates/qv/utils/linear-gradient-shader.frag?raw';

/** Browser hosts draw at twice the size at least, which also smooths edges where WebGL does not. */
const LEAST_BROWSER_SCALE = 2;

const scaleFactor = Math.max(window.devicePixelRatio || 1, Environment.isChrome() ? LEAST_BROWSER_SCALE : 1);

// Otherwise a text that is measured before its first draw is rasterised twice.
Text.defaultResolution = scaleFactor;

/** The nearest edge between the screen's own pixels. Off it, an edge is blurred, and a hairline shimmers as it moves. */
export function snapToPixel(position: number): number {
  return Math.round(position * PixiUtil.scaleFactor) / PixiUtil.scaleFactor;
}

/** The library's text style for a record, with the size in pixels. Use it for sizes in "rem". */
export function createTextStyle({ fontSize, fill, ...rest }: TextStyleRecord): TextStyle {
  return new TextStyle({
    ...rest,
    ...(fontSize && { fontSize: fontSizeInPixels(fontSize) }),
    fill: fill || 'black',
  });
}

/** The library's text style for a CSS font shorthand. It is shared, so it must not be changed. */
export const styleOfFont = memoize((font: string) => createTextStyle(FontStyle.fromFontString(font).toTextStyle()));

/** Measures a text as a label draws it: one that is wider than the width, if there is any, is wrapped at its spaces. */
export function measureWrapped(text: string, style: TextStyle, width: number): TextMetrics {
  const unwrapped = TextMetrics.measureText(text, style, false);
  // Wrapping costs a copy of the style and a measurement of each word.
  if (width <= 0 || unwrapped.width <= width) return unwrapped;
  return TextMetrics.measureText(text, Object.assign(style.clone(), { wordWrapWidth: width }), true);
}

function widthOf(text: string, style: TextStyle): number {
  return TextMetrics.measureText(text, style, false).width;
}

type TruncateArguments = [
  text: string | null | undefined,
  style: TextStyle | TextStyleRecord,
  maxWidth: number,
  ellipsis?: string,
  ignored?: unknown,
  appendFirst?: boolean,
];

/**
 * Cuts a text to a width. `appendFirst` marks even a text that fits as continuing; `withWidth` answers the measured
 * width too. A width of 0 or less means that there is no limit yet, and gives the plain text.
 */
function truncateText(...args: TruncateArguments): string;
function truncateText(...args: [...TruncateArguments, withWidth?: boolean]): string | TruncatedText;
function truncateText(
  text: string | null | undefined,
  style: TextStyle | TextStyleRecord,
  maxWidth: number,
  ellipsis?: string,
  _ignored?: unknown,
  appendFirst = false,
  withWidth = false,
): string | TruncatedText {
  if (!text) return withWidth ? { width: 0, text: '' } : '';
  if (!(maxWidth > 0)) return text;
  const textStyle = style instanceof TextStyle ? style : createTextStyle(style);
  const result = shorten(text, (candidate) => widthOf(candidate, textStyle), maxWidth, ellipsis, appendFirst);
  return withWidth ? result : result.text;
}

/** Drawing and text utilities of the scene graph. */
export const PixiUtil = {
  /** The resolution of every renderer: canvas pixels per CSS pixel. */
  scaleFactor,

  scale: (value: number): number => value * scaleFactor,

  scaleCanvas(canvas: HTMLCanvasElement, width: number, height: number): void {
    canvas.width = width * scaleFactor;
    canvas.height = height * scaleFactor;
    canvas.style.width = `${width}px`;
    canvas.style.height = `${height}px`;
  },

  getScaledFontName: memoize((font: string) => font.replace(/\d+(\.\d+)?/, (size) => `${Number(size) * scaleFactor}`)),

  /** No picture comes in more than one resolution. */
  getScaledAssetName: (_name: string): string => '',

  /** @param font a CSS font shorthand, such as "14px Arial". */
  getTextWidth(text: string | null | undefined, font: string, _ignored?: unknown): number {
    return text ? widthOf(text, styleOfFont(font)) : 0;
  },

  truncateText,

  /** A gradient filter, which needs WebGL. */
  getLinearGradient(
    x: number,
    y: number,
    width: number,
    height: number,
    orientation: OrientationName,
    fromColor: number,
    toColor: number,
  ): LinearGradient {
    const filter = new Filter(undefined, gradientShader, {
      offset: toDevicePixels(x, y),
      size: toDevicePixels(width, height),
      landscape: Number(orientation === Orientation.LANDSCAPE),
      colors: gradientColors(fromColor, toColor),
      stopValues: [1, 1, 1],
    });
    const gradient = new LinearGradient(filter);
    gradient.orientation = orientation;
    return gradient;
  },

  /** Paints a left-to-right gradient in strips of one pixel, which any renderer can draw. */
  drawGradientRect(
    graphics: Graphics,
    width: number,
    height: number,
    fromColor: number,
    toColor: number,
    fromAlpha = 1,
    toAlpha = 1,
    x = 0,
    y = 0,
  ): void {
    for (let strip = 0; strip < width; strip++) {
      const fraction = strip / width;
      graphics
        .beginFill(
          ColorUtil.interpolateColors(fromColor, toColor, fraction),
          fromAlpha + fraction * (toAlpha - fromAlpha),
        )
        .drawRect(x + strip, y, 1, height)
        .endFill();
    }
  },

  mapValue(value: number, inMin: number, inMax: number, outMin: number, outMax: number): number {
    return ((value - inMin) * (outMax - outMin)) / (inMax - inMin) + outMin;
  },

  /** Where the limits cross, the maximum wins. */
  constrainValue: (value: number, min: number, max: number): number => clamp(value, min, max),
};
