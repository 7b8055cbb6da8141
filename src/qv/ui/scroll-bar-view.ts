/*
 * Draws a rounded bar in the scene graph and drives its opacity. Assigning `animatedAlpha` either
 * sets the opacity at once or starts a timer that lowers it step by step; both go through
 * `setOpacity`, which invalidates the renderer. Render and layout redraw the shape and leave the
 * opacity alone.
 */
import { Graphics } from 'pixi.js-legacy';
import { PixiView, type PixiViewOptions } from 'qv/ui/pixi-view';
import type { Changes } from 'qv/ui/viewClasses/validating-view';

export type IndicatorStyle = 'black' | 'white';

const FILLS: Record<IndicatorStyle, number> = { black: 0x111111, white: 0x555555 };
const SHOWN_OPACITY = 0.6;
const FADE_STEP = 0.05;
const FADE_TICK_MS = 10;

/** A scroll indicator: one rounded bar that appears at once and fades away. */
export class ScrollBarView extends PixiView {
  static readonly IndicatorStyleBlack = 'black';
  static readonly IndicatorStyleWhite = 'white';

  /** Shows at the next render or layout. */
  indicatorStyle: IndicatorStyle = ScrollBarView.IndicatorStyleBlack;

  private readonly bar = new Graphics();
  private fadeTimer?: number;

  constructor(options?: PixiViewOptions) {
    super(options);
    this.bar.alpha = 0;
    this.addChild(this.bar);
  }

  /** Reads the opacity. Assigning 1 shows the bar; anything else fades it. */
  get animatedAlpha(): number {
    return this.bar.alpha;
  }

  set animatedAlpha(value: number) {
    // Stops a fade under way, so that two timers never step the same bar.
    clearInterval(this.fadeTimer);
    if (value === 1) this.setOpacity(SHOWN_OPACITY);
    else if (this.bar.alpha > 0) this.fadeTimer = window.setInterval(() => this.fade(), FADE_TICK_MS);
  }

  override measure(): void {
    this.measuredWidth = this.pixelWidth;
    this.measuredHeight = this.pixelHeight;
  }

  override render(changes: Changes): void {
    super.render(changes);
    this.draw();
  }

  override layout(): void {
    super.layout();
    this.draw();
  }

  override destroy(): this {
    // A timer left running would go on fading a destroyed bar.
    clearInterval(this.fadeTimer);
    if (!this.bar.destroyed) this.bar.destroy();
    return super.destroy();
  }

  private draw(): void {
    const { pixelWidth: width, pixelHeight: height } = this;
    // Half the shorter side rounds the ends fully: 6 by 80 pixels gives a radius of 3.
    const radius = Math.min(width, height) / 2;
    this.bar.clear().beginFill(FILLS[this.indicatorStyle]).drawRoundedRect(0, 0, width, height, radius).endFill();
  }

  private fade(): void {
    // From 0.6 this takes about 12 ticks, some 120 ms. The clamp gives exactly 0, which the test
    // below needs to stop the timer.
    this.setOpacity(Math.max(0, this.bar.alpha - FADE_STEP));
    if (this.bar.alpha === 0) clearInterval(this.fadeTimer);
  }

  private setOpacity(opacity: number): void {
    this.bar.alpha = opacity;
    this.renderer?.invalidate();
  }
}
