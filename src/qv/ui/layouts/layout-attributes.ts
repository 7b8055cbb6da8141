import type { Length } from 'qv/ui/viewClasses/validating-view';
import type { IndexPath } from 'qv/utils/path-util';

export type ItemCategory = 'CELL' | 'SUPPLEMENTARY_VIEW';

/** Where a layout puts one item. Layout coordinates start below the collection view's header. */
export class LayoutAttributes {
  /** An item of the collection. */
  static readonly CATEGORY_CELL = 'CELL';
  /** A view that the layout adds, such as a section header. */
  static readonly CATEGORY_SUPPLEMENTARY_VIEW = 'SUPPLEMENTARY_VIEW';

  x = 0;
  y = 0;
  z?: number;
  /** A text such as "100%" is taken of the collection view's size. */
  width: Length = 0;
  height: Length = 0;
  /** Where an animated change starts or ends. */
  opacity = 1;
  visible = true;
  category: ItemCategory = LayoutAttributes.CATEGORY_CELL;
  /** Selects the factory of a supplementary view. */
  kind?: string;
  /** A supplementary view carries the path of what it belongs to. */
  path: IndexPath = [];

  constructor(fields?: Partial<Omit<LayoutAttributes, 'clone'>>) {
    Object.assign(this, fields);
  }

  /** The copy is visible. */
  clone(): LayoutAttributes {
    return new LayoutAttributes({ ...this, visible: true });
  }
}
