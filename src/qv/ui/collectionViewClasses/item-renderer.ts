import type { PathFactory } from 'qv/core/tree-object-pool';
import type { PixiView } from 'qv/ui/pixi-view';
import type { View2 } from 'qv/ui/view2';
import type { IndexPath } from 'qv/utils/path-util';

/** What a collection view writes on a renderer besides its place, its size and its visibility. */
export interface ItemState {
  /** The item that it shows at present. */
  path?: IndexPath;
  /** True while its data is awaited. */
  pending?: boolean;
  data?: unknown;
}

/** A view that draws one item at a time. */
export type ItemRenderer = (View2 | PixiView) & ItemState;

export type RendererFactory = PathFactory<ItemRenderer>;

/** Factories by the kind of supplementary view, or by cell type. */
export type RendererFactories = Record<string, RendererFactory>;

/** Declared as methods, so that an owner's functions may name the renderer and item types that it knows it has. */
interface ItemCallbacks {
  apply(renderer: ItemRenderer, path: IndexPath, item: unknown): void;
  map(item: unknown, path: IndexPath): unknown;
  unwrap(item: unknown, path: IndexPath): object;
  prepare(renderer: ItemRenderer, view: object): void;
}

export type ApplyFunction = ItemCallbacks['apply'];
export type MappingFunction = ItemCallbacks['map'];
export type UnwrapFunction = ItemCallbacks['unwrap'];
export type ItemPreparer = ItemCallbacks['prepare'];
