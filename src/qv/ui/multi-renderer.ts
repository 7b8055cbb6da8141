import type { ItemState } from 'qv/ui/collectionViewClasses/item-renderer';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { View2 } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import type { IndexPath } from 'qv/utils/path-util';

type InnerRenderer = View2 & ItemState;

/** Declared as a method, so that the owner's function may name the type of its rows. */
export type ItemRendererFunction = { make(data: unknown): InnerRenderer }['make'];

/** A row for tables whose rows differ in kind: for each item it has a renderer made, and takes over its element. */
export class MultiRenderer extends View2 {
  path: IndexPath = [];
  /** When cleared, the inner renderer gets no data, and its taps are passed on with this row's own path and data. */
  forwardData = true;

  private _data: unknown;
  private _itemRendererFunction?: ItemRendererFunction;
  private inner?: InnerRenderer;

  get data(): unknown {
    return this._data;
  }

  set data(data: unknown) {
    this._data = data;
    this.invalidateProperty('data');
  }

  /** Makes a new renderer each time. The one that it replaces is destroyed. */
  get itemRendererFunction(): ItemRendererFunction | undefined {
    return this._itemRendererFunction;
  }

  set itemRendererFunction(make: ItemRendererFunction | undefined) {
    this._itemRendererFunction = make;
    this.invalidateProperty('itemRendererFunction');
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (!hasChanged(changes, 'data', 'itemRendererFunction') || this.data === undefined) return;
    if (this.itemRendererFunction) this.adopt(this.itemRendererFunction(this.data));
  }

  override layout(): void {
    super.layout();
    if (!this.inner) return;
    this.inner.width = this.width;
    this.inner.height = this.height;
    this.inner.layout();
  }

  override destroy(): this {
    this.inner?.destroy();
    return super.destroy();
  }

  private adopt(inner: InnerRenderer): void {
    const previous = this.inner;
    this.inner = inner;
    inner.width = this.width;
    inner.height = this.height;
    if (this.forwardData) inner.data = this.data;
    inner.validate();
    if (inner === previous) return;

    for (const type of [TableViewCell2.EVENT_TAP, TableViewCell2.EVENT_ACCESSORY_TAP]) {
      inner.on<unknown[]>(String(type), (_event, ...args) => this.passOn(type, args));
    }
    this.$el = inner.$el;
    this.invalidatePosition();
    previous?.destroy();
  }

  private passOn(type: string, args: unknown[]): void {
    this.trigger(type, ...(this.forwardData ? args : [this.path, this.data, ...args.slice(2)]));
  }
}
