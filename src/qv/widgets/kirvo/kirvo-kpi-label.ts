import { Icon } from 'qv/ui/icon';
import { View2, type View2Options } from 'qv/ui/view2';

export type IconPosition = 'LEFT_ICONS' | 'RIGHT_ICONS' | 'NO_ICONS';

export interface KirvoKpiLabelOptions extends View2Options {
  /** The icon's edge in pixels. */
  iconSize?: number;
  iconPosition?: IconPosition;
  /** Without it, a chosen icon is not shown. */
  trendIcons?: boolean;
  /** Keeps the icon's room while there is none, so that figures line up. */
  maintainIconPosition?: boolean;
  lines?: number | null;
}

const ICON_SIZE = 25;

/** A tile's title or one of its figures, with at most one icon. The sheet tells the labels apart by their tags. */
export class KirvoKpiLabel extends View2 {
  static readonly LEFT_ICONS = 'LEFT_ICONS';
  static readonly RIGHT_ICONS = 'RIGHT_ICONS';
  static readonly NO_ICONS = 'NO_ICONS';

  readonly textView = new View2({ tagName: 'span', className: 'part-text' });
  private readonly icon: Icon;
  private readonly showsIcons: boolean;

  constructor({
    iconSize = ICON_SIZE,
    iconPosition = KirvoKpiLabel.RIGHT_ICONS,
    trendIcons = true,
    maintainIconPosition = false,
    lines = null,
    ...options
  }: KirvoKpiLabelOptions = {}) {
    super({ ...options, className: 'kirvo-kpi-label' });
    this.icon = new Icon({ width: iconSize, height: iconSize });
    this.showsIcons = trendIcons && iconPosition !== KirvoKpiLabel.NO_ICONS;
    const parts = [this.textView, this.icon];
    for (const part of iconPosition === KirvoKpiLabel.RIGHT_ICONS ? parts : parts.reverse()) this.addChild(part);
    Object.assign(this, { maintainIconPosition, lines, visibleIcon: undefined });
  }

  set maintainIconPosition(keepsRoom: boolean) {
    this.el.toggleAttribute('data-keeps-icon-room', keepsRoom);
  }

  /** A longer text is cut with an ellipsis. */
  set lines(lines: number | null) {
    this.textView.el.toggleAttribute('data-clamped', lines !== null);
    this.textView.el.style.webkitLineClamp = String(lines ?? '');
  }

  /** An unchanged text keeps its node, and so costs no layout. */
  set text(text: string | undefined) {
    const { el } = this.textView;
    if (el.textContent !== (text ?? '')) el.textContent = text ?? '';
  }

  /** Without one, the sheet's colour holds. */
  set color(color: string | undefined) {
    this.el.style.color = color ?? '';
  }

  /** Without one, the icon has the text's colour. */
  set iconColor(color: string | undefined) {
    this.icon.color = color;
  }

  /** One of the types of `Icon`. */
  set visibleIcon(type: string | undefined) {
    if (type) this.icon.type = type;
    this.el.toggleAttribute('data-without-icon', !type || !this.showsIcons);
  }

  override destroy(): this {
    this.textView.destroy();
    this.icon.destroy();
    return super.destroy();
  }
}
