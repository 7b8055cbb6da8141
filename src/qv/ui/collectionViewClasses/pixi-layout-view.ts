import { withLayoutContent } from 'qv/ui/collectionViewClasses/layout-content';
import { LayoutView } from 'qv/ui/collectionViewClasses/layout-view';
import { PixiView } from 'qv/ui/pixi-view';

/** The scrolled content of a collection view in the scene graph. */
export class PixiLayoutView extends withLayoutContent(PixiView) {
  static {
    LayoutView.createSceneContent = () => new PixiLayoutView();
  }
}
