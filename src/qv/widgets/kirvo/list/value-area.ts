import type { DataObjectList, DataRow } from 'qv/collections/data-object-list';
import { Carousel } from 'qv/ui/carousel';
import type { IndexPath } from 'qv/utils/path-util';
import { CHART_TYPES, type KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import { KirvoListRow } from 'qv/widgets/kirvo/kirvo-list-row';
import { MemberBar } from 'qv/widgets/kirvo/list/member-bar';
import { MemberColumn } from 'qv/widgets/kirvo/list/member-column';
import type { Member } from 'qv/widgets/kirvo/list/member-figures';

/** Completes a row for a column of one chart type, or for the selected type. */
export type MemberSource = (row: DataRow, type?: KirvoChartType) => Member;

const BAR_PADDING = '1 5';

/**
 * The value columns: on a phone a page of bars for each chart type, on a tablet one page of rows. They take no input,
 * and only the one on show is drawn and scrolled.
 */
export class ValueArea extends Carousel<MemberColumn> {
  /** Whether a phone's bars are replaced by their written values. Takes effect at the next `redraw`. */
  barValueLabelVisible = false;

  private readonly columns: MemberColumn[];
  private scrollPosition = 0;

  constructor(isPhone: boolean, memberOf: MemberSource) {
    super({ className: 'part-kirvo-values' });
    this.columns = isPhone ? CHART_TYPES.map((type) => this.barColumn(type, memberOf)) : [this.rowColumn(memberOf)];
    for (const column of this.columns) {
      Object.assign(column, { scrollingEnabled: false, enableVerticalScrollBar: false, blockRender: true });
    }
    this.length = this.columns.length;
    this.rendererFunction = (page) => this.columns[page];
    this.on(Carousel.EVENT_WILL_APPEAR, (_event, page) => {
      for (const column of this.columns) column.blockRender = column !== this.columns[page];
      this.columns[page].invalidateLayout();
      this.scrollAlong(this.scrollPosition);
      this.redraw();
    });
  }

  set rows(rows: DataObjectList | undefined) {
    for (const column of this.columns) column.rows = rows;
  }

  /** Moves in this very frame, so that values never lag behind their names. */
  scrollAlong(position: number): void {
    this.scrollPosition = position;
    const column = this.currentView;
    if (!column) return;
    column.validate();
    column.verticalScrollPosition = position;
    column.validate();
  }

  redraw(): void {
    this.currentView?.invalidateRenderers();
  }

  override destroy(): this {
    for (const column of this.columns) column.destroy();
    return super.destroy();
  }

  private barColumn(type: KirvoChartType, memberOf: MemberSource): MemberColumn {
    return new MemberColumn(
      `part-kirvo-list-column column-${type}`,
      () => new MemberBar({ tagName: 'li', padding: BAR_PADDING }),
      (bar: MemberBar, _path: IndexPath, row: DataRow) => {
        bar.member = memberOf(row, type);
        bar.barValueLabelVisible = this.barValueLabelVisible;
      },
    );
  }

  private rowColumn(memberOf: MemberSource): MemberColumn {
    return new MemberColumn(
      'part-kirvo-list-column column-0',
      () => new KirvoListRow(),
      (view: KirvoListRow, _path: IndexPath, row: DataRow) => {
        view.member = memberOf(row);
      },
    );
  }
}
