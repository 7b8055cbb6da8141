/*
 * Renders groups of specifiers as a form and keeps the rows in step with them. The constructor
 * fills the frame template, then appends each item's row to the body at its group's index, so
 * bodies and groups must have the same order. A change of a specifier updates a text or rebuilds
 * the row. The model isn't watched: `show` and `applyConditions` have to be called when it
 * changes. The owner supplies the model and the rows' actions and hears of size changes. Listeners
 * sit on specifiers that can outlive the form, so it must end with `destroy`.
 */
import 'css/table-view.css';
import { $ } from 'platform/page';
import { conditionsHold } from 'qv/data/settings/conditions';
import { joinPath } from 'qv/data/settings/model-path';
import { SpecifierType } from 'qv/data/settings/specifier-type';
import type { PropertyChangeEvent } from 'qv/events/property-change-event';
import type { FormRow, RowContext } from 'qv/ui/settingsViewClasses/form-row';
import { FORM_ROWS, TYPE_ITEM_VIEW, TYPE_PARALLEL_CHILD } from 'qv/ui/settingsViewClasses/form-rows';
import { rowClasses, type Specifier } from 'qv/ui/settingsViewClasses/specifier';
import { afterCollapse, markLastCells } from 'qv/ui/tableViewClasses/table-markup';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { UidUtil } from 'qv/utils/uid-util';
import holderTemplate from 'templates/qv/ui/settings/group-holder.html';
import frameTemplate from 'templates/qv/ui/table-view/grouped-table-view.html';

/**
 * Rows of these types get a running number as part id, not their key.
 */
const CHILD_TYPES = [SpecifierType.TYPE_CHILD, TYPE_PARALLEL_CHILD];

/** The screen, as its form sees it. */
export interface FormOwner {
  /**
   * Asked again at each pass over the conditions, so the form keeps no model of its own.
   */
  currentModel(): object;
  /** What the row of an item may ask of the screen. */
  actionsFor(specifier: Specifier, path: string): Omit<RowContext, 'specifier' | 'path' | 'cell'>;
  /**
   * Called when groups appear or vanish, when a row has finished moving and when a row has been
   * rebuilt.
   */
  resized(): void;
}

interface Item {
  specifier: Specifier;
  path: string;
  /** The row's part id: the item's key, or for a child row a running number. */
  id?: string | number;
  row?: FormRow;
}

/**
 * Makes the template's data for one group. Classes pass through a Set, so a group that already has
 * "clear-background" doesn't get it twice when its last item is a button bar. For a group view
 * this also writes a new `holderId` into the caller's specifier.
 */
function groupRecord(group: Specifier, hidden: boolean): object {
  if (group.type === TYPE_ITEM_VIEW) throw new Error('Not implemented');
  const endsInBar = group.items?.at(-1)?.type === SpecifierType.TYPE_BUTTON_BAR;
  const classes = new Set([...rowClasses(group).split(' '), endsInBar ? 'clear-background' : '']);
  const record = { hidden, headerText: group.title, footerText: group.footerText, className: [...classes].join(' ') };
  if (group.type !== SpecifierType.TYPE_GROUP_VIEW) return record;
  group.holderId = UidUtil.generateUID();
  return { ...record, type: 'unwrapped', tmpl: holderTemplate, holderId: group.holderId };
}

/** The rendered groups and rows of a `SettingsViewController`. It follows observable changes of their specifiers. */
export class SettingsForm {
  readonly $el: JQuery;

  /**
   * Unique to each form, so `destroy` removes its own listeners and leaves others on the same
   * specifiers.
   */
  private readonly namespace = `.${UidUtil.generateUID()}`;
  private readonly items: Item[] = [];
  /** Of each group: its list of rows, or the holder of its element. */
  private readonly $bodies: JQuery;
  private readonly groups: readonly Specifier[];
  private childCount = 0;
  private cancelRelayout?: () => void;

  constructor(
    groups: readonly Specifier[],
    headersHidden: boolean,
    private readonly owner: FormOwner,
  ) {
    // A copy, so that `destroy` unbinds the groups bound here even if the caller's array changes
    // later.
    this.groups = [...groups];
    this.$el = parseMarkup(frameTemplate({ groups: groups.map((group) => groupRecord(group, headersHidden)) }));
    this.$bodies = this.$el.addClass('settings-form').children('ul, .group-holder');
    groups.forEach((group, index) => {
      this.$bodies.eq(index).append(group.el ?? $());
      this.observe(group, (change) => this.onGroupChange(index, change));
      for (const specifier of group.items ?? []) this.addItem(specifier, joinPath(group.key, specifier.key), index);
    });
    // Needs all rows in place. The result is dropped, so the owner isn't told of a resize during
    // construction.
    this.updateVisibility();
  }

  show(path: string, value: unknown): void {
    for (const item of this.items) {
      // Items may share a path, so the loop goes on after a match.
      if (item.specifier.key && item.path === path) item.row?.show?.(value);
    }
  }

