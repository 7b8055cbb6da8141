import {
  autoDetectRenderer,
  CanvasRenderer,
  Container,
  type DisplayObject,
  type IRenderer,
  type IRendererOptions,
} from 'pixi.js-legacy';
import { native } from 'platform/native';
import { renewBitmaps } from 'platform/scene/bitmaps';
import { SceneInput } from 'platform/scene/scene-input';
import 'platform/scene/setup';
import { WebGL } from 'platform/scene/webgl';
import { DevicePlatform } from 'qv/environment/device-platform';
import { PixiUtil } from 'qv/utils/pixi-util';

declare global {
  interface HTMLCanvasElement {
    /** What draws on this canvas. From the console or a test, it is the way into the scene. */
    sceneRenderer?: Renderer;
  }
}

export const WHITE = 0xffffff;

const WEBGL_PLATFORMS: readonly string[] = [DevicePlatform.ANDROID, DevicePlatform.CHROME, DevicePlatform.BROWSER];

/** A canvas with its stage and its pointer input. It draws only when asked, and at most once per frame. */
export class Renderer {
  /** The scene-graph library's renderer. */
  renderer: IRenderer;
  readonly stage = new Container();
  readonly interaction = new SceneInput(this.stage, () => this.renderer.screen);

  private canvas: HTMLCanvasElement;
  private invalid = false;
  private queued = false;
  private hasLostContext = false;

  /** Sizes are in CSS pixels. Only a renderer that may not use WebGL can be transparent. */
  constructor(
    width: number,
    height: number,
    view?: HTMLCanvasElement | null,
    transparent = false,
    _antialias?: unknown,
    backgroundColor: number | null = WHITE,
    allowWebGL = false,
    _ignorePlugins = false,
  ) {
    this.canvas = view ?? document.createElement('canvas');
    const options: Partial<IRendererOptions> = {
      width,
      height,
      view: this.canvas,
      backgroundColor: backgroundColor ?? 0,
      backgroundAlpha: transparent ? 0 : 1,
      resolution: PixiUtil.scaleFactor,
      autoDensity: true,
      clearBeforeRender: true,
      preserveDrawingBuffer: false,
    };
    this.renderer = this.createRenderer(options, allowWebGL);
    this.canvas.sceneRenderer = this;
    this.interaction.setTargetElement(this.canvas);
    if (allowWebGL) this.canvas.addEventListener('webglcontextrestored', () => this.recover());
  }

  get view(): HTMLCanvasElement {
    return this.canvas;
  }

  set backgroundColor(color: number) {
    this.renderer.background.color = color;
    this.invalidate();
  }

  addChild(object: DisplayObject): void {
    // It may have been waiting off the stage when the context was lost.
    if (this.hasLostContext) renewBitmaps(object);
    this.stage.addChild(object);
  }

  removeChild(object: DisplayObject): void {
    this.stage.removeChild(object);
  }

  /** A new size wipes the canvas, so it also asks for a redraw. */
  resize(width: number, height: number): void {
    const { screen } = this.renderer;
    if (width === screen.width && height === screen.height) return;
    this.renderer.resize(width, height);
    this.invalidate();
  }

  /** Draws now. */
  render(): void {
    this.renderer.render(this.stage);
  }

  /**
   * Draws on the next frame. Whoever asks while a draw is waiting may validate after that draw, and so gets one more
   * on the frame after.
   */
  invalidate(): void {
    if (this.invalid) {
      this.queued = true;
      return;
    }
    this.invalid = true;
    requestAnimationFrame(() => {
      const { queued } = this;
      this.invalid = this.queued = false;
      if (queued) this.invalidate();
      this.render();
    });
  }

  /** Moves a 2D renderer to another canvas. The library binds a renderer to its canvas for life, so it is made anew. */
  useCanvas(canvas: HTMLCanvasElement): void {
    if (canvas === this.canvas) return;
    const { options, background, screen } = this.renderer;
    const { width, height } = screen;
    const replacement = new CanvasRenderer({ ...options, view: canvas, width, height, background: background.color });
    this.renderer.destroy();
    this.renderer = replacement;
    this.canvas = Object.assign(canvas, { sceneRenderer: this });
    this.interaction.setTargetElement(canvas);
  }

  /** Chooses between WebGL and the 2D canvas. Runs in the constructor. */
  protected createRenderer(wanted: Partial<IRendererOptions>, allowWebGL: boolean): IRenderer {
    const options = allowWebGL ? { ...wanted, backgroundAlpha: 1 } : wanted;
    const platform = native.device?.platform ?? '';
    // A dense screen hides jagged edges by itself.
    const showsPixels = PixiUtil.scaleFactor < 2;
    return allowWebGL && WEBGL_PLATFORMS.includes(platform) && !WebGL.isEmulated()
      ? autoDetectRenderer({ ...options, antialias: platform === DevicePlatform.CHROME || showsPixels })
      : new CanvasRenderer({ ...options, antialias: true });
  }

  /**
   * A phone takes the WebGL context from an app in the background. The library uploads its textures to the new one,
   * but the picture and the cached bitmaps were nowhere else.
   */
  private recover(): void {
    this.hasLostContext = true;
    renewBitmaps(this.stage);
    this.invalidate();
  }
}
