/** The bar of a very long list would otherwise shrink to nothing. */
const MIN_LENGTH = 16;

/** One thin scroll bar. The scroller moves its view by transforms. */
export class ScrollBar {
  static readonly ORIENTATION_VERTICAL = 500;
  static readonly ORIENTATION_HORIZONTAL = 501;
  static readonly CLASS_VERTICAL = 'qv-scroll-bar-v';
  static readonly CLASS_HORIZONTAL = 'qv-scroll-bar-h';

  scrollBarView: HTMLElement = document.createElement('div');
  readonly scrollBarContent = document.createElement('div');

  private readonly isVertical: boolean;
  private length = 0;
  private thickness = 5;
  private viewPortLength = 0;
  private contentLength = 0;

  constructor(id: string, orientation: number) {
    this.isVertical = orientation === ScrollBar.ORIENTATION_VERTICAL;
    this.scrollBarContent.className = this.isVertical ? ScrollBar.CLASS_VERTICAL : ScrollBar.CLASS_HORIZONTAL;
    this.scrollBarView.className = 'qv-scroll-bar';
    this.scrollBarView.append(this.scrollBarContent);
    this.set_id(id);
    this.set_style(this.isVertical ? 'top: 0' : 'left: 0');
  }

  /** Makes the bar as long, in the view port, as the view port is in the content. */
  set_params(viewPortLength: number, contentLength: number): void {
    this.viewPortLength = viewPortLength;
    this.contentLength = contentLength;
    this.length = Math.max(MIN_LENGTH, Math.round(viewPortLength ** 2 / contentLength) || 0);
    this.applySize();
  }

  /** The bar's shift for a translation of the content, with the same sign. */
  get_offset(position: number): number {
    const range = this.contentLength - this.viewPortLength;
    return range > 0 ? ((this.viewPortLength - this.length) * position) / range : 0;
  }

  get_view(): HTMLElement {
    return this.scrollBarView;
  }

  set_view(view: HTMLElement): void {
    this.scrollBarView = view;
  }

  show(visible: boolean): void {
    this.scrollBarView.style.display = visible ? '' : 'none';
  }

  /** The thickness, whatever the orientation. */
  get_width(): number {
    return this.thickness;
  }

  set_width(thickness: number): void {
    this.thickness = thickness;
    this.applySize();
  }

  set_leftOffset(pixels: number): void {
    this.scrollBarView.style.left = `${pixels}px`;
  }

  set_topOffset(pixels: number): void {
    this.scrollBarView.style.top = `${pixels}px`;
  }

  get_id(): string {
    return this.scrollBarView.id;
  }

  set_id(id: string): void {
    this.scrollBarView.id = id;
  }

  /** Replaces the view's inline style, except for its positioning and size. */
  set_style(cssText: string): void {
    this.scrollBarView.style.cssText = cssText;
    this.scrollBarView.style.position = 'absolute';
    this.applySize();
  }

  private applySize(): void {
    for (const { style } of [this.scrollBarView, this.scrollBarContent]) {
      style.width = `${this.isVertical ? this.thickness : this.length}px`;
      style.height = `${this.isVertical ? this.length : this.thickness}px`;
    }
  }
}