  /** Groups come and go at once; rows collapse and expand. */
  applyConditions(): void {
    const { hasChanged, movingRow } = this.updateVisibility();
    if (hasChanged) this.owner.resized();
    if (!movingRow) return;
    // Drops a wait that is still pending, so that after two quick changes the owner is told when
    // the later movement ends.
    this.cancelRelayout?.();
    this.cancelRelayout = afterCollapse(movingRow, () => this.owner.resized());
  }

  layout(): void {
    for (const { row } of this.items) row?.layout?.();
  }

  /** The elements that group views have brought stay whole. */
  destroy(): void {
    this.cancelRelayout?.();
    // Listeners go first, so no change can rebuild a row while the rows are being destroyed.
    $([...this.groups, ...this.items.map(({ specifier }) => specifier)]).off(this.namespace);
    for (const { row } of this.items) row?.destroy?.();
    // jQuery's `remove` also clears the data and handlers of everything inside; elements detached
    // beforehand keep theirs.
    this.$bodies.filter('.group-holder').children().detach();
    this.$el.remove();
  }

  private addItem(specifier: Specifier, path: string, groupIndex: number): void {
    // A child row, an item "name" and a second child row get 1, "name" and 2. The id is stored in
    // the item, so a rebuilt row keeps it.
    const id = CHILD_TYPES.includes(specifier.type ?? '') ? ++this.childCount : specifier.key;
    const item: Item = { specifier, path, id };
    item.row = this.buildRow(item);
    // Such an item is neither kept nor observed, so a later change of its type brings no row.
    if (!item.row) return;
    this.items.push(item);
    this.$bodies.eq(groupIndex).append(item.row.$el);
    this.observe(specifier, (change) => this.onItemChange(item, change));
  }

  /** A type that isn't known gets no row. */
  private buildRow({ specifier, path, id }: Item): FormRow | undefined {
    const actions = this.owner.actionsFor(specifier, path);
    const cell = { id, label: specifier.title, className: rowClasses(specifier) };
    const row = FORM_ROWS[specifier.type ?? '']?.({ ...actions, specifier, path, cell });
    row?.show?.(actions.read());
    return row;
  }

  private observe(specifier: Specifier, handler: (change: PropertyChangeEvent) => void): void {
    // jQuery can wrap a plain object, so events triggered on the specifier arrive here like those
    // of an element.
    $([specifier]).on(`propertyChange${this.namespace}`, (_event, change) => handler(change));
  }

  private onGroupChange(index: number, { path, oldValue, value }: PropertyChangeEvent): void {
    const $body = this.$bodies.eq(index);
    const $header = $body.prev('.part-table-header');
    if (path === 'title') $header.text(String(value ?? ''));
    if (path === 'className')
      $body
        .add($header)
        .removeClass(String(oldValue ?? ''))
        .addClass(String(value ?? ''));
  }

  private onItemChange(item: Item, { path, value }: PropertyChangeEvent): void {
    const previous = item.row;
    // Only the text is replaced; a rebuild would discard the field along with its focus and caret.
    if (path === 'prefix' || path === 'suffix') {
      previous?.$el.find(`[data-part-id="${path}"]`).text(String(value ?? ''));
      return;
    }
    // Built before the old row goes: if the type has no builder now, the old row stays.
    const row = this.buildRow(item);
    if (!previous || !row) return;
    item.row = row;
    previous.destroy?.();
    previous.$el.replaceWith(row.$el);
    // The new row lacks the collapsed state of the old one, so the conditions are applied again.
    this.applyConditions();
    this.owner.resized();
  }

  private updateVisibility(): { hasChanged: boolean; movingRow?: HTMLElement } {
    const model = this.owner.currentModel();
    let hasChanged = false;
    let movingRow: HTMLElement | undefined;
    this.groups.forEach(({ conditions }, index) => {
      const $body = this.$bodies.eq(index);
      const hidden = !conditionsHold(conditions, model);
      // Must read the old state before `prop` overwrites it below. Once true, the comparison is
      // skipped, but the write still runs for each group.
      hasChanged ||= hidden !== $body.prop('hidden');
      $body.add($body.prev('.part-table-header')).add($body.next('.part-table-footer')).prop({ hidden });
    });
    for (const { specifier, row } of this.items) {
      const isShown = conditionsHold(specifier.conditions, model);
      // Equal flags mean a change: collapsed but to be shown, or expanded but to be hidden. If
      // several rows move, the last one is returned and its end stands for all.
      if (row?.$el.hasClass('state-collapsed') === isShown) movingRow = row.$el[0];
      row?.$el.toggleClass('state-collapsed', !isShown).toggleClass('state-uncollapsed', isShown);
    }
    markLastCells(this.$el);
    return { hasChanged, movingRow };
  }
}
