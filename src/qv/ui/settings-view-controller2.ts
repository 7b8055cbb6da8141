import 'css/settings.css';
import { ObservableModel } from 'qv/data/observable-model';
import { type Condition, conditionsHold } from 'qv/data/settings/conditions';
import { joinPath } from 'qv/data/settings/model-path';
import { withSpecifierTypes } from 'qv/data/settings/specifier-type';
import { SpecifierView } from 'qv/data/settings/specifier-view';
import type { Event } from 'qv/events/event';
import { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { ScrollView } from 'qv/ui/scroll-view';
import { GroupView } from 'qv/ui/settingsViewClasses/group-view';
import { ListSelectTableView } from 'qv/ui/settingsViewClasses/list-select-table-view';
import { type ItemDescription, ROW_BUILDERS, type SettingRow } from 'qv/ui/settingsViewClasses/setting-rows';
import { StackedView } from 'qv/ui/stacked-view';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import type { View2 } from 'qv/ui/view2';
import type { RequestedSize } from 'qv/ui/viewClasses/size-limits';
import { isSet } from 'qv/ui/viewClasses/validating-view';
import { ObjectUtil } from 'qv/utils/object-util';
import { UidUtil } from 'qv/utils/uid-util';

export type { ItemDescription };

/** Without `items`, the group is itself its one item. */
export interface GroupDescription extends ItemDescription {
  items?: ItemDescription[];
}

/** A finished `GroupView` is shown as it is, and stays its maker's to destroy. */
export type SettingsGroup = GroupDescription | GroupView;

export interface SettingsViewController2Options extends ViewControllerOptions {
  model?: object;
  groups?: SettingsGroup[];
  fullScreenView?: boolean;
}

const GROUP_MARGIN = 10;

/**
 * A scrolling page of grouped rows that is built from descriptions, each row bound to one path of the model. Owners
 * hear of changes from the model. The screen raises "child" with the key and title of a tapped child row, or with the
 * list and the row whose arrow was tapped.
 */
export class SettingsViewController2 extends withSpecifierTypes(ViewController) {
  /** The page holds one list that fills it and scrolls by itself. Read when the rows are built. */
  fullScreenView: boolean;

  protected scrollView?: ScrollView;

  private _model?: EventSource;
  private _groups?: SettingsGroup[];
  private stack?: StackedView;
  private rows: (SettingRow & ItemDescription)[] = [];
  private conditionalViews: [conditions: Condition[], view: View2][] = [];
  private builtViews: View2[] = [];
  /** True while a row is given a value of the model, which it reports just like one that the user enters. */
  private isShowingValue = false;

  constructor(options: SettingsViewController2Options = {}) {
    super({ ...options, classes: `${options.classes ?? ''} settings-view-controller`.trim() });
    this.fullScreenView = !!options.fullScreenView;
    this._groups = options.groups;
    if (options.model) this.model = options.model;
  }

  /** A plain record is wrapped, and receives the writes. Another event source is bound as it is, a field to a path. */
  get model(): ObservableModel {
    this._model ??= new ObservableModel();
    return this._model as ObservableModel;
  }

  set model(model: object) {
    this.followModel('off');
    this._model = model instanceof EventSource ? model : new ObservableModel(model);
    if (this.scrollView) this.followModel('on');
    for (const row of this.rows) this._updateViewModel(row);
    this.applyConditions();
  }

  get sanitizedModel(): Record<string, unknown> {
    const { model } = this;
    return ObjectUtil.sanitize(model instanceof ObservableModel ? model.toObject() : model);
  }

  /** Assigning builds the rows again, if there is a view. */
  get groups(): SettingsGroup[] | undefined {
    return this._groups;
  }

  set groups(groups: SettingsGroup[] | undefined) {
    this._groups = groups;
    if (this.scrollView) this.initialize();
  }

  /** The rows by their full keys, in the order of building. */
  get specifiers(): Record<string, SpecifierView[]> {
    const specifiers: Record<string, SpecifierView[]> = {};
    for (const { key = '', type, view } of this.rows) {
      specifiers[key] = [...(specifiers[key] ?? []), new SpecifierView(type, view)];
    }
    return specifiers;
  }

  /** The list of the radio or multi item with this full key, once it is built. */
  listFor(key: string): ListSelectTableView | undefined {
    const view = this.rows.find((row) => row.key === key)?.view;
    return view instanceof ListSelectTableView ? view : undefined;
  }

  override onCreateView(): void {
    const scrollView = new ScrollView({
      id: UidUtil.generateUID(),
      scrollStyle: ScrollView.SCROLL_STYLE_ELASTIC,
      scrollingEnabled: !this.fullScreenView,
    });
    this.scrollView = scrollView;
    this.el = scrollView.el;
    this.followModel('on');
    if (this._groups) this.initialize();
  }

  /** Builds the rows from `groups`, in place of those before. */
  initialize(): void {
    const { scrollView, fullScreenView } = this;
    if (!scrollView) return;
    this.discardRows();
    const stack = this.own(new StackedView({ className: `scroll-view-content${fullScreenView ? '' : ' grouped'}` }));
    stack.left = stack.right = 0;
    stack.margin = GROUP_MARGIN;
    if (fullScreenView) stack.top = stack.bottom = 0;
    for (const group of this._groups ?? []) {
      const view = group instanceof GroupView ? group : this.buildGroup(group);
      if (!view) continue;
      view.width = '100%';
      stack.addChild(view);
    }
    this.applyConditions();
    this.stack = stack;
    scrollView.scrollingEnabled = scrollView.autoSizeContent = !fullScreenView;
    scrollView.content = stack;
    this.refit();
  }

  /** A popover that wraps the screen takes the height of its rows. */
  override measure(width?: RequestedSize, height?: RequestedSize): void {
    super.measure(width, height);
    if (height !== 'auto' || !this.stack || this.fullScreenView) return;
    this.refit();
    this.recordHeight(height, this.stack.measuredHeight);
  }

  override layout(): void {
    super.layout();
    this.refit();
  }

  override onDestroyView(): void {
    this.followModel('off');
    this.discardRows();
    this.scrollView?.destroy();
    this.scrollView = undefined;
    super.onDestroyView();
  }

  /** Only while there is a view, so that a model which outlives the screen doesn't keep it. */
  private followModel(subscription: 'on' | 'off'): void {
    this.model[subscription](PropertyChangeEvent.PROPERTY_CHANGE, this.onModelChange, this);
  }

  private own<T extends View2>(view: T): T {
    this.builtViews.push(view);
    return view;
  }

  /** A group without any row is left out. */
  private buildGroup(group: GroupDescription): GroupView | undefined {
    const { footerText, ...ownItem } = group;
    const items = group.items?.map((item) => ({ ...item, key: joinPath(group.key, item.key) })) ?? [ownItem];
    const views = items.map((item) => this._parseSpecifier(item)).filter(isSet);
    if (views.length === 0) return undefined;

    const className = this.fullScreenView ? 'part-table-view' : 'part-table-view grouped-table-view';
    const view = this.own(new GroupView({ className }));
    view.headerText = group.title;
    view.content = views.length === 1 ? views[0] : this.stackOf(views);
    view.footerText = footerText;
    if (this.fullScreenView) view.top = view.bottom = 0;
    if (group.conditions) this.conditionalViews.push([group.conditions, view]);
    return view;
  }

  private stackOf(views: View2[]): StackedView {
    const stack = this.own(new StackedView());
    for (const view of views) stack.addChild(view);
    return stack;
  }

  private _parseSpecifier(item: ItemDescription): View2 | undefined {
    const built = ROW_BUILDERS[item.type ?? '']?.({ ...item, scroll: this.fullScreenView || item.scroll }, this);
    if (!built) {
      console.warn(`Specifier type: ${item.type} is not supported.`);
      return undefined;
    }
    const { view, parts = [] } = built;
    const row = { ...built, key: item.key, type: item.type };
    this.rows.push(row);
    this.builtViews.push(view, ...parts);
    if (item.className) view.className = item.className;
    this._updateViewModel(row);
    // A view reports its geometry by the same event.
    view.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path, value }) => {
      if (path && path === item.key && !this.isShowingValue) this.writeValue(path, value);
    });
    if (item.conditions) this.conditionalViews.push([item.conditions, view]);
    return view;
  }

  private valueAt(path: string): unknown {
    const { model } = this;
    return model instanceof ObservableModel ? model.get(path) : Reflect.get(model, path);
  }

  private writeValue(path: string, value: unknown): void {
    const { model } = this;
    if (model instanceof ObservableModel) model.set(path, value);
    else Reflect.set(model, path, value);
  }

  /** The value is read from the model, not from a change record: an earlier listener may have corrected it. */
  private _updateViewModel({ key, type, show }: SettingRow & ItemDescription): void {
    const value = key ? this.valueAt(key) : undefined;
    if (!isSet(value)) return;
    if (!show) {
      console.warn(`View type: ${type} not supported`);
      return;
    }
    this.isShowingValue = true;
    try {
      show(value);
    } finally {
      this.isShowingValue = false;
    }
  }

  private onModelChange(_event: Event, { path }: PropertyChangeEvent): void {
    for (const row of this.rows) {
      if (row.key === path) this._updateViewModel(row);
    }
    this.applyConditions();
  }

  private applyConditions(): void {
    const { model } = this;
    const data = model instanceof ObservableModel ? model.get() : model;
    let hasChanged = false;
    for (const [conditions, view] of this.conditionalViews) {
      const display = conditionsHold(conditions, data, (path) => this.valueAt(path)) ? '' : 'none';
      hasChanged ||= view.el.style.display !== display;
      view.el.style.display = display;
    }
    if (hasChanged) this.refit();
  }

  private refit(): void {
    if (!this.stack?.el.isConnected) return;
    this.stack.refit();
    this.scrollView?.layout();
  }

  private discardRows(): void {
    for (const group of this.stack?.children ?? []) group.$el.detach();
    if (this.scrollView) this.scrollView.content = null;
    for (const view of this.builtViews.reverse()) view.destroy();
    this.stack = undefined;
    this.rows = [];
    this.conditionalViews = [];
    this.builtViews = [];
  }
}
