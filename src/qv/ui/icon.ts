/*
 * Shows one glyph by putting a class named after the type on the view's element, and sizes it
 * through the font size at each layout.
 */
import { View2, type View2Options } from 'qv/ui/view2';

export interface IconOptions extends View2Options {
  type?: string;
}

/** A glyph of the icon font, as large as its box allows. */
export class Icon extends View2 {
  static readonly CLASSES = 'font-icon center overlay';

  static readonly VERTICAL_BARS = 'vertical-bar';
  static readonly LINE_CHART = 'line-dot';
  static readonly VAR_CHART = 'varchart';
  static readonly TREND_ARROW_UP = 'trend-up';
  static readonly TREND_ARROW_DOWN = 'trend-down';

  private _type = '';
  private _color?: string;

  constructor(options: IconOptions = {}) {
    super(options);
    // Has to follow super(), after which the field initialisers run and would reset an earlier
    // type to empty.
    if (options.type) this.type = options.type;
  }

  /** The name of an icon class, without "-icon". */
  get type(): string {
    return this._type;
  }

  set type(type: string) {
    if (type === this._type) return;
    this.$el.removeClass(`${this._type}-icon`).addClass(`${type}-icon`);
    this._type = type;
  }

  get color(): string | undefined {
    return this._color;
  }

  set color(color: string | undefined) {
    if (color === this._color) return;
    this._color = color;
    // An empty text removes the inline colour, so the stylesheet decides again.
    this.$el.css('color', color ?? '');
  }

  override initialize(): void {
    this.$el.addClass(Icon.CLASSES);
  }

  override layout(): void {
    super.layout();
    // The shorter side limits the glyph: a box of 40 by 24 gives 24px. A box without area keeps
    // the previous size.
    const size = Math.min(this.pixelWidth, this.pixelHeight);
    if (size > 0) this.$el.css('font-size', `${size}px`);
  }
}
