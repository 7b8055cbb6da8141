import 'css/spin-view.css';
import { isEqual } from 'es-toolkit';
import { $, transition } from 'platform/page';
import { findPart } from 'qv/ui/controlClasses/parts';
import { View } from 'qv/ui/view';
import { type ElementSource, parseMarkup } from 'qv/ui/viewClasses/elements';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { Spinner, type SpinnerOptions } from 'spin.js';
import spinViewTemplate from 'templates/qv/ui/spin-view.html';

export type SpinnerSize = 'none' | 'small' | 'medium' | 'large';
export type SpinnerTheme = 'dark' | 'light' | 'white';

export interface SpinViewOptions extends SpinnerOptions {
  /** "none" shows no spinner. */
  size?: string;
  color?: string;
  background?: string;
  label?: string;
}

const FADE_MS = 300;
const VEIL = 'rgba(0, 0, 0, 0.1)';

/** The spinner stands in the flow of its part, which centres it at any size. */
const COMMON: SpinnerOptions = { animation: 'spin-view-line', position: 'relative', top: 'auto', left: 'auto' };

const PRESETS: Record<SpinnerSize, SpinViewOptions> = {
  none: { size: 'none', background: VEIL },
  small: { lines: 8, length: 2, width: 2, radius: 3 },
  medium: { lines: 12, length: 3, width: 2, radius: 5 },
  large: { lines: 12, length: 6, width: 3, radius: 8, background: VEIL },
};

const THEME_COLORS: Record<SpinnerTheme, string> = { dark: '#808080', light: '#343434', white: '#FFF' };

/** The busy overlay: a veil, a spinner and a label that cover the nearest positioned element. */
export class SpinView extends View {
  static readonly SIZE_NONE = 'none';
  static readonly SIZE_SMALL = 'small';
  static readonly SIZE_MEDIUM = 'medium';
  static readonly SIZE_LARGE = 'large';
  static readonly THEME_DARK = 'dark';
  static readonly THEME_LIGHT = 'light';
  static readonly THEME_WHITE = 'white';
  /** The key under which a target keeps its spin view in its element data. */
  static readonly DATA_PROPERTY = '__spinView__';

  readonly options: SpinViewOptions;
  /** Whether hiding takes the element out of the page, or only empties it. */
  autoRemove = true;

  private _background?: string;
  private _label?: string;

  /** Covers a target. Its earlier spin view is shown again if it looks the same, and fades out if not. */
  static show(
    target?: ElementSource | string | null,
    label?: string | null,
    size?: SpinnerSize | SpinViewOptions | null,
    theme?: SpinnerTheme | null,
    overrides?: Pick<SpinViewOptions, 'color' | 'background'>,
  ): SpinView {
    const $target = typeof target === 'string' ? $(target) : $(target ?? document.body);
    const look = size && typeof size === 'object' ? size : preset(size ?? 'large', theme ?? 'dark');
    const options: SpinViewOptions = {
      ...look,
      ...(overrides?.color && { color: overrides.color }),
      ...(overrides?.background && { background: overrides.background }),
      label: label ?? undefined,
    };

    const kept: SpinView | undefined = $target.data(SpinView.DATA_PROPERTY);
    const view = kept && isEqual(kept.options, options) ? kept : new SpinView(options);
    if (view !== kept) kept?.hide();
    $target.data(SpinView.DATA_PROPERTY, view).first().append(view.$el);
    view.show();
    return view;
  }

  constructor(options: SpinViewOptions = {}) {
    super();
    this.options = options;
    this._background = options.background;
    this._label = options.label;
  }

  /** A CSS colour; without one there is no veil. */
  get background(): string | undefined {
    return this._background;
  }

  set background(background: string | undefined) {
    this._background = background;
    this.invalidateProperty('background');
  }

  get label(): string | undefined {
    return this._label;
  }

  set label(label: string | undefined) {
    this._label = label;
    this.invalidateProperty('label');
  }

  /** Fades in. Each showing has an element of its own, which an earlier fade-out cannot take away. */
  show(): void {
    this.$el = parseMarkup(spinViewTemplate({ label: this._label }));
    this.render();
    this.part('label').css('color', this.options.color ?? '');
    if (this.options.size !== SpinView.SIZE_NONE) {
      new Spinner({ ...COMMON, ...this.options }).spin(this.part('spinner')[0]);
    }
    transition(this.part('holder').css('opacity', 0), { opacity: 1 }, { duration: FADE_MS });
  }

  /** What lies beneath takes input again as soon as the fade starts. */
  hide(milliseconds = FADE_MS): void {
    const $el = this.$el.css('pointer-events', 'none');
    const complete = () => (this.autoRemove ? $el.empty().remove() : $el.empty());
    transition(this.part('holder'), { opacity: 0 }, { duration: Math.max(0, milliseconds), complete });
  }

  override render(changed: Changes = null): void {
    super.render(changed);
    if (hasChanged(changed, 'background')) {
      this.part('background').css({ background: this._background ?? '', display: this._background ? '' : 'none' });
    }
    if (hasChanged(changed, 'label') && this._label) this.part('label').text(this._label);
  }

  private part(id: string): JQuery {
    return findPart(this.$el, id);
  }
}

function preset(size: SpinnerSize, theme: SpinnerTheme): SpinViewOptions {
  return { ...PRESETS[size], color: THEME_COLORS[theme] ?? THEME_COLORS.dark };
}
