import { Renderer, WHITE } from 'qv/display/renderer';

const DEFAULT_SIZE = 100;

/**
 * Hands out renderers: the shared one, which alone may use WebGL and which full-screen views take over from each other,
 * and pooled 2D ones for views that need a canvas of their own.
 */
export class RendererProvider {
  private static instance?: RendererProvider;

  protected shared?: Renderer;
  private readonly pool: Renderer[] = [];

  constructor() {
    if (RendererProvider.instance) {
      throw new Error('Error: Instantiation failed: Use RendererProvider.sharedInstance() instead of new.');
    }
    RendererProvider.instance = this;
  }

  static sharedInstance(): RendererProvider {
    return RendererProvider.instance ?? new RendererProvider();
  }

  /** The shared renderer. Without a size it keeps both its size and its colour. */
  getRenderer(width = 0, height = 0, backgroundColor?: number): Renderer {
    if (this.shared && (width > 0 || height > 0)) {
      if (backgroundColor) this.shared.backgroundColor = backgroundColor;
      this.shared.resize(width, height);
    }
    this.shared ??= this.createRenderer(
      width || DEFAULT_SIZE,
      height || DEFAULT_SIZE,
      null,
      false,
      false,
      backgroundColor,
      true,
    );
    this.shared.interaction.setTargetElement(this.shared.view);
    this.shared.view.style.pointerEvents = '';
    return this.shared;
  }

  /** @deprecated Use `getRenderer`. */
  getRendererWidthSize(width?: number, height?: number): Renderer {
    console.warn('deprecated: use getRenderer instead');
    return this.getRenderer(width, height);
  }

  /** A 2D renderer. One that is reused keeps the transparency and the colour that it was made with. */
  getFromPool(
    width = DEFAULT_SIZE,
    height = DEFAULT_SIZE,
    view?: HTMLCanvasElement | null,
    transparent?: boolean,
    antialias?: unknown,
    backgroundColor: number | null = WHITE,
    ignorePlugins = false,
  ): Renderer {
    const renderer = this.pool.pop();
    if (!renderer)
      return this.createRenderer(width, height, view, transparent, antialias, backgroundColor, false, ignorePlugins);
    renderer.stage.removeChildren();
    if (view) renderer.useCanvas(view);
    renderer.resize(width, height);
    // The previous owner's picture must not show until the new one draws.
    renderer.render();
    return renderer;
  }

  /** Releasing twice, or releasing the shared renderer, does nothing: two views would end up on one canvas. */
  releaseRenderer(renderer: Renderer): void {
    if (renderer !== this.shared && !this.pool.includes(renderer)) this.pool.push(renderer);
  }

  /** Empties the stages. The renderers stay. */
  destroy(): void {
    for (const renderer of [this.shared, ...this.pool]) renderer?.stage.removeChildren();
  }

  protected createRenderer(...settings: ConstructorParameters<typeof Renderer>): Renderer {
    return new Renderer(...settings);
  }
}
