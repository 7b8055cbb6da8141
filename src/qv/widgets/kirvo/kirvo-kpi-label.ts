import { Icon } from 'qv/ui/icon';
import { View2, type View2Options } from 'qv/ui/view2';

export interface KirvoKpiLabelOptions extends View2Options {
  /** The icon's edge in pixels. */
  iconSize: number;
}

/** A tile's title or one of its figures, followed by at most one icon. The sheet tells the labels apart by their tags. */
export class KirvoKpiLabel extends View2 {
  readonly textView = new View2({ tagName: 'span', className: 'part-text' });
  private readonly icon: Icon;

  constructor({ iconSize, ...options }: KirvoKpiLabelOptions) {
    super({ ...options, className: 'kirvo-kpi-label' });
    this.icon = new Icon({ width: iconSize, height: iconSize });
    this.addChild(this.textView);
    this.addChild(this.icon);
    this.visibleIcon = undefined;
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

  /** One of the types of `Icon`. Its room is kept while there is none, so that figures line up. */
  set visibleIcon(type: string | undefined) {
    if (type) this.icon.type = type;
    this.icon.el.style.visibility = type ? '' : 'hidden';
  }

  override destroy(): this {
    this.textView.destroy();
    this.icon.destroy();
    return super.destroy();
  }
}
