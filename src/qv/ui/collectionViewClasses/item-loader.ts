import { ItemPendingError } from 'qv/collections/item-pending-error';
import { isPending, type Pending } from 'qv/collections/list';
import { SteppableFunctionCall } from 'qv/execution/steppable-function-call';
import { SteppableSequence } from 'qv/execution/steppable-sequence';
import { Thread } from 'qv/execution/thread';
import type { ItemRenderer } from 'qv/ui/collectionViewClasses/item-renderer';
import type { ItemCollection } from 'qv/ui/layouts/layout-handler';
import { View2 } from 'qv/ui/view2';
import type { IndexPath } from 'qv/utils/path-util';

/** The collection view, as its loader sees it. */
export interface LoaderHost {
  readonly collection?: ItemCollection | null;
  readonly threaded: boolean;
  readonly tryCatchEnabled: boolean;
  _applyDataInternal(renderer: ItemRenderer, path: IndexPath, node: unknown): void;
}

/** Keeps a recycled page element from showing its former item. A scene-graph view turns transparent by itself. */
function setPending(renderer: ItemRenderer, pending: boolean): void {
  if (pending === !!renderer.pending) return;
  renderer.pending = pending;
  if (renderer instanceof View2) renderer.$el.toggleClass('state-pending', pending);
}

/**
 * Gives renderers the items at their paths: at once, in the steps of a thread, or when a pending item arrives. Only
 * the latest request for a renderer counts, so a late answer never reaches a renderer that has been recycled.
 */
export class ItemLoader {
  /** The renderers that lack their item and wait for no promise. */
  private readonly unfilled = new WeakSet<ItemRenderer>();
  private readonly awaiting = new Map<ItemRenderer, Pending<unknown>>();
  private steps?: SteppableSequence;
  private thread?: Thread;

  constructor(
    private readonly host: LoaderHost,
    /** Called after a renderer has been filled outside a pass. */
    private readonly onLateData: () => void,
  ) {}

  lacksItem(renderer: ItemRenderer): boolean {
    return this.unfilled.has(renderer);
  }

  /** Opens a pass. The steps that the last one has left are dropped; their renderers still lack their items. */
  begin(): void {
    this.thread?.cancel();
    this.thread = undefined;
    this.steps = this.host.threaded ? new SteppableSequence() : undefined;
  }

  load(renderer: ItemRenderer): void {
    this.awaiting.delete(renderer);
    this.unfilled.add(renderer);
    if (!this.steps) {
      this._applyData(renderer);
      return;
    }
    setPending(renderer, true);
    this.steps.push(
      new SteppableFunctionCall(() => {
        this._applyData(renderer);
        this.onLateData();
      }),
    );
  }

  /** Closes a pass. */
  end(): void {
    if (!this.steps?.steps.length) return;
    this.thread = new Thread(this.steps);
    this.thread.start();
  }

  /** The renderer has left the view. If it was still waiting, it asks again when it comes back. */
  release(renderer: ItemRenderer): void {
    if (this.awaiting.delete(renderer)) this.unfilled.add(renderer);
  }

  destroy(): void {
    this.thread?.cancel();
    this.awaiting.clear();
  }

  private _applyData(renderer: ItemRenderer): void {
    const node = this.read(renderer.path ?? []);
    this.unfilled.delete(renderer);
    if (!isPending(node)) {
      this.apply(renderer, node);
      return;
    }
    setPending(renderer, true);
    this.awaiting.set(renderer, node);
    node.done((arrived) => {
      if (this.awaiting.get(renderer) !== node) return;
      this.awaiting.delete(renderer);
      this.apply(renderer, arrived);
      this.onLateData();
    });
  }

  /** A missing item leaves the renderer as it is. */
  private apply(renderer: ItemRenderer, node: unknown): void {
    if (node === undefined) return;
    setPending(renderer, false);
    this.host._applyDataInternal(renderer, renderer.path ?? [], node);
  }

  private read(path: IndexPath): unknown {
    try {
      return this.host.collection?.getNodeAtPath(path);
    } catch (error) {
      if (this.host.tryCatchEnabled && error instanceof ItemPendingError) return error.promise;
      throw error;
    }
  }
}
