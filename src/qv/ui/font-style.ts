import type { ITextStyle } from 'pixi.js-legacy';
import { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { BindingUtil } from 'qv/utils/binding-util';

/** Any entries of the scene graph's text style. */
export type TextStyleRecord = Partial<ITextStyle>;

/** A number of pixels, or a text with a unit: "14px", "10pt", "1.2rem". */
export type FontSize = number | string;

const PIXELS_PER_POINT = 96 / 72;

let pixelsPerRem: number | undefined;

/** The size in pixels. Off-screen canvases resolve relative units wrongly, so they are never given any. */
export function fontSizeInPixels(size: FontSize): number {
  if (typeof size === 'number') return size;
  const amount = Number.parseFloat(size);
  if (size.endsWith('pt')) return amount * PIXELS_PER_POINT;
  if (!size.endsWith('em')) return amount;
  pixelsPerRem ??= Number.parseFloat(getComputedStyle(document.documentElement).fontSize);
  return amount * pixelsPerRem;
}

/** An observable font description, shared by labels and text measuring. */
export class FontStyle extends EventSource {
  declare family: string;
  /** A CSS colour or a number 0xRRGGBB. */
  declare color: string | number;
  declare bold?: boolean;
  declare italic?: boolean;
  /** With its unit: "29px". */
  declare lineHeight?: string;

  /** The unit of the last size that was given as a text. */
  fontSizeUnit = 'px';

  private _size: FontSize = '14px';

  static {
    BindingUtil.setup(FontStyle, ['family', 'color', 'bold', 'italic', 'lineHeight'], true);
  }

  constructor() {
    super();
    this.family = 'Arial';
    this.color = '#000000';
  }

  static fromTextStyle({ fontFamily, fontSize, fill, fontStyle, fontWeight }: TextStyleRecord): FontStyle {
    const font = new FontStyle();
    if (fontFamily !== undefined) font.family = [fontFamily].flat().join(', ');
    if (fontSize !== undefined) font.size = fontSize;
    if (typeof fill === 'string' || typeof fill === 'number') font.color = fill;
    if (fontStyle !== undefined) font.italic = fontStyle.toLowerCase() === 'italic';
    if (fontWeight !== undefined) font.bold = fontWeight.toLowerCase() === 'bold';
    return font;
  }

  /** Reads a CSS font shorthand. That carries no colour, so the colour is empty. */
  static fromFontString(text: string): FontStyle {
    const { style } = document.createElement('span');
    style.font = text;
    const font = new FontStyle();
    font.family = style.fontFamily;
    font.size = style.fontSize;
    font.color = style.color;
    font.bold = style.fontWeight === 'bold';
    font.italic = style.fontStyle === 'italic';
    return font;
  }

  get size(): FontSize {
    return this._size;
  }

  set size(value: FontSize) {
    const oldValue = this._size;
    if (value === oldValue) return;
    if (typeof value === 'string') this.fontSizeUnit = /[a-z]+/i.exec(value)?.[0] ?? 'px';
    this._size = value;
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, new PropertyChangeEvent({ path: 'size', oldValue, value }));
  }

  /** The CSS font shorthand. */
  toFontStyle(): string {
    const size = typeof this.size === 'number' ? `${this.size}px` : this.size;
    const lineHeight = this.lineHeight ? `/${this.lineHeight}` : '';
    return `${this.bold ? 'bold ' : ''}${this.italic ? 'italic ' : ''}${size}${lineHeight} ${this.family}`;
  }

  toTextStyle(): Pick<ITextStyle, 'fontFamily' | 'fontSize' | 'fill' | 'fontStyle' | 'fontWeight'> {
    return {
      fontFamily: this.family,
      fontSize: this.size,
      fill: this.color,
      fontStyle: this.italic ? 'italic' : 'normal',
      fontWeight: this.bold ? 'bold' : 'normal',
    };
  }
}
