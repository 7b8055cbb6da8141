import 'css/page-indicator.css';
import { $ } from 'platform/page';
import { PlainControl } from 'qv/ui/controlClasses/plain-control';
import { register } from 'qv/utils/register';

/**
 * A row of page dots, which get their look from the style sheet. A new page raises "selectedIndexChanged" on the
 * element, with `{ pageIndex }`, and then "change" on the indicator, with the index. Markup may give numbers as text.
 */
export class PageIndicator extends PlainControl {
  dotColor = 'rgba(93,93,93,1)';
  dotColorSelected = 'rgba(255,255,255,1)';
  dotGap = 4;
  /** Whether a tap goes to the tapped dot, or only one page towards it. */
  selectable = false;
  ignoreTap = false;

  private _numPages = 1;
  private _selectedIndex = 0;
  private _dotDiameter = 6;

  constructor() {
    super($('<ul class="page-indicators">'));
    this.$el.on('tap.PageIndicator', 'li', (event) => this.onTap($(event.currentTarget).index()));
    this.render();
  }

  get numPages(): number {
    return this._numPages;
  }

  set numPages(count: number | string) {
    this._numPages = Math.trunc(Number(count));
    this.render();
  }

  /** Wraps at both ends. */
  get selectedIndex(): number {
    return this._selectedIndex;
  }

  set selectedIndex(given: number | string) {
    const [index, count] = [Number(given), this._numPages];
    if (index === this._selectedIndex) return;
    const pageIndex = ((index % count) + count) % count || 0;
    this._selectedIndex = pageIndex;
    this.render();
    this.$el.trigger('selectedIndexChanged', { pageIndex });
    this.trigger('change', pageIndex);
  }

  get dotDiameter(): number {
    return this._dotDiameter;
  }

  set dotDiameter(diameter: number | string) {
    this._dotDiameter = Number(diameter);
    this.dotGap = Math.round((2 * this._dotDiameter) / 3);
  }

  nextPage(): void {
    this.selectedIndex = this._selectedIndex + 1;
  }

  previousPage(): void {
    this.selectedIndex = (this._selectedIndex || this._numPages) - 1;
  }

  goToPageAt(index: number): void {
    this.selectedIndex = index;
  }

  private render(): void {
    const dot = (_: unknown, index: number) =>
      $('<li class="part-indicator-dot page-indicator">').toggleClass('state-selected', index === this._selectedIndex);
    this.$el.empty().append(Array.from({ length: this._numPages }, dot));
  }

  private onTap(index: number): void {
    if (this.ignoreTap) return;
    if (this.selectable) this.goToPageAt(index);
    else if (index > this._selectedIndex) this.nextPage();
    else this.previousPage();
  }
}

register('qv.ui.PageIndicator', PageIndicator);
