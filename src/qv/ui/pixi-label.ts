/*
 * Turns a text, its style and its layout settings into one text part that is placed, and if need
 * be scaled, within the view's box. Setters only store a value and invalidate; `showText` does the
 * drawing, called from `render` or, when a layout is due, from `layout`. The font lives in two
 * places, the style record and an optional `FontStyle`: a change of the object is copied into the
 * record, and a record with another font drops the object.
 */
import { Rectangle, type TextMetrics, type TextStyle } from 'pixi.js-legacy';
import { LineText } from 'platform/scene/line-text';
import { Environment } from 'qv/environment/environment';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Alignment } from 'qv/layout/alignment';
import { FontStyle, fontSizeInPixels, type TextStyleRecord } from 'qv/ui/font-style';
import { PixiView, type PixiViewOptions } from 'qv/ui/pixi-view';
import type { Changes } from 'qv/ui/viewClasses/validating-view';
import { createTextStyle, measureWrapped, PixiUtil } from 'qv/utils/pixi-util';

export interface PixiLabelOptions extends PixiViewOptions {
  label?: string | null;
}

interface Settings {
  hAlign: string;
  vAlign: string;
  indent: number;
  paddingLeft: number;
  paddingRight: number;
  truncate: boolean;
  shrink: boolean;
  wordWrap: boolean;
  autoSize: boolean;
  maxFontSize?: number | null;
  minFontSize?: number | null;
}

const DEFAULT_FONT_SIZE = '14px';
/** What a label takes from its font style. */
const FONT_ENTRIES = ['fontFamily', 'fontSize', 'fill', 'fontWeight'] as const;

/** Text in a box: aligned and, if it does not fit, truncated, shrunk, wrapped to the lines that fit, or sized to fill it. */
export class PixiLabel extends PixiView {
  /** Answers to a pointer anywhere in the label's box, once it is made interactive. */
  readonly _textPart = new LineText();

  private readonly settings: Settings = {
    hAlign: Alignment.LEFT,
    vAlign: Alignment.TOP,
    indent: 0,
    paddingLeft: 0,
    paddingRight: 0,
    truncate: false,
    shrink: false,
    wordWrap: false,
    autoSize: false,
  };
  private _label: string;
  private _style: TextStyleRecord = withDefaultFont({});
  /**
   * Unset until `fontStyle` is read or assigned. While it is set, the label listens to it.
   */
  private _fontStyle?: FontStyle;
  /**
   * Built on demand, and dropped whenever the record or the horizontal alignment changes.
   * `showText` compares it by identity, so it must be replaced, not altered in place.
   */
  private cachedTextStyle?: TextStyle;
  /** The label as last truncated. */
  private truncatedText?: string;

  constructor(options: PixiLabelOptions = {}) {
    super(options);
    this._label = options.label ?? '';
    this.displayObject.addChild(this._textPart);
  }

  get label(): string {
    return this._label;
  }

  set label(value: string | null | undefined) {
    // Null and undefined become an empty label before the comparison, so going from one to the
    // other changes nothing.
    const label = String(value ?? '');
    if (label === this._label) return;
    this._label = label;
    this.invalidateText('label');
  }

  /** Changing its family, size, colour or boldness restyles the label. Assigning `style` may replace this object. */
  get fontStyle(): FontStyle {
    // The first read creates the object and starts listening to it, so later changes to it reach
    // the label.
    return this._fontStyle ?? this.follow(FontStyle.fromTextStyle(this._style));
  }

  set fontStyle(value: FontStyle) {
    // Follows first, because `takeFont` reads the font through the getter and would otherwise copy
    // the old one.
    this.follow(value);
    this.takeFont();
  }

  /** The record is copied, so labels can share one. */
  get style(): TextStyleRecord {
    return this._style;
  }

  set style(value: TextStyleRecord) {
    const font = this._fontStyle?.toTextStyle();
    const style = withDefaultFont(value);
    // The font object survives only if all four font entries agree with it. A record that differs
    // just in `strokeThickness` keeps it; another `fontSize` drops it, since object and record
    // would contradict each other.
    if (FONT_ENTRIES.some((name) => style[name] !== font?.[name])) this.unfollow();
    this.restyle(style);
  }

  get hAlign(): string {
    return this.settings.hAlign;
  }

  set hAlign(value: string) {
    // The alignment is part of the text style. This test has to run before `configure` stores the
    // new value.
    if (value !== this.hAlign) this.cachedTextStyle = undefined;
    this.configure('hAlign', value);
  }

  get vAlign(): string {
    return this.settings.vAlign;
  }

  set vAlign(value: string) {
    this.configure('vAlign', value);
  }

  /** Moves only left-aligned text. */
  get indent(): number {
    return this.settings.indent;
  }

  set indent(value: number) {
    this.configure('indent', value);
  }

  get paddingLeft(): number {
    return this.settings.paddingLeft;
  }

  set paddingLeft(value: number) {
    this.configure('paddingLeft', value, 'padding');
  }

  get paddingRight(): number {
    return this.settings.paddingRight;
  }

  set paddingRight(value: number) {
    this.configure('paddingRight', value, 'padding');
  }

