import { type AnyView, withLayoutContent } from 'qv/ui/collectionViewClasses/layout-content';
import type { PixiLayoutView } from 'qv/ui/collectionViewClasses/pixi-layout-view';
import { View2 } from 'qv/ui/view2';

/** The scrolled content of a collection view made of page elements. */
export class LayoutView extends withLayoutContent(View2) {
  /** Set by the module of `PixiLayoutView`, so that screens made of page elements load without the scene graph. */
  static createSceneContent?: () => PixiLayoutView;

  /** A list has only items, so its headings and its header count as some. */
  override addChild(child: AnyView): void {
    super.addChild(child);
    if (this.el.matches('ul')) this.$el.children(':last-child:not(li)').attr('role', 'listitem');
  }
}
