import 'css/button.css';
import 'css/table-cell.css';
import type { EventType } from 'qv/events/event-source';
import { tapOnKey } from 'qv/ui/controlClasses/keys';
import { accessoryMarkup } from 'qv/ui/tableViewClasses/cell-accessories';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellEditingStyle } from 'qv/ui/tableViewClasses/cell-editing-style';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import { ViewDataRenderer } from 'qv/ui/view-data-renderer';
import { View2, type View2Options } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import type { IndexPath } from 'qv/utils/path-util';
import { PointerEventUtil } from 'qv/utils/pointer-event-util';
import { swallowEvent } from 'qv/utils/swallow-event';
import imageTemplate from 'templates/qv/ui/table-view/cells/image-view.html';
import subtitleTemplate from 'templates/qv/ui/table-view/cells/subtitle-content.html';
import cellTemplate from 'templates/qv/ui/table-view/cells/table-view-cell.html';

/** The class that shows the delete button. */
const ARMED = 'state-edit-active';

/** The arguments that every event of a row starts with. */
export type RowArguments = [path: IndexPath, data: unknown];

/** Hears of a cell's events after its listeners have. */
export interface CellDelegate {
  tap?(this: TableViewCell2, path: IndexPath, data: unknown): void;
  accessoryTap?(this: TableViewCell2, path: IndexPath, data: unknown): void;
  delete?(this: TableViewCell2, path: IndexPath, data: unknown): void;
}

export type CellContentView = View2 & { data?: unknown };

interface CellState {
  data?: unknown;
  contentView?: CellContentView | null;
  accessoryType: CellAccessoryType;
  accessoryView?: View2 | null;
  selectionMode: SelectionMode;
  selected: boolean;
  partiallySelected: boolean;
  editing: boolean;
  editingStyle?: CellEditingStyle;
  editingActive: boolean;
  reorderEnabled?: boolean;
  imageViewClassName?: string | null;
  imageViewUrl?: string | null;
}

/** A row with a content view, an image, accessories at both ends and editing controls, in a table or on its own. */
export class TableViewCell2 extends View2 {
  static readonly PART_CONTENT = 'content';
  static readonly PART_CORE = 'core';
  static readonly PART_IMAGE_VIEW = 'imageView';
  static readonly PART_ACCESSORY_VIEW_LEFT = 'accessoryViewLeft';
  static readonly PART_ACCESSORY_VIEW_RIGHT = 'accessoryViewRight';
  static readonly PART_DELETE_ICON = 'delete-icon';
  static readonly PART_DELETE_BUTTON = 'delete-button';

  static readonly EVENT_TAP: EventType<[...RowArguments, tap: JQuery.TriggeredEvent]> = 'tap';
  static readonly EVENT_ACCESSORY_TAP: EventType<RowArguments> = 'accessoryTap';
  static readonly EVENT_DELETE: EventType<RowArguments> = 'delete';
  static readonly EVENT_EDIT_ACTIVATE: EventType<RowArguments> = 'editActivate';
  /** The grip was pressed, this far from its top-left corner. */
  static readonly EVENT_REORDER: EventType<[path: IndexPath, offsetX: number, offsetY: number, data: unknown]> =
    'reorder';

  /** Written by the table or the screen, and carried by every event. */
  path: IndexPath = [];
  delegate?: CellDelegate | null;
  /** Whether taps on the row do anything, so that the keyboard reaches it too. */
  pressable = true;

  private readonly ownContentView = new ViewDataRenderer({ tmpl: subtitleTemplate });
  private readonly cell: CellState = {
    contentView: this.ownContentView,
    accessoryType: CellAccessoryType.NONE,
    selectionMode: SelectionMode.NONE,
    selected: false,
    partiallySelected: false,
    editing: false,
    editingActive: false,
  };
  /** What the two accessory parts hold. */
  private shownAccessories: { left?: string | View2; right?: string | View2 } = {};

  constructor(options: View2Options = {}) {
    super({ tmpl: cellTemplate, ...options });
  }

  /** Handed to the content view. The cell may be showing another row now, so an armed delete button goes at once. */
  get data(): unknown {
    return this.cell.data;
  }

  set data(data: unknown) {
    if (this.hasElement) this.$el.removeClass(ARMED);
    this.assign('data', data);
  }

