import { Easing, Tween } from '@tweenjs/tween.js';
import { mapValues } from 'es-toolkit';
import type { Container, DisplayObject, Graphics } from 'pixi.js-legacy';
import { $ } from 'platform/page';
import { BoxGraphics } from 'platform/scene/box-graphics';
import { startTween } from 'platform/tweens';
import type { Renderer } from 'qv/display/renderer';
import { ViewEvent } from 'qv/events/view-event';
import { Styles } from 'qv/styles/styles';
import { drawBorder, type Edges, parseEdges } from 'qv/ui/pixi-box';
import { View2 } from 'qv/ui/view2';
import { PlacedPixiView } from 'qv/ui/viewClasses/placed-pixi-view';
import { PlacedView } from 'qv/ui/viewClasses/placed-view';
import { type Changes, hasChanged, isSet, type Length } from 'qv/ui/viewClasses/validating-view';
import { RendererProvider } from 'qv/utils/renderer-provider';

export interface PixiViewOptions {
  renderer?: Renderer | null;
}

/** A `View2` is represented in the scene by its companion `pixiView`. */
export type PixiChild = PixiView | View2 | DisplayObject;

/** Numeric properties of a view by name. */
export type TweenValues = Record<string, number>;

/** Children without a depth lie between these two. */
const BACKGROUND_DEPTH = 0;
const BORDER_DEPTH = 1;

/**
 * A property-driven view over one display object of the scene graph. It initializes one frame after its construction,
 * so a subclass's fields and its owner's first assignments are in place by then.
 */
export class PixiView extends PlacedPixiView {
  /** Copied to the display object, for debugging. */
  name?: string;
  /** The depth at which `addChild` puts this view. */
  z?: number | null;
  /** Makes the canvas of standalone mode opaque. Set it before `standalone`. */
  rendererBackgroundColor?: number;

  protected initialized = false;
  protected destroyed = false;

  /** From back to front, and parallel to `depths`. */
  private readonly members: (PixiView | DisplayObject)[] = [];
  private readonly depths: number[] = [];
  private backgroundGraphics?: Graphics;
  private borderGraphics?: Graphics;
  private borderWidths: Edges = [1, 1, 1, 1];
  private borderColors: Edges = [0, 0, 0, 0];
  private runningTween?: Tween<TweenValues>;
  private _backgroundColor?: number | null;
  private _borderWidth?: Length | null;
  private _borderColor?: number | string | null;
  private _state?: string;

  static {
    PlacedView.createCompanion = () => new PixiView();
  }

  constructor(options: PixiViewOptions = {}) {
    super();
    this.renderer = options.renderer;
    this.container.pixiView = this;
    this.defer(() => {
      if (this.destroyed) return;
      this.initialize();
      // Repeated here because an override of `initialize` need not call the base.
      this.initialized = true;
    });
  }

  get displayObject(): Container {
    this.container.name = this.name ?? null;
    return this.container;
  }

  set displayObject(value: Container) {
    const { parent } = this.container;
    if (parent && value !== this.container) {
      parent.addChildAt(value, parent.getChildIndex(this.container));
      parent.removeChild(this.container);
    }
    this.container = value;
    value.pixiView = this;
  }

  get state(): string | undefined {
    return this._state;
  }

  set state(value: string | undefined) {
    this._state = value;
  }

  get backgroundColor(): number | null | undefined {
    return this._backgroundColor;
  }

  set backgroundColor(value: number | null | undefined) {
    if (value === this._backgroundColor) return;
    this._backgroundColor = value;
    if (this.filters?.length) {
      console.warn('BackgroundColor will not be respected when filters are present');
      return;
    }
    this.backgroundGraphics ??= this.addGraphics(BACKGROUND_DEPTH);
    this.invalidateProperty('background');
  }

  /** One to four widths in the order of CSS box values: "1px 0". A number alone does not bring a border about. */
  get borderWidth(): Length | null | undefined {
    return this._borderWidth;
  }

  set borderWidth(value: Length | null | undefined) {
    if (value === this._borderWidth) return;
    this._borderWidth = value;
    this.borderWidths = parseEdges(value);
    this.invalidateBorder(value);
  }

  get borderColor(): number | string | null | undefined {
    return this._borderColor;
  }

  set borderColor(value: number | string | null | undefined) {
    if (value === this._borderColor) return;
    this._borderColor = value;
    this.borderColors = parseEdges(value);
    this.invalidateBorder(value);
  }

