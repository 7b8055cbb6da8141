import type { SortOrderName } from 'platform/engine-protocol/state';
import { Carousel } from 'qv/ui/carousel';
import { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import { KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import type { KpiItem } from 'qv/widgets/kirvo/data/kpi-item';
import { EVENT_SORT, KirvoRow, nextOrderOf } from 'qv/widgets/kirvo/kirvo-row';

export const HEADER_HEIGHT = 30;
/** On a tablet, the heading over the bars only names the period. */
const TABLET_SORTABLE_CELLS = 2;

/** The headings of a phone's three pages, or of a tablet's target, value and bar columns. */
export function headingsOf(item: KpiItem, isPhone: boolean): (string | undefined)[] {
  const { title, percentLabel, periodLabel, selectedChartType: type } = item;
  const variation = getString('veveravod_client.Variation');
  if (isPhone) return [title.label, variation, percentLabel];
  if (type === KirvoChartType.VARIATION) return [variation, undefined, periodLabel];
  if (type === KirvoChartType.PERCENT) return [percentLabel, undefined, periodLabel];
  const { base, target } = item.captions;
  return [target, base, item.comparesPeriods ? base : periodLabel];
}

/** The member list's headings. A tap raises `EVENT_SORT`, with index 0 for the key column and 1 to 3 for the others. */
export class KirvoListColumnHeaders extends View2 {
  readonly columns = new KirvoRow();
  readonly carousel = new Carousel({ className: 'part-kirvo-list-column-header', height: HEADER_HEIGHT });
  private readonly keyCell = new View2({ className: 'part-kirvo-title-cell-header sortable' });

  /** With `scrollView`, as on a phone, each value heading is a page, and there is a gripper to drag the list by. */
  constructor(private readonly scrollView: boolean) {
    super({ className: 'kirvo-list-header', height: HEADER_HEIGHT });
    const { columns, carousel, keyCell } = this;
    this.addChild(keyCell);
    this.addChild(carousel);
    if (scrollView) this.$el.append('<div class="part-drag-gripper">');

    carousel.length = scrollView ? columns.cells.length : 1;
    carousel.rendererFunction = (page) => (scrollView ? columns.cells[page] : columns);
    columns.makeSelectable(scrollView ? columns.cells.length : TABLET_SORTABLE_CELLS);
    columns.on(EVENT_SORT, (_event, order, index) => this.trigger(EVENT_SORT, order, index + 1));
    keyCell.$el.on('tap', () => this.trigger(EVENT_SORT, nextOrderOf(keyCell), 0));
  }

  set keyColumnLabel(text: string) {
    this.keyCell.$el.text(text);
  }

  changeLabels(item: KpiItem): void {
    this.columns.showTexts(headingsOf(item, this.scrollView));
  }

  clearSortState(): void {
    this.keyCell.state = 'default';
    this.columns.removeChildState();
  }

  applySortState(index: number, order: SortOrderName): void {
    [this.keyCell, ...this.columns.cells][index].state = order.toLowerCase();
  }

  override destroy(): this {
    for (const part of [this.columns, this.carousel, this.keyCell]) part.destroy();
    return super.destroy();
  }
}