  /** By default it shows the data's `label` and `detailLabel`. */
  get contentView(): CellState['contentView'] {
    return this.cell.contentView;
  }

  set contentView(view: CellState['contentView']) {
    this.change(this.cell, 'contentView', view);
  }

  get accessoryType(): CellAccessoryType {
    return this.cell.accessoryType;
  }

  set accessoryType(type: CellAccessoryType | null | undefined) {
    this.change(this.cell, 'accessoryType', type ?? CellAccessoryType.NONE);
  }

  /** Takes precedence over `accessoryType`. */
  get accessoryView(): CellState['accessoryView'] {
    return this.cell.accessoryView;
  }

  set accessoryView(view: CellState['accessoryView']) {
    this.change(this.cell, 'accessoryView', view);
  }

  get selectionMode(): SelectionMode {
    return this.cell.selectionMode;
  }

  set selectionMode(mode: SelectionMode) {
    this.change(this.cell, 'selectionMode', mode);
  }

  get selected(): boolean {
    return this.cell.selected;
  }

  set selected(selected: boolean) {
    this.change(this.cell, 'selected', selected);
  }

  get partiallySelected(): boolean {
    return this.cell.partiallySelected;
  }

  set partiallySelected(selected: boolean) {
    this.change(this.cell, 'partiallySelected', selected);
  }

  get editing(): boolean {
    return this.cell.editing;
  }

  set editing(editing: boolean) {
    // Leaving the editing mode disarms the delete button.
    if (this.change(this.cell, 'editing', editing)) this.invalidateProperty('editingActive');
  }

  get editingStyle(): CellState['editingStyle'] {
    return this.cell.editingStyle;
  }

  set editingStyle(style: CellState['editingStyle']) {
    this.change(this.cell, 'editingStyle', style);
  }

  /** Shows the delete button. A tap on the delete icon does so too, without changing this. */
  get editingActive(): boolean {
    return this.cell.editingActive;
  }

  set editingActive(active: boolean) {
    this.assign('editingActive', active);
  }

  get reorderEnabled(): boolean | undefined {
    return this.cell.reorderEnabled;
  }

  set reorderEnabled(enabled: boolean | undefined) {
    this.change(this.cell, 'reorderEnabled', enabled);
  }

  get imageViewClassName(): CellState['imageViewClassName'] {
    return this.cell.imageViewClassName;
  }

  set imageViewClassName(className: CellState['imageViewClassName']) {
    this.change(this.cell, 'imageViewClassName', className);
  }

  get imageViewUrl(): CellState['imageViewUrl'] {
    return this.cell.imageViewUrl;
  }

  set imageViewUrl(url: CellState['imageViewUrl']) {
    this.change(this.cell, 'imageViewUrl', url);
  }

  override initialize(): void {
    super.initialize();
    this.shownAccessories = {};
    this.$el.on('tap', (event) => {
      this.trigger(TableViewCell2.EVENT_TAP, this.path, this.data, event);
      this.delegate?.tap?.call(this, this.path, this.data);
    });
    this.getPart(TableViewCell2.PART_CONTENT).on('keydown', tapOnKey);
    this.getPart(TableViewCell2.PART_ACCESSORY_VIEW_RIGHT).on('tap', (event) => {
      if (!this.hasAccessory) return;
      swallowEvent(event);
      this.trigger(TableViewCell2.EVENT_ACCESSORY_TAP, this.path, this.data);
      this.delegate?.accessoryTap?.call(this, this.path, this.data);
    });
    this.getPart(TableViewCell2.PART_DELETE_ICON).on('tap', (event) => {
      swallowEvent(event);
      this.$el.toggleClass(ARMED);
      this.trigger(TableViewCell2.EVENT_EDIT_ACTIVATE, this.path, this.data);
    });
    this.getPart(TableViewCell2.PART_DELETE_BUTTON).on('tap', (event) => {
      swallowEvent(event);
      // A listener may remove the row, and this cell is then reused for another one.
      const { path, data } = this;
      this.trigger(TableViewCell2.EVENT_DELETE, path, data);
      this.delegate?.delete?.call(this, path, data);
    });
    this.$el.find('.part-grippy').on('mousedown touchstart', (event) => this.onGripPress(event));
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (hasChanged(changes, 'contentView', 'data')) this.renderContent(hasChanged(changes, 'contentView'));
    if (hasChanged(changes, 'accessoryView', 'accessoryType', 'selectionMode')) this.renderAccessories();
    if (hasChanged(changes, 'imageViewClassName', 'imageViewUrl')) this.renderImage();

    const classes: [keyof CellState, string, boolean][] = [
      ['editingStyle', 'no-delete', this.editingStyle !== CellEditingStyle.DELETE],
      ['reorderEnabled', 'no-reorder', !this.reorderEnabled],
      ['selected', 'state-selected', this.selected],
      ['partiallySelected', 'state-partially-selected', this.partiallySelected],
      ['editing', 'state-edit', this.editing],
      ['editingActive', ARMED, this.editingActive],
    ];
    for (const [property, className, isOn] of classes) {
      if (hasChanged(changes, property)) this.$el.toggleClass(className, !!isOn);
    }
    if (this.pressable) this.renderButton();
  }