  /** A shorthand such as "1px solid #cccccc". */
  set border(value: string | null | undefined) {
    for (const part of value?.split(' ') ?? []) {
      if (/#|0x/.test(part)) this.borderColor = part;
      else if (/px|pt/.test(part) || Number.parseInt(part, 10)) this.borderWidth = part;
    }
  }

  /** Shows the view in a canvas of its own, inside `el`. It cannot be switched off again. */
  get standalone(): boolean {
    return this.host !== undefined;
  }

  set standalone(value: boolean) {
    if (!value || this.host) return;
    const isTransparent = !isSet(this.rendererBackgroundColor);
    const color = this.rendererBackgroundColor ?? this.backgroundColor;
    this.renderer = RendererProvider.sharedInstance().getFromPool(0, 0, null, isTransparent, false, color);
    this.container.eventMode = 'static';
    this.container.interactiveChildren = true;
    this.renderer.addChild(this.container);
    this.host = new View2({ width: this.width || undefined, height: this.height || undefined });
    this.host.$el.append($(this.renderer.view).css('display', 'block'));
    this.invalidateLayout();
  }

  get el(): HTMLElement | undefined {
    return this.host?.el;
  }

  get $el(): JQuery | undefined {
    return this.host?.$el;
  }

  /** Whether the view and all views inside it are drawn as they will stay. */
  get isSettled(): boolean {
    return (
      this.initialized && !this.isInvalid && !this.__animating && this.childViews.every((child) => child.isSettled)
    );
  }

  /** Subclasses build their content here, after calling the base. */
  initialize(): void {
    this.initialized = true;
    this.invalidateProperty();
    this.invalidateSize();
    this.invalidateLayout();
  }

  /** Does nothing before the view has initialized. */
  override validate(): void {
    if (this.initialized) super.validate();
  }

  render(changes: Changes): void {
    const { backgroundGraphics, borderGraphics, backgroundColor } = this;
    if (backgroundGraphics && hasChanged(changes, 'background', 'border', 'width', 'height')) {
      const [top, , , left] = borderGraphics ? this.borderWidths : [0, 0, 0, 0];
      backgroundGraphics.clear();
      if (isSet(backgroundColor)) {
        backgroundGraphics.beginFill(backgroundColor).drawRect(left, top, this.pixelWidth, this.pixelHeight).endFill();
      }
    }
    if (borderGraphics && hasChanged(changes, 'border')) {
      drawBorder(borderGraphics, this.pixelWidth, this.pixelHeight, this.borderWidths, this.borderColors);
    }
    if (hasChanged(changes, 'background', 'border')) this.renderer?.invalidate();
  }

  /** The extent of the visible child views that have a size of their own. */
  measure(): void {
    const children = this.childViews.filter((child) => child.visible && !child.sizeFollowsParent);
    this.measuredWidth = children.reduce((most, child) => Math.max(most, (child.x ?? 0) + child.measuredWidth), 0);
    this.measuredHeight = children.reduce((most, child) => Math.max(most, (child.y ?? 0) + child.measuredHeight), 0);
  }

  layout(): void {
    this.layoutInvalid = false;
    if (this.host) {
      this.host.layout();
      this.renderer?.resize(this.pixelWidth, this.pixelHeight);
      this.renderer?.invalidate();
    }
    if (this.backgroundGraphics) this.render({ background: true });
    if (this.borderGraphics) this.render({ border: true });
    this.sizeDisplayObject();
    for (const child of this.childViews) {
      if (child.placeFollowsParent) child.invalidatePosition();
      if (child.sizeFollowsParent) child.invalidateLayout();
    }
  }

  /** Puts the child at its own `z`, above the others of that depth. */
  addChild(child: PixiChild): void {
    this.addChildAt(child);
  }

  /** With a depth, the child goes below the others of that depth. A child that has a parent moves here. */
  addChildAt(child: PixiChild, depth?: number | null): void {
    const member = memberFor(child);
    const object = displayObjectOf(member);
    object.parent?.pixiView?.forget(member);
    object.removeFromParent();

    const z = depth ?? ('z' in child ? child.z : 0) ?? 0;
    const index = this.depths.findLastIndex((other) => (isSet(depth) ? other < z : other <= z)) + 1;
    this.container.addChildAt(object, Math.min(index, this.container.children.length));
    this.members.splice(index, 0, member);
    this.depths.splice(index, 0, z);
    if (member instanceof PixiView) {
      member.parent = this;
      if (member.placeFollowsParent) member.invalidatePosition();
      if (member.sizeFollowsParent) member.invalidateLayout();
    }
    this.renderer?.invalidate();
  }

  removeChild(child: PixiChild): void {
    const member = memberFor(child);
    this.forget(member);
    this.container.removeChild(displayObjectOf(member));
    this.renderer?.invalidate();
  }

  /** The background and the border go too. */
  removeChildren(): void {
    this.destroyGraphics();
    for (const child of this.childViews) child.parent = null;
    this.members.length = this.depths.length = 0;
    this.container.removeChildren();
    this.renderer?.invalidate();
  }

  /**
   * Tweens numeric properties, over `duration` milliseconds if that is among them. The promise reports each step and
   * resolves one frame after the last. A newer animation stops this one and leaves its promise pending.
   */
  animate({ duration = Styles.TRANSITION_DURATION, ...to }: TweenValues): JQuery.Promise<void, never, TweenValues> {
    const deferred = $.Deferred<void, never, TweenValues>();
    this.__animating = true;
    this.trigger(ViewEvent.ANIMATION_START);
    this.validate();
    this.runningTween?.stop();

    const tween = new Tween(mapValues(to, (_end, name) => this.startValue(String(name))))
      .to(to, duration)
      .easing(Easing.Quintic.Out)
      .onUpdate((values) => {
        Object.assign(this, values);
        this.renderer?.invalidate();
        deferred.notify(values);
      })
      .onComplete(() =>
        this.defer(() => {
          deferred.resolve();
          // A handler of the promise may have started the next animation.
          if (this.runningTween === tween) this.__animating = false;
          this.trigger(ViewEvent.ANIMATION_COMPLETE);
        }),
      );
    this.runningTween = startTween(tween);
    return deferred.promise();
  }

  /** Leaves the display object in its parent, and the children alive. */
  override destroy(): this {
    if (this.destroyed) return this;
    this.destroyed = true;
    this.runningTween?.stop();
    this.destroyGraphics();
    if (this.host && this.renderer) {
      this.renderer.view.remove();
      RendererProvider.sharedInstance().releaseRenderer(this.renderer);
      this.renderer = null;
      this.host.destroy();
    }
    return super.destroy();
  }

  /** Schedules the initialization, and the end of an animation. */
  protected defer(step: () => void): void {
    requestAnimationFrame(step);
  }

  protected override _invalidate(): void {
    if (!this.destroyed) super._invalidate();
  }

  protected override _validate(): void {
    if (this.destroyed) return;
    const { isInvalid } = this;
    super._validate();
    // A view that follows its parent may validate frames after the change, when the draw that this asked for is over.
    if (isInvalid) this.renderer?.invalidate();
  }

  private get childViews(): PixiView[] {
    return this.members.filter((member) => member instanceof PixiView);
  }

  private forget(member: PixiView | DisplayObject): void {
    const index = this.members.indexOf(member);
    if (index < 0) return;
    this.members.splice(index, 1);
    this.depths.splice(index, 1);
    if (member instanceof PixiView) member.parent = null;
  }

  private addGraphics(depth: number): Graphics {
    const graphics = new BoxGraphics();
    this.addChildAt(graphics, depth);
    return graphics;
  }

  private destroyGraphics(): void {
    for (const graphics of [this.backgroundGraphics, this.borderGraphics].filter(isSet)) {
      this.forget(graphics);
      graphics.destroy();
    }
    this.backgroundGraphics = this.borderGraphics = undefined;
    this._backgroundColor = this._borderWidth = this._borderColor = undefined;
  }

  private invalidateBorder(value: unknown): void {
    if (typeof value === 'string') this.borderGraphics ??= this.addGraphics(BORDER_DEPTH);
    this.invalidateProperty('border');
  }

  private startValue(name: string): number {
    if (name === 'width') return this.pixelWidth;
    if (name === 'height') return this.pixelHeight;
    return Number(Reflect.get(this, name)) || 0;
  }
}

function memberFor(child: PixiChild): PixiView | DisplayObject {
  if (child instanceof PixiView) return child;
  return child instanceof View2 ? child.pixiView : (child.pixiView ?? child);
}

function displayObjectOf(member: PixiView | DisplayObject): DisplayObject {
  return member instanceof PixiView ? member.displayObject : member;
}
