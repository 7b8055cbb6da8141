import { Color, Container } from 'pixi.js-legacy';
import type { Renderer } from 'qv/display/renderer';
import type { Size } from 'qv/geom/size';
import { ViewController } from 'qv/ui/view-controller';
import { RendererProvider } from 'qv/utils/renderer-provider';

/**
 * A screen's share in the one renderer. The screen that is about to appear takes over the canvas, and the one that
 * leaves shows a still of it until it has gone, so that neither is blank while they slide.
 */
export class StageTenant {
  readonly renderer: Renderer = RendererProvider.sharedInstance().getRenderer();
  /** What the screen draws. It is on the stage while the screen has the canvas. */
  readonly scene = new Container();

  /** A covered screen gets no layouts, and one that is sliding in gets its first only when it has arrived. */
  private readonly resizeObserver = new ResizeObserver(() => this.follow());
  private still?: HTMLCanvasElement;

  /** `arrange` fits the scene to the screen's size. */
  constructor(
    private readonly screen: ViewController,
    private readonly background: number,
    private readonly arrange: (size: Size) => void,
  ) {
    screen
      .on(ViewController.EVENT_VIEW_WILL_APPEAR, () => this.moveIn())
      .on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => this.leaveStill())
      .on(ViewController.EVENT_VIEW_DID_DISAPPEAR, () => this.dropStill());
  }

  get hasCanvas(): boolean {
    return this.scene.parent === this.renderer.stage;
  }

  /** Gives the canvas and the scene the screen's size, unless another screen has them or this one is not displayed. */
  fit(): void {
    if (!this.hasCanvas) return;
    const { clientWidth: width, clientHeight: height } = this.screen.el;
    if (width === 0 || height === 0) return;
    this.renderer.resize(width, height);
    this.arrange({ width, height });
  }

  /** Gives up the canvas. The screen gets it again when it next appears. */
  moveOut(): void {
    if (this.hasCanvas) this.renderer.view.remove();
    this.scene.removeFromParent();
    this.resizeObserver.disconnect();
  }

  private moveIn(): void {
    const { renderer, screen } = this;
    this.dropStill();
    screen.$el.css('background-color', new Color(this.background).toHex()).prepend(renderer.view);
    renderer.backgroundColor = this.background;
    renderer.stage.removeChildren();
    renderer.addChild(this.scene);
    this.resizeObserver.observe(screen.el);
    this.follow();
  }

  /** Drawing at once keeps a wiped canvas, or the last screen's picture, from showing for a frame. */
  private follow(): void {
    this.fit();
    if (this.hasCanvas) this.renderer.render();
  }

  private leaveStill(): void {
    if (!this.hasCanvas) return;
    const { view } = this.renderer;
    this.still = Object.assign(document.createElement('canvas'), { width: view.width, height: view.height });
    this.still.style.cssText = view.style.cssText;
    // A WebGL canvas can be copied only in the turn in which it was drawn.
    this.renderer.render();
    this.still.getContext('2d')?.drawImage(view, 0, 0);
    view.before(this.still);
    this.moveOut();
  }

  private dropStill(): void {
    this.still?.remove();
    this.still = undefined;
  }
}
