import { utils } from 'pixi.js-legacy';
import { RendererProvider as AppRendererProvider } from 'qv/utils/renderer-provider';
import { Renderer } from 'tour/framework/renderer';

const DEFAULT_SIZE = 100;

/** Its shared renderer is transparent, and it frees what that has drawn. Once loaded, it is the page's one provider. */
export class RendererProvider extends AppRendererProvider {
  static {
    new RendererProvider();
  }

  /** Without a size the renderer keeps its own; a side that is missing or 0 counts as 100. */
  override getRenderer(width?: number, height?: number) {
    this.shared ??= new Renderer(DEFAULT_SIZE, DEFAULT_SIZE, null, true, false, null, true);
    const isSized = width !== undefined || height !== undefined;
    return isSized ? super.getRenderer(width || DEFAULT_SIZE, height || DEFAULT_SIZE) : super.getRenderer();
  }

  /** Also destroys the shared scene with its textures, and takes its wiped canvas out of the page. */
  override destroy(): void {
    const { shared } = this;
    if (shared) {
      shared.interaction.setTargetElement(undefined);
      for (const child of shared.stage.removeChildren())
        child.destroy({ children: true, texture: true, baseTexture: true });
      shared.render();
      shared.view.remove();
      utils.clearTextureCache();
    }
    super.destroy();
  }

  protected override createRenderer(...settings: ConstructorParameters<typeof Renderer>): Renderer {
    return new Renderer(...settings);
  }
}