  get truncate(): boolean {
    return this.settings.truncate;
  }

  set truncate(value: boolean) {
    this.configure('truncate', value);
  }

  /** For numbers, which would read as others if they were cut: a line that does not fit is drawn smaller instead. */
  get shrink(): boolean {
    return this.settings.shrink;
  }

  set shrink(value: boolean) {
    this.configure('shrink', value);
  }

  get wordWrap(): boolean {
    return this.settings.wordWrap;
  }

  set wordWrap(value: boolean) {
    this.configure('wordWrap', value);
  }

  get autoSize(): boolean {
    return this.settings.autoSize;
  }

  set autoSize(value: boolean) {
    this.configure('autoSize', value);
  }

  get maxFontSize(): Settings['maxFontSize'] {
    return this.settings.maxFontSize;
  }

  set maxFontSize(value: Settings['maxFontSize']) {
    this.configure('maxFontSize', value);
  }

  get minFontSize(): Settings['minFontSize'] {
    return this.settings.minFontSize;
  }

  set minFontSize(value: Settings['minFontSize']) {
    this.configure('minFontSize', value);
  }

  /** A label that has been truncated measures its shortened text. */
  override measure(): void {
    const text = this.truncatedText ?? this.label;
    const { width, height } = text ? this.measureText(text) : { width: 0, height: 0 };
    this.measuredWidth = width;
    this.measuredHeight = height;
  }

  override render(changes: Changes): void {
    super.render(changes);
    // A layout that is due shows the text anyway, and knows the final box.
    if (!this.layoutInvalid) this.showText();
  }

  override layout(): void {
    super.layout();
    this.showText();
  }

  override destroy(): this {
    // The font object may have come from outside and outlive the label, so the listener must not
    // stay on it.
    this.unfollow();
    if (!this._textPart.destroyed) this._textPart.destroy();
    return super.destroy();
  }

  /**
   * Zero or negative once paddings and indent use up the box. The indent counts for every
   * alignment: 100 pixels with paddings of 5 and an indent of 10 leave 80.
   */
  private get freeWidth(): number {
    return this.pixelWidth - this.paddingLeft - this.indent - this.paddingRight;
  }

  /** The label breaks its lines itself, so the text part never wraps. */
  private get textStyle(): TextStyle {
    // Any value but center and right counts as left, as it does in `textX`.
    const align = this.hAlign === Alignment.CENTER || this.hAlign === Alignment.RIGHT ? this.hAlign : Alignment.LEFT;
    this.cachedTextStyle ??= createTextStyle({ ...this._style, align, wordWrap: false });
    return this.cachedTextStyle;
  }

  /**
   * Asks for a redraw but, unlike `invalidateText`, not for a new size. An equal value stops here,
   * so repeated assignments cost nothing.
   */
  private configure<Name extends keyof Settings>(name: Name, value: Settings[Name], property: string = name): void {
    if (value === this.settings[name]) return;
    this.settings[name] = value;
    this.invalidateProperty(property);
    this.renderer?.invalidate();
  }

  private invalidateText(property: string): void {
    // Otherwise `measure` would go on measuring the shortened form of the previous label.
    this.truncatedText = undefined;
    this.invalidateProperty(property);
    this.invalidateSize();
    this.renderer?.invalidate();
  }

  private follow(font: FontStyle): FontStyle {
    // Keeps the label on one font at a time, and on a single subscription when the same object is
    // assigned again.
    this.unfollow();
    this._fontStyle = font.on(PropertyChangeEvent.PROPERTY_CHANGE, this.takeFont, this);
    return font;
  }

  private unfollow(): void {
    this._fontStyle?.off(PropertyChangeEvent.PROPERTY_CHANGE, this.takeFont, this);
    this._fontStyle = undefined;
  }

  private takeFont(): void {
    const { fontFamily, fontSize, fill, fontWeight } = this.fontStyle.toTextStyle();
    // Replaces the record instead of changing it, and keeps its other entries, such as the stroke.
    this.restyle({ ...this._style, fontFamily, fontSize, fill, fontWeight });
  }

  private restyle(style: TextStyleRecord): void {
    this._style = style;
    this.cachedTextStyle = undefined;
    this.invalidateText('style');
  }

  /**
   * `roomAt` passes a style of its own to try out another font size without touching the cached
   * one.
   */
  private measureText(text: string, style = this.textStyle): TextMetrics {
    return measureWrapped(text, style, this.wordWrap ? this.freeWidth : 0);
  }

