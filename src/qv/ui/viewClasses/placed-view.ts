import { pick } from 'es-toolkit';
import { $, transition } from 'platform/page';
import { ViewEvent } from 'qv/events/view-event';
import { type Extent, isStretched } from 'qv/ui/element-writer';
import type { PixiView } from 'qv/ui/pixi-view';
import { isSet, type Length, ValidatingView } from 'qv/ui/viewClasses/validating-view';

/** Where `View2.animate` takes the element, and how. */
export interface AnimationOptions {
  x?: number;
  y?: number;
  width?: Length;
  height?: Length;
  left?: Length;
  right?: Length;
  top?: Length;
  bottom?: Length;
  opacity?: number;
  /** In milliseconds. */
  duration?: number;
  easing?: string;
}

type OptionalLength = Length | null | undefined;
type OptionalNumber = number | null | undefined;

type Appearance = Partial<Record<'x' | 'y' | 'z' | 'rotation' | 'scaleX' | 'scaleY' | 'alpha', OptionalNumber>> & {
  visible?: boolean;
};

const BOX_PROPERTIES = ['width', 'height', 'left', 'right', 'top', 'bottom'] as const;
const OVERRULABLE = ['x', 'y', 'width', 'height'] as const;

const firstNumber = (...values: OptionalLength[]) => values.find((value) => typeof value === 'number') ?? 0;

/** The geometry of `View2`: size, anchors and transform, their animation, and the companion that mirrors them. */
export abstract class PlacedView extends ValidatingView {
  /** Set by the module of `PixiView`, so that screens made of page elements load without the scene graph. */
  static createCompanion?: () => PixiView;

  /** The size last assigned. Containers reset it to null for a child that they size themselves. */
  explicitWidth: OptionalLength;
  explicitHeight: OptionalLength;

  protected readonly horizontal: Extent;
  protected readonly vertical: Extent;

  private readonly appearance: Appearance = {};
  /** The animation under way of each property that can be assigned meanwhile. */
  private readonly animated = new Map<(typeof OVERRULABLE)[number], AnimationOptions>();
  private outerWidth?: number;
  private outerHeight?: number;
  private companion?: PixiView;

  constructor(width?: Length, height?: Length) {
    super();
    this.explicitWidth = width;
    this.explicitHeight = height;
    this.horizontal = { size: width };
    this.vertical = { size: height };
  }

  abstract get $el(): JQuery;
  protected abstract get hasElement(): boolean;

  /** The assigned width, or else the element's. */
  get width(): Length {
    return this.horizontal.size ?? (this.hasElement ? this.pixelWidth : 0);
  }

  set width(value: OptionalLength) {
    this.explicitWidth = value;
    this.animated.delete('width');
    this.setSize(this.horizontal, 'width', value);
  }

  get height(): Length {
    return this.vertical.size ?? (this.hasElement ? this.pixelHeight : 0);
  }

  set height(value: OptionalLength) {
    this.explicitHeight = value;
    this.animated.delete('height');
    this.setSize(this.vertical, 'height', value);
  }

  /** Asks the page at most once between two layouts. */
  get pixelWidth(): number {
    const { size } = this.horizontal;
    if (typeof size === 'number') return size;
    const width = this.outerWidth ?? this.positioned().outerWidth() ?? 0;
    if (this.$el[0].isConnected) this.outerWidth = width;
    return width;
  }

  get pixelHeight(): number {
    const { size } = this.vertical;
    if (typeof size === 'number') return size;
    const height = this.outerHeight ?? this.positioned().outerHeight() ?? 0;
    if (this.$el[0].isConnected) this.outerHeight = height;
    return height;
  }

  /** With `right` set too, the element is stretched between the two. Every assignment raises "propertyChange". */
  get left(): Length {
    return this.horizontal.start ?? (this.hasElement ? this.$el.position().left : 0);
  }

  set left(value: OptionalLength) {
    this.anchorStart(this.horizontal, 'x', value);
    this.triggerPropertyChange('left', value);
  }

  get right(): Length | null {
    return this.horizontal.end ?? null;
  }

  set right(value: OptionalLength) {
    this.anchorEnd(this.horizontal, value);
    this.triggerPropertyChange('right', value);
  }

  get top(): Length {
    return this.vertical.start ?? (this.hasElement ? this.$el.position().top : 0);
  }

  set top(value: OptionalLength) {
    this.anchorStart(this.vertical, 'y', value);
  }

  get bottom(): Length | null {
    return this.vertical.end ?? null;
  }

  set bottom(value: OptionalLength) {
    this.anchorEnd(this.vertical, value);
  }

  /** Anchored at top and bottom, so that the parent decides the height. */
  get isStretchedVertically(): boolean {
    return isStretched(this.vertical);
  }

  /** A translation; it makes the element absolutely positioned. */
  get x(): OptionalNumber {
    return this.appearance.x;
  }

  set x(value: OptionalNumber) {
    this.moveTo('x', value);
  }

  get y(): OptionalNumber {
    return this.appearance.y;
  }

  set y(value: OptionalNumber) {
    this.moveTo('y', value);
  }

  get z(): OptionalNumber {
    return this.appearance.z;
  }

  set z(value: OptionalNumber) {
    this.change(this.appearance, 'z', value);
  }

  /** In degrees. */
  get rotation(): OptionalNumber {
    return this.appearance.rotation;
  }

  set rotation(value: OptionalNumber) {
    this.appearance.rotation = value;
    this.invalidateProperty('rotation');
  }

  get scaleX(): OptionalNumber {
    return this.appearance.scaleX;
  }

