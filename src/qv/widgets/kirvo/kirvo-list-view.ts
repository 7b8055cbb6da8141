import 'css/kirvo/list.css';
import type { SortOrderName } from 'platform/engine-protocol/state';
import { pointerAt } from 'platform/pointer';
import { setProperties } from 'platform/set-properties';
import type { BatchAnswer } from 'qv/collections/batch-list';
import type { DataObjectList, DataRow } from 'qv/collections/data-object-list';
import type { Comparison } from 'qv/data/comparison';
import type { DataObject } from 'qv/data/data-object';
import { FormFactor, type FormFactorName } from 'qv/data/device/form-factor';
import { CollectionEvent } from 'qv/events/collection-event';
import { SelectionEvent } from 'qv/events/selection-event';
import { ActivateGestureDetector } from 'qv/gestures/activate-gesture-detector';
import { FlingGestureDetector } from 'qv/gestures/fling-gesture-detector';
import type { GestureFlingEvent } from 'qv/gestures/gesture-fling-event';
import type { GestureTapEvent } from 'qv/gestures/gesture-tap-event';
import { Direction } from 'qv/layout/direction';
import type { PkField } from 'qv/pelisk/pk-field';
import { View2 } from 'qv/ui/view2';
import { cycleChartType, KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import { KpiField } from 'qv/widgets/kirvo/data/kpi-field';
import type { KpiItem } from 'qv/widgets/kirvo/data/kpi-item';
import { HEADER_HEIGHT, KirvoListColumnHeaders } from 'qv/widgets/kirvo/kirvo-list-column-headers';
import { barWidthIn, EVENT_SORT } from 'qv/widgets/kirvo/kirvo-row';
import { KeyColumn } from 'qv/widgets/kirvo/list/key-column';
import { sortFieldOf } from 'qv/widgets/kirvo/list/member-figures';
import { ValueArea } from 'qv/widgets/kirvo/list/value-area';

const MIN_KEY_WIDTH = 200;
/** The key column's share of the list's width. */
const KEY_SHARE = { phone: 0.5, tablet: 0.36, widened: 0.75 };
/** In pixels per second. */
const PAGE_FLING_SPEED = 500;

/** The parts that differ between a phone and a tablet. */
interface Parts {
  formFactor: FormFactorName;
  header: KirvoListColumnHeaders;
  carousel: ValueArea;
  detectors: { destroy(): void }[];
}

interface Sort {
  /** What the list showed when it was sorted, and under which headings. The arrow is true of nothing else. */
  context: string;
  order: SortOrderName;
  heading: number;
}

/**
 * The board's members, with the selected indicator's figures for each. The row under the highlight is the selected
 * member; `SELECTION_CHANGE` is raised once the engine knows. A fling raises "propertyChange" for "selectedChartType".
 */
export class KirvoListView extends View2 {
  readonly titleColumn = new KeyColumn();
  /** Judges the rows. A change shows at the next `reset` or `redraw`. */
  comparison?: Comparison;

  private parts?: Parts;
  private table?: DataObject;
  private fields: readonly PkField[] = [];
  private item?: KpiItem;
  private chartType = KirvoChartType.MEASURE;
  private sort?: Sort;
  private isKeyWidened = false;

  constructor() {
    super({ className: 'kirvo-list-view' });
    const { titleColumn } = this;
    this.$el.append('<div class="part-kirvo-highlight-row">', titleColumn.el);
    titleColumn.on(KeyColumn.EVENT_TOP_ROW, (_event, index) => this.select(index));
    titleColumn.onMove(() => this.parts?.carousel.scrollAlong(titleColumn.verticalScrollPosition));
  }

  get dataObjectList(): DataObjectList | undefined {
    return this.table?.list;
  }

  get selectedRow(): BatchAnswer<DataRow> {
    return this.dataObjectList?.getItemAt(this.dataObjectList.selectedIndices?.[0] ?? 0);
  }

  /** Shows another table, from its first row. */
  set dataObject(table: DataObject | undefined) {
    const previous = this.leaveList();
    this.table = table;
    table?.list
      .on(SelectionEvent.SELECTION_CHANGE, () => this.trigger(SelectionEvent.SELECTION_CHANGE), this)
      .on(CollectionEvent.COLLECTION_CHANGE, this.markEmpty, this);
    this.markEmpty();
    this.titleColumn.rewind();
    // The engine may still hold a row from an earlier visit to this table.
    if (previous) this.select(0);
    this.loadFields();
  }

  /** The selected indicator in the selected period, which the headings name. */
  set indicator(item: KpiItem) {
    this.item = item;
    this.showHeadings();
  }

  get selectedChartType(): KirvoChartType {
    return this.chartType;
  }

  set selectedChartType(type: KirvoChartType) {
    if (type !== this.chartType) this.turnTo(type, Direction.RIGHT);
  }

  /** Builds the headings and the value columns for a form factor, unless they are there already. */
  updateRendererFunction(formFactor: FormFactorName): void {
    if (formFactor === this.parts?.formFactor) return;
    this.destroyParts();
    const isPhone = formFactor === FormFactor.PHONE;
    const header = new KirvoListColumnHeaders(isPhone);
    const carousel = new ValueArea(isPhone, (row, type = this.chartType) => {
      return { row, type, fields: this.fields, comparison: this.comparison };
    });
    this.parts = { formFactor, header, carousel, detectors: isPhone ? this.detectPhoneGestures() : [] };
    this.isKeyWidened = false;
    this.$el.attr('data-form-factor', formFactor).append(carousel.el, header.el);
    header.on(EVENT_SORT, (_event, order, heading) => this.sortBy(heading, order));
    carousel._index = header.carousel._index = isPhone ? this.chartType : 0;
    carousel.scrollAlong(this.titleColumn.verticalScrollPosition);
    if (this.fields.length > 0) this.showRows();
    this.invalidateLayout();
  }

  /** Fetches the rows and their ranges again, after the engine has been told of another indicator or period. */
  reset(): void {
    this.table?.reset();
    this.loadFields();
    this.dataObjectList?.refresh();
  }

  redraw(): void {
    this.parts?.carousel.redraw();
  }

  override layout(): void {
    super.layout();
    if (!this.parts) return;
    const { header, carousel } = this.parts;
    const { pixelWidth: width, keyWidth } = this;
    const height = this.pixelHeight - HEADER_HEIGHT;
    this.el.style.setProperty('--key-width', `${keyWidth}px`);
    this.el.style.setProperty('--bar-width', `${barWidthIn(width - keyWidth)}px`);
    header.carousel.width = width - keyWidth;
    setProperties(this.titleColumn, { top: HEADER_HEIGHT, width, height });
    Object.assign(carousel, { top: HEADER_HEIGHT, width: width - keyWidth, height });
    for (const part of [header.carousel, this.titleColumn, carousel]) part.validate();
    carousel.scrollAlong(this.titleColumn.verticalScrollPosition);
  }

  override destroy(): this {
    this.leaveList();
    this.table = undefined;
    this.destroyParts();
    this.titleColumn.destroy();
    return super.destroy();
  }

  private get isPhone(): boolean {
    return this.parts?.formFactor === FormFactor.PHONE;
  }

  private get keyWidth(): number {
    const share = KEY_SHARE[this.isKeyWidened ? 'widened' : (this.parts?.formFactor ?? FormFactor.TABLET)];
    return Math.max(Math.trunc(share * this.pixelWidth), MIN_KEY_WIDTH);
  }

  private get sortContext(): string {
    return [this.parts?.formFactor, this.item?.comparison.id, this.chartType, this.item?.selectedValueIndex].join();
  }

  /** Without members, nothing is under the highlight. */
  private markEmpty(): void {
    this.$el.toggleClass('state-empty', this.dataObjectList?.length === 0);
  }

  private leaveList(): DataObjectList | undefined {
    return this.dataObjectList
      ?.off(SelectionEvent.SELECTION_CHANGE, null, this)
      .off(CollectionEvent.COLLECTION_CHANGE, null, this);
  }

  private select(index: number): void {
    if (this.dataObjectList) this.dataObjectList.selectedIndices = [index];
  }

  private loadFields(): void {
    const { table } = this;
    table?.getFields(true).done((fields) => {
      if (table !== this.table) return;
      this.fields = fields;
      this.showRows();
    });
  }

  private showRows(): void {
    this.titleColumn.rows = this.dataObjectList;
    if (this.parts) this.parts.carousel.rows = this.dataObjectList;
    this.showHeadings();
  }

  private showHeadings(): void {
    const header = this.parts?.header;
    if (!header) return;
    header.keyColumnLabel = this.fields[KpiField.KEY]?.name ?? '';
    if (this.item) header.changeLabels(this.item);
    header.clearSortState();
    if (this.sort?.context === this.sortContext) header.applySortState(this.sort.heading, this.sort.order);
  }

  private sortBy(heading: number, order: SortOrderName): void {
    const { dataObjectList: rows, sort: previous } = this;
    if (!rows) return;
    const sort = { context: this.sortContext, heading, order };
    this.sort = sort;
    this.showHeadings();
    rows
      .sort(sortFieldOf(heading, this.chartType, this.isPhone, this.comparison), order)
      .done(() => {
        this.titleColumn.rewind();
        this.select(0);
      })
      .fail(() => {
        if (this.sort === sort) this.sort = previous;
        this.showHeadings();
      });
  }

  private turnTo(type: KirvoChartType, from: typeof Direction.LEFT | typeof Direction.RIGHT): void {
    this.chartType = type;
    if (this.parts && this.isPhone) {
      for (const carousel of [this.parts.carousel, this.parts.header.carousel]) {
        Object.assign(carousel, { index: type, _direction: from });
      }
    } else {
      this.redraw();
    }
    this.showHeadings();
  }

  /** Taps are heard inside the scroller, which passes on only the presses that scroll nothing. */
  private detectPhoneGestures(): Parts['detectors'] {
    const [rows] = this.titleColumn.$el.find('ul');
    return [
      new ActivateGestureDetector(rows, this._handleSingleTap, this, true, 1),
      new ActivateGestureDetector(rows, this._handleDoubleTap, this, true, 2),
      new FlingGestureDetector(this.el, this._handleFling, this, true, 1, 1),
    ];
  }

  private _handleSingleTap({ systemEvent }: GestureTapEvent): void {
    this.titleColumn.raiseRowAt(pointerAt(systemEvent)?.clientY ?? 0);
  }

  private _handleDoubleTap({ systemEvent }: GestureTapEvent): void {
    if (!this.parts) return;
    if ((pointerAt(systemEvent)?.clientX ?? 0) < this.keyWidth) {
      this.isKeyWidened = !this.isKeyWidened;
      this.invalidateLayout();
    } else {
      this.parts.carousel.barValueLabelVisible = !this.parts.carousel.barValueLabelVisible;
      this.redraw();
    }
  }

  private _handleFling({ velocityX, velocityY }: GestureFlingEvent): void {
    if (Math.abs(velocityX) <= Math.max(Math.abs(velocityY), PAGE_FLING_SPEED)) return;
    const goesBack = velocityX > 0;
    this.turnTo(cycleChartType(this.chartType, goesBack ? -1 : 1), goesBack ? Direction.LEFT : Direction.RIGHT);
    this.triggerPropertyChange('selectedChartType', this.chartType);
  }

  private destroyParts(): void {
    if (!this.parts) return;
    const { header, carousel, detectors } = this.parts;
    this.parts = undefined;
    for (const detector of detectors) detector.destroy();
    for (const view of [header, carousel]) this.removeChild(view.destroy());
  }
}