  /** Cheap when nothing changed: the text part is rasterised again only for another text or style. */
  private showText(): void {
    if (this.destroyed) return;
    // Comes first because a new size passes through the font object's listener into `restyle`, and
    // everything below measures with the resulting style.
    if (this.autoSize && this.label) this.fontStyle.size = this.fittingFontSize();
    const part = this._textPart;
    if (part.style !== this.textStyle) part.style = this.textStyle;
    const { label, freeWidth } = this;
    // An undefined width becomes NaN, which fails the comparison, so the label then counts as not
    // fitting. So does an empty one.
    const fits = label !== '' && Number(part.lineWidth(label)) <= freeWidth;
    // Shrinking and wrapping both take precedence over truncation.
    const truncates = this.truncate && !this.shrink && !this.wordWrap && !fits;
    const fit = (line: string) => PixiUtil.truncateText(line, this.textStyle, freeWidth);
    this.truncatedText = truncates ? label.split('\n').map(fit).join('\n') : undefined;
    part.text = this.wordWrap && !fits ? this.fittingLines() : (this.truncatedText ?? label);
    // Without free width the scale would be zero or negative, which the hit area below divides by.
    const shrinks = this.shrink && label !== '' && freeWidth > 0 && !fits;
    // 80 free pixels for a text of 100 give a scale of 0.8. The limit of 1 keeps text from being
    // enlarged.
    const scale = shrinks ? Math.min(1, freeWidth / this.measureText(label).width) : 1;
    part.scale.set(scale);
    // Follows text and scale, since both affect the width and height that `textX` and `textY`
    // read. Rounding puts the part on whole pixels.
    part.position.set(Math.round(this.textX()), Math.round(this.textY()));
    // The area is in the part's own coordinates, so the offset is undone and the scale divided
    // out. For a part at (10, 4) with scale 0.5 in a box of 100 by 20, it starts at (-20, -8) and
    // measures 200 by 40, which covers exactly the box.
    part.hitArea = new Rectangle(-part.x / scale, -part.y / scale, this.pixelWidth / scale, this.pixelHeight / scale);
  }

  private fittingLines(): string {
    const { lines, lineHeight, width } = this.measureText(this.label);
    if (lines.length === 1 && width <= this.freeWidth) return lines[0] || ' ';
    // At least one line is shown, however low the box: a height of 50 with lines of 16 gives
    // three. A line height of 0 is replaced by 1 to avoid dividing by zero.
    const shown = lines.slice(0, Math.max(1, Math.floor(this.pixelHeight / (lineHeight || 1))));
    // True only for the last line shown, and only if others were dropped: with three of five
    // lines, for index 2.
    const isCut = (index: number) => index === shown.length - 1 && shown.length < lines.length;
    const fit = (line: string, index: number) =>
      PixiUtil.truncateText(line, this.textStyle, this.freeWidth, undefined, null, isCut(index));
    return shown.map(fit).join('\n') || ' ';
  }

  /** Text does not scale quite evenly, so the estimate is checked; otherwise the size could swing between two values. */
  private fittingFontSize(): number {
    // The minimum is applied last, so it wins over the maximum and over the box, and the text may
    // then stick out.
    const least = this.minFontSize ?? 1;
    const current = fontSizeInPixels(this.fontStyle.size);
    // A size of 20 with room for 0.75 gives 15, or 12 if that is the maximum. From there the loop
    // only goes down, one pixel at a time.
    let size = Math.min(Math.floor(current * this.roomAt(current)), this.maxFontSize ?? Number.POSITIVE_INFINITY);
    while (size > least && this.roomAt(size) < 1) size--;
    return Math.max(size, least);
  }

  /** By what factor the text could grow from that font size. A box without width or height sets no limit there. */
  private roomAt(fontSize: number): number {
    const { width, height } = this.measureText(this.label, createTextStyle({ ...this._style, fontSize }));
    const stroke = this._style.strokeThickness ?? 0;
    // A width of 70.4, a stroke of 2 and paddings of 4 each need 81 pixels, so a box of 162 gives
    // 2. If the height allows only 1.5, the smaller factor is returned.
    const neededWidth = Math.ceil(width + stroke + this.paddingLeft + this.paddingRight);
    const ratios = [this.pixelWidth / neededWidth, this.pixelHeight / (height + stroke)];
    // A ratio that is zero, negative or not finite counts as 1: the text does not grow then,
    // though the other direction can still shrink it.
    return Math.min(...ratios.map((ratio) => (ratio > 0 && Number.isFinite(ratio) ? ratio : 1)));
  }

  private textX(): number {
    const { paddingLeft, paddingRight, pixelWidth, _textPart: part } = this;
    // Equal paddings cancel out; unequal ones shift the text by their full difference. In a box of
    // 100, a text of 40 with paddings of 10 and 4 starts at 36.
    if (this.hAlign === Alignment.CENTER) return (pixelWidth - part.width) / 2 + paddingLeft - paddingRight;
    if (this.hAlign === Alignment.RIGHT) return pixelWidth - part.width - paddingRight;
    return paddingLeft + this.indent;
  }

  private textY(): number {
    // Text higher than the box gets a negative position: 30 in a box of 20 starts at -5 here, and
    // at -10 when aligned to the bottom.
    if (this.vAlign === Alignment.MIDDLE) return (this.pixelHeight - this._textPart.height) / 2;
    return this.vAlign === Alignment.BOTTOM ? this.pixelHeight - this._textPart.height : 0;
  }
}

function withDefaultFont(style: TextStyleRecord): TextStyleRecord {
  // Entries of the style win over the defaults, even one that is present but undefined. The result
  // is a new object, so the caller's record stays untouched.
  return { fontFamily: Environment.fontFamily(), fontSize: DEFAULT_FONT_SIZE, ...style };
}
