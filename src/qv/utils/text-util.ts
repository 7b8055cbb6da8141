/** What measuring needs of a `FontStyle`. */
export interface MeasurableFont {
  toFontStyle(): string;
  lineHeight?: string | number | null;
}

export interface FontSize {
  width: number;
  height: number;
}

const WIDE_CHARACTER = '\uB000';
const UNSTYLED = '__unstyled__';
const ELLIPSIS = '...';

/** Measures text on a canvas that is never shown. Only the first `measureFont` of each font touches the page. */
export class TextUtil {
  private static instance?: TextUtil;

  private readonly context: CanvasRenderingContext2D;
  private readonly sample = document.createElement('span');
  private readonly fontSizes = new Map<string, FontSize>();
  /** Setting a canvas's font parses it anew, even when it is the same. */
  private font = '';

  constructor() {
    const context = document.createElement('canvas').getContext('2d');
    if (!context) throw new Error('Text cannot be measured without a 2D canvas.');
    this.context = context;
    this.sample.textContent = WIDE_CHARACTER;
    // In the flow of a flex container it would be stretched.
    this.sample.style.position = 'absolute';
  }

  static getInstance(): TextUtil {
    TextUtil.instance ??= new TextUtil();
    return TextUtil.instance;
  }

  /** Without a style, the font of the previous measurement holds. */
  static measureText(text: string, style?: MeasurableFont | null): TextMetrics {
    return TextUtil.getInstance().contextFor(style?.toFontStyle()).measureText(text);
  }

  /** The width of one wide character and the height of one line. */
  static measureFont(style?: MeasurableFont | null): FontSize {
    return TextUtil.getInstance().sizeOf(style?.toFontStyle());
  }

  /** The height of a text that is wrapped at its spaces to the width. */
  static sizeToFit(text: string, width: number, style?: MeasurableFont | null): number {
    const lineHeight = Number(/\d+/.exec(String(style?.lineHeight))?.[0] ?? TextUtil.measureFont(style).height);
    const context = TextUtil.getInstance().contextFor(style?.toFontStyle());
    const breaks = lineBreaks(text.split(' '), (line) => context.measureText(line).width > width);
    return (breaks.filter((index) => index > 0).length + 1) * lineHeight;
  }

  /** Shortens an element's text to a number of lines, ending it with "...". A text that fits stays as it is. */
  static trimToLine(lineCount: number, target: HTMLElement | ArrayLike<HTMLElement>): void {
    const element = target instanceof HTMLElement ? target : target[0];
    const { paddingLeft, paddingRight, font, fontSize, fontFamily } = getComputedStyle(element);
    const width = element.clientWidth - (Number.parseFloat(paddingLeft) || 0) - (Number.parseFloat(paddingRight) || 0);
    const context = TextUtil.getInstance().contextFor(font || `${fontSize} ${fontFamily}`);
    const words = (element.textContent ?? '').trim().split(/\s+/);
    const overflow = lineBreaks(words, (line) => context.measureText(line + ELLIPSIS).width > width)[lineCount - 1];
    if (overflow !== undefined) element.textContent = words.slice(0, Math.max(0, overflow - 1)).join(' ') + ELLIPSIS;
  }

  private contextFor(font?: string): CanvasRenderingContext2D {
    if (font && font !== this.font) {
      this.font = font;
      this.context.font = font;
    }
    return this.context;
  }

  private sizeOf(font?: string): FontSize {
    this.contextFor(font);
    let size = this.fontSizes.get(font ?? UNSTYLED);
    if (!size) {
      this.sample.style.font = font ?? '';
      document.body.append(this.sample);
      size = { width: Math.ceil(this.sample.getBoundingClientRect().width), height: this.sample.offsetHeight };
      this.sample.remove();
      this.fontSizes.set(font ?? UNSTYLED, size);
    }
    return size;
  }
}

/** The indices of the words that no longer fit on their line and so begin the next. */
function lineBreaks(words: string[], isTooWide: (line: string) => boolean): number[] {
  const breaks: number[] = [];
  let line = '';
  for (const [index, word] of words.entries()) {
    line += `${word} `;
    if (isTooWide(line)) {
      breaks.push(index);
      line = `${word} `;
    }
  }
  return breaks;
}
