import 'css/list.css';
import { $ } from 'platform/page';
import { pointerAt } from 'platform/pointer';
import { loadTemplate, resolveTemplate, type TemplateSource, toTemplateId } from 'qv/core/template';
import { tapOnKey } from 'qv/ui/controlClasses/keys';
import { ListReorder } from 'qv/ui/controlClasses/list-reorder';
import { findPart } from 'qv/ui/controlClasses/parts';
import { applyTap, followMove } from 'qv/ui/tableViewClasses/index-selection';
import { View, type ViewOptions } from 'qv/ui/view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { register } from 'qv/utils/register';
import listItemTemplate from 'templates/qv/ui/list-item.html';

/** An item template may read any further members, and gets `selected` as well. */
export interface ListItem<Value = unknown> {
  value: Value;
  label?: string;
}

/** Raised on the document during a tap, before the tap reaches its item: that tap then selects nothing. */
export const DRILL_DOWN_EVENT = 'DRILL_DOWN_EVENT';

const GRIP = '.part-grippy';
const SELECTED_CLASSES = 'selected state-selected';

/** It concerns only the tap under way, so it is shared by all lists and outlives no turn. */
let isDrillingDown = false;

$(document).on(DRILL_DOWN_EVENT, () => {
  isDrillingDown = true;
  setTimeout(() => {
    isDrillingDown = false;
  });
});

/**
 * A short list, rendered whole, whose items are selected by tapping and reordered by their grips. Every accepted tap
 * raises the page-library event "change" on it, with the item's index and value.
 */
export class List<Value = unknown> extends View {
  /** False makes taps and grips inert. */
  enabled?: boolean;
  multipleSelectionEnabled?: boolean;

  declare private $container: JQuery;
  private _data?: ListItem<Value>[];
  private _selectedIndices?: number[];
  private _itemTmpl?: TemplateSource;
  private reorder?: ListReorder;

  constructor(options: ViewOptions = {}) {
    super({ ...options, tagName: options.tagName ?? 'ul' });
  }

  /** A reorder moves the item within this array, observably. */
  get data(): ListItem<Value>[] | undefined {
    return this._data;
  }

  set data(data: ListItem<Value>[] | undefined) {
    this._data = data;
    this.invalidateProperty('data');
  }

  /** In the order of selection. Taps change this array in place. */
  get selectedIndices(): number[] {
    this._selectedIndices ??= [];
    return this._selectedIndices;
  }

  set selectedIndices(indices: number[]) {
    if (indices === this._selectedIndices) return;
    this._selectedIndices = indices;
    this.invalidateProperty('selectedIndices');
  }

  /** The values of the selected items. Those that no item has are dropped. */
  get selectedItems(): Value[] {
    return this.selectedIndices.flatMap((index) => this._data?.[index] ?? []).map(({ value }) => value);
  }

  set selectedItems(values: readonly Value[] | null | undefined) {
    this.selectedIndices = (this._data ?? []).flatMap(({ value }, index) => (values?.includes(value) ? index : []));
  }

  /** Renders one "li". A template that is named by its id is loaded first. */
  get itemTmpl(): TemplateSource {
    return this._itemTmpl ?? listItemTemplate;
  }

  set itemTmpl(source: TemplateSource) {
    this._itemTmpl = typeof source === 'string' && !source.includes('#') ? toTemplateId(source) : source;
    this.invalidateProperty('itemTmpl');
  }

  override initialize(): void {
    const $part = findPart(this.$el, 'list');
    this.$container = $part.length > 0 ? $part.first() : this.$el;
    this.$container
      .off('.List')
      .on('tap.List', '> li', (event) => this.onTap(event))
      .on('keydown.List', '> li', tapOnKey)
      .on('mousedown.List touchstart.List', GRIP, (event) => this.onGrip(event));
  }

  override render(changed: Changes = null): void {
    super.render(changed);
    if (hasChanged(changed, 'data', 'itemTmpl', 'selectedIndices')) this.renderItems();
  }

  override destroy(): void {
    this.reorder?.abandon();
    this.$container?.off('.List');
    super.destroy();
  }

  private renderItems(): void {
    const source = this.itemTmpl;
    const template = resolveTemplate(source);
    if (!template) {
      void loadTemplate(String(source)).then(() => this.renderItems());
      return;
    }
    // The list's own template may still be on its way.
    if (!this.$container || !this._data) return;
    this.reorder?.abandon();
    this.reorder = undefined;
    const items = this._data.map((item, index) => ({ ...item, selected: this.selectedIndices.includes(index) }));
    const focused = this.$container.children(':focus').index();
    this.$container.html(items.map((item) => template(item)).join(''));
    this.$container.children().attr({ role: this.multipleSelectionEnabled ? 'checkbox' : 'radio', tabindex: 0 });
    this.markSelection();
    this.$container.children()[focused]?.focus();
    // A scroller around the list leaves the presses on such elements alone.
    this.$container.find(GRIP).addClass('greedy-pointer-events');
  }

  private onTap({ currentTarget, target }: JQuery.TriggeredEvent): void {
    const selects = !isDrillingDown;
    isDrillingDown = false;
    if (this.enabled === false || target.closest(GRIP)) return;
    const $items = this.$container.children('li');
    const index = $items.index(currentTarget);
    if (selects) {
      applyTap(this.selectedIndices, index, this);
      this.markSelection();
    }
    $(this).triggerHandler('change', [index, this._data?.[index]?.value]);
  }

  private markSelection(): void {
    this.$container.children('li').each((at, item) => {
      const isSelected = this.selectedIndices.includes(at);
      $(item).toggleClass(SELECTED_CLASSES, isSelected).attr('aria-checked', String(isSelected));
    });
  }

  private onGrip({ currentTarget, originalEvent, button }: JQuery.TriggeredEvent): void {
    if (this.enabled === false || this.reorder || button) return;
    const $item = this.$container.children().has(currentTarget);
    this.reorder = new ListReorder($item, pointerAt(originalEvent)?.clientY ?? 0, (from, to) => {
      this.reorder = undefined;
      if (from === to || !this._data) return;
      followMove(this.selectedIndices, from, 1, to);
      $.observable(this._data).move(from, to);
    });
  }
}

register('qv.ui.List', List);