  set scaleX(value: OptionalNumber) {
    this.change(this.appearance, 'scaleX', value);
  }

  get scaleY(): OptionalNumber {
    return this.appearance.scaleY;
  }

  set scaleY(value: OptionalNumber) {
    this.change(this.appearance, 'scaleY', value);
  }

  get alpha(): OptionalNumber {
    return this.appearance.alpha;
  }

  /** Written even when unchanged, since `animate` may have faded the element meanwhile. */
  set alpha(value: OptionalNumber) {
    this.appearance.alpha = value;
    this.invalidateProperty('alpha');
  }

  /** An invisible view keeps its place. */
  get visible(): boolean | undefined {
    return this.appearance.visible;
  }

  set visible(value: boolean | undefined) {
    if (this.change(this.appearance, 'visible', value) && this.companion) this.companion.visible = value ?? true;
  }

  /** A scene-graph view that follows this view's place, size and visibility. Made on first read. */
  get pixiView(): PixiView {
    if (this.companion) return this.companion;
    const companion = PlacedView.createCompanion?.();
    if (!companion) throw new Error('Import "qv/ui/pixi-view" before asking a view for its pixiView.');
    companion.x = firstNumber(this.horizontal.start, this.x);
    companion.y = firstNumber(this.vertical.start, this.y);
    companion.width = this.pixelWidth;
    companion.height = this.pixelHeight;
    companion.layout();
    this.companion = companion;
    return companion;
  }

  set pixiView(value: PixiView) {
    this.companion = value;
  }

  override invalidateLayout(): void {
    this.outerWidth = this.outerHeight = undefined;
    super.invalidateLayout();
  }

  layout(): void {
    this.outerWidth = this.outerHeight = undefined;
    const { companion, horizontal, vertical } = this;
    if (!companion) return;
    if (isSet(horizontal.end)) companion.x = firstNumber(horizontal.start, this.x);
    if (isSet(vertical.end)) companion.y = firstNumber(vertical.start, this.y);
    if (isStretched(horizontal) || typeof horizontal.size !== 'number') companion.width = this.pixelWidth;
    if (isStretched(vertical) || typeof vertical.size !== 'number') companion.height = this.pixelHeight;
  }

  /**
   * Runs a CSS transition, after which the given values are the view's own, except for a place or size that has been
   * assigned or animated anew meanwhile. The promise is never rejected.
   */
  animate(options: AnimationOptions): JQuery.Promise<void> {
    const deferred = $.Deferred<void>();
    this.__animating = true;
    this.trigger(ViewEvent.ANIMATION_START);
    this.validate();

    // While the box changes, reads follow the element.
    if (isSet(options.width)) this.horizontal.size = undefined;
    if (isSet(options.height)) this.vertical.size = undefined;
    if (BOX_PROPERTIES.some((name) => isSet(options[name]))) this.layOutWhilePending(deferred);

    for (const name of OVERRULABLE) {
      if (isSet(options[name])) this.animated.set(name, options);
    }
    const { duration, easing, ...styles } = options;
    const complete = () => {
      deferred.resolve();
      this.trigger(ViewEvent.ANIMATION_COMPLETE);
      this.__animating = false;
      this.takeOver(options);
    };
    transition(this.$el, styles, { duration, easing, complete });
    return deferred.promise();
  }

  /** Stores and invalidates a property. Answers whether it changed. */
  protected change<Store, Name extends keyof Store & string>(store: Store, name: Name, value: Store[Name]): boolean {
    if (store[name] === value) return false;
    store[name] = value;
    this.invalidateProperty(name);
    return true;
  }

  private positioned(): JQuery {
    const { $el } = this;
    if (this.positionInvalid) this.position();
    return $el;
  }

  private setSize(extent: Extent, name: 'width' | 'height', value: OptionalLength): void {
    if (value === extent.size) return;
    extent.size = value;
    this.triggerPropertyChange(name, value);
    if (isStretched(extent)) return;
    this.invalidatePosition();
    this.invalidateLayout();
    if (this.companion && typeof value === 'number') this.companion[name] = value;
  }

  private anchorStart(extent: Extent, coordinate: 'x' | 'y', value: OptionalLength): void {
    if (value === extent.start) return;
    extent.start = value;
    this.invalidatePosition();
    if (isStretched(extent)) this.invalidateLayout();
    else if (this.companion) this.companion[coordinate] = firstNumber(value, this[coordinate]);
  }

  private anchorEnd(extent: Extent, value: OptionalLength): void {
    extent.end = value;
    this.invalidatePosition();
    if (isStretched(extent) || this.companion) this.invalidateLayout();
  }

  private layOutWhilePending(animation: JQuery.Deferred<void>): void {
    requestAnimationFrame(() => {
      this.invalidateLayout();
      if (animation.state() === 'pending') this.layOutWhilePending(animation);
    });
  }

  private moveTo(coordinate: 'x' | 'y', value: OptionalNumber): void {
    // In the middle of an animation, the element has left even the place that the view still names.
    if (this.animated.delete(coordinate)) this.invalidateProperty(coordinate);
    if (this.change(this.appearance, coordinate, value) && this.companion) this.companion[coordinate] = value;
  }

  private takeOver(options: AnimationOptions): void {
    const { horizontal, vertical } = this;
    const own = OVERRULABLE.filter((name) => this.animated.get(name) === options);
    Object.assign(this, pick(options, own));
    horizontal.start = options.left ?? horizontal.start;
    horizontal.end = options.right ?? horizontal.end;
    vertical.start = options.top ?? vertical.start;
    vertical.end = options.bottom ?? vertical.end;
  }
}