  /** The content is a button, unless it has one of its own, such as the title of a document. */
  private renderButton(): void {
    const { selectionMode, selected, partiallySelected } = this;
    const $content = this.getPart(TableViewCell2.PART_CONTENT);
    let $button: JQuery = $content.find('button');
    if ($button.length === 0) {
      $button = $content.attr({ role: 'button', tabindex: 0, 'aria-disabled': String(this.state === 'disabled') });
    }
    const pressed = partiallySelected && !selected ? 'mixed' : String(selected);
    $button.attr('aria-pressed', selectionMode === SelectionMode.NONE ? null : pressed);
  }

  /** Views that the owner has put in are the owner's to destroy. */
  override destroy(): this {
    this.ownContentView.destroy();
    return super.destroy();
  }

  private get hasAccessory(): boolean {
    return !!this.accessoryView || this.accessoryType !== CellAccessoryType.NONE;
  }

  /** For the properties that are rendered again even when they get the value that they have. */
  private assign<Name extends keyof CellState>(name: Name, value: CellState[Name]): void {
    this.cell[name] = value;
    this.invalidateProperty(name);
  }

  private onGripPress(event: JQuery.TriggeredEvent): void {
    // A right click opens a context menu, which swallows the release: the row would stick to the mouse.
    if (event.button) return;
    swallowEvent(event);
    if (event.originalEvent) event.originalEvent.qvHandled = true;
    const { left, top } = event.currentTarget.getBoundingClientRect();
    const offsetX = PointerEventUtil.getPageX(event) - scrollX - left;
    const offsetY = PointerEventUtil.getPageY(event) - scrollY - top;
    this.trigger(TableViewCell2.EVENT_REORDER, this.path, offsetX, offsetY, this.data);
  }

  private renderContent(isNewView: boolean): void {
    const { contentView } = this;
    if (!contentView) return;
    if (this.data !== undefined || !isNewView) contentView.data = this.data;
    if (isNewView) {
      this.getPart(TableViewCell2.PART_CONTENT)[0]?.replaceChildren(contentView.el);
      contentView.width = contentView.height = '100%';
    }
    contentView.validate();
  }

  private renderAccessories(): void {
    const { accessoryView } = this;
    const { left, right } = accessoryMarkup(this.accessoryType, this.selectionMode, this.hasAccessory);
    this.showAccessory('left', TableViewCell2.PART_ACCESSORY_VIEW_LEFT, left);
    this.showAccessory('right', TableViewCell2.PART_ACCESSORY_VIEW_RIGHT, accessoryView ?? right);
  }

  private showAccessory(side: 'left' | 'right', partID: string, accessory: string | View2): void {
    if (accessory === this.shownAccessories[side]) return;
    this.shownAccessories[side] = accessory;
    const part = this.getPart(partID);
    if (typeof accessory === 'string') part[0].innerHTML = accessory;
    else part[0].replaceChildren(accessory.el);
    this.getPart(TableViewCell2.PART_CORE).toggleClass(`accessory-${side}`, !!accessory);
  }

  private renderImage(): void {
    const { imageViewClassName, imageViewUrl } = this;
    const hasImage = !!(imageViewClassName || imageViewUrl);
    this.getPart(TableViewCell2.PART_CORE).toggleClass('image-left type-boxed-image', hasImage);
    this.getPart(TableViewCell2.PART_IMAGE_VIEW).html(
      hasImage ? imageTemplate({ imageViewClassName, imageViewUrl }) : '',
    );
  }
}
