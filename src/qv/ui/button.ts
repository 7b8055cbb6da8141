import 'css/button.css';
import { View2, type View2Options, withClass } from 'qv/ui/view2';
import { UidUtil } from 'qv/utils/uid-util';

const ICON_POSITIONS = ['center', 'top', 'bottom', 'left', 'right'] as const;

export type IconPosition = (typeof ICON_POSITIONS)[number];
export type ButtonCallback = (event: JQuery.TriggeredEvent) => unknown;

export interface ButtonOptions<Value = unknown> extends View2Options {
  value?: Value;
  label?: string;
  icon?: string;
  iconPosition?: IconPosition;
  /** What assistive technology calls a button that shows only an icon. */
  ariaLabel?: string;
}

/** A button with a label, an icon or both. Unlike most properties of a view, these reach the element at once. */
export class Button<Value = unknown> extends View2 {
  static readonly ICON_CLASSNAME = 'font-icon';
  /** Reserved. A button's selection shows through its `state`. */
  static readonly EVENT_SELECTED = 'selected';

  /** What the button stands for; a `ButtonBar` reports it. */
  value?: Value;

  private _label?: string;
  private _icon?: string | null;
  private _iconPosition: IconPosition = 'center';
  private _callback?: ButtonCallback | null;

  constructor(options: ButtonOptions<Value> = {}) {
    const { tagName = 'button', id } = options;
    super({ ...withClass(options, 'qv-button'), tagName, id: id ?? UidUtil.generateUID() });
    this.value = options.value;
    if (options.label) this.label = options.label;
    if (options.icon) this.icon = options.icon;
    if (options.iconPosition) this.iconPosition = options.iconPosition;
    if (options.ariaLabel) this.$el.attr('aria-label', options.ariaLabel);
  }

  /** Null blanks the button but keeps the label; an empty text is ignored. */
  get label(): string | undefined {
    return this._label;
  }

  set label(label: string | null | undefined) {
    if (label === '') return;
    this._label = label ?? this._label;
    this.$el.find('.qv-icon').text(label ?? '');
  }

  /** An icon class, such as "next-icon". */
  get icon(): string | null | undefined {
    return this._icon;
  }

  set icon(icon: string | null | undefined) {
    this.$el.removeClass(this.iconClasses());
    this._icon = icon;
    this.$el.addClass(this.iconClasses());
  }

  /** Where the icon stands in relation to the label. */
  set iconPosition(position: IconPosition) {
    if (position === this._iconPosition || !ICON_POSITIONS.includes(position)) return;
    this._iconPosition = position;
    this.$el.removeClass([...ICON_POSITIONS]).addClass(position);
  }

  /** Called on each tap. */
  get callback(): ButtonCallback | null | undefined {
    return this._callback;
  }

  set callback(callback: ButtonCallback | null | undefined) {
    if (this._callback) this.$el.off('tap', this._callback);
    this._callback = callback;
    if (callback) this.$el.on('tap', callback);
  }

  override initialize(): void {
    this.$el.append('<span class="qv-icon"></span>').filter('button').attr('type', 'button');
  }

  private iconClasses(): string[] {
    return this._icon ? [Button.ICON_CLASSNAME, this._icon, this._iconPosition] : [];
  }
}
