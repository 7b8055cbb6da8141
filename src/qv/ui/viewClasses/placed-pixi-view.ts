/*
 * Keeps a scene-graph view's box as two axes and turns it into a place and size, on the view's own
 * display object or, in standalone mode, on the host page view. Assigning a coordinate, edge or
 * size records it on its axis and invalidates the position, which `position` works out when the
 * view next validates. Sizes may depend on the parent's, so reading one can climb the chain of
 * parents. Alpha, rotation, scale and visibility skip validation: they go to the display object at
 * once and only ask the renderer to redraw.
 */
import type { Container, Filter } from 'pixi.js-legacy';
import { PixiContainer } from 'qv/display/pixi-container';
import type { Renderer } from 'qv/display/renderer';
import { BoxAxis } from 'qv/ui/pixi-box';
import type { PixiView } from 'qv/ui/pixi-view';
import type { View2 } from 'qv/ui/view2';
import { type Length, ValidatingView } from 'qv/ui/viewClasses/validating-view';
import { isNumber } from 'qv/utils/number-util';

type OptionalNumber = number | null | undefined;

/** The geometry of `PixiView`: its box within its parent, and the properties that go straight to its display object. */
export abstract class PlacedPixiView extends ValidatingView {
  /** Owners hand theirs on to the children they make. Without one, a change shows only when something else redraws. */
  renderer?: Renderer | null;
  /**
   * Supplies the size that percentages and far edges are worked out from; without a parent that
   * size counts as 0.
   */
  parent?: PixiView | null;

  protected readonly horizontal = new BoxAxis();
  protected readonly vertical = new BoxAxis();
  /**
   * Alpha, scale, visibility and filters are stored nowhere else, so a display object put in its
   * place brings its own values.
   */
  protected container: Container = new PixiContainer();
  /** In standalone mode, the page view that holds the canvas and decides the size. */
  protected host?: View2;

  /**
   * Kept beside the container's angle so that an unset rotation still reads as undefined, although
   * the container then stands at 0.
   */
  private _rotation?: number;
  private _pending = false;

  get x(): OptionalNumber {
    return this.horizontal.offset;
  }

  set x(value: OptionalNumber) {
    this.move(this.horizontal, value);
  }

  get y(): OptionalNumber {
    return this.vertical.offset;
  }

  set y(value: OptionalNumber) {
    this.move(this.vertical, value);
  }

  /** As assigned: pixels, or a percentage of the parent. `pixelWidth` has the result. */
  get width(): Length {
    return this.horizontal.size ?? 0;
  }

  set width(value: Length | null | undefined) {
    this.resize(this.horizontal, 'width', value);
  }

  get height(): Length {
    return this.vertical.size ?? 0;
  }

  set height(value: Length | null | undefined) {
    this.resize(this.vertical, 'height', value);
  }

  /** With `right` set too, the view is stretched between the two. */
  get left(): number {
    return this.horizontal.start ?? 0;
  }

  set left(value: OptionalNumber) {
    // Compares with the stored edge, not with the getter: an unset `left` reads as 0, yet
    // assigning 0 to it still counts as a change.
    if (value !== this.horizontal.start) this.anchor(this.horizontal, 'start', value);
  }

  get right(): number | null {
    return this.horizontal.end ?? null;
  }

  set right(value: OptionalNumber) {
    this.anchor(this.horizontal, 'end', value);
  }

  get top(): number {
    return this.vertical.start ?? 0;
  }

  set top(value: OptionalNumber) {
    if (value !== this.vertical.start) this.anchor(this.vertical, 'start', value);
  }

  get bottom(): number | null {
    return this.vertical.end ?? null;
  }

  set bottom(value: OptionalNumber) {
    this.anchor(this.vertical, 'end', value);
  }

  get pixelWidth(): number {
    const { horizontal } = this;
    // The host's size wins. The parent is asked only when this axis depends on it, so a fixed size
    // never climbs further.
    return this.host?.pixelWidth ?? horizontal.pixelSize(horizontal.sizeFollowsParent ? this.parentWidth : 0);
  }

  get pixelHeight(): number {
    const { vertical } = this;
    return this.host?.pixelHeight ?? vertical.pixelSize(vertical.sizeFollowsParent ? this.parentHeight : 0);
  }

  get alpha(): number {
    return this.container.alpha;
  }

  set alpha(value: number) {
    this.container.alpha = value;
    this.renderer?.invalidate();
  }

  /** In radians. */
  get rotation(): number | undefined {
    return this._rotation;
  }

  set rotation(value: number | undefined) {
    this._rotation = value;
    this.container.rotation = value ?? 0;
    this.renderer?.invalidate();
  }

  get scaleX(): number {
    return this.container.scale.x;
  }

  set scaleX(value: number) {
    this.container.scale.x = value;
    this.renderer?.invalidate();
  }

  get scaleY(): number {
    return this.container.scale.y;
  }

  set scaleY(value: number) {
    this.container.scale.y = value;
    this.renderer?.invalidate();
  }

  get visible(): boolean {
    return this.container.visible;
  }

  set visible(value: boolean) {
    if (value === this.container.visible) return;
    this.container.visible = value;
    this.renderer?.invalidate();
  }

  get filters(): Filter[] | null {
    return this.container.filters;
  }

  set filters(value: Filter[] | null) {
    this.container.filters = value;
  }

  /** Hides a cell whose data is still loading. */
  get pending(): boolean {
    return this._pending;
  }

  set pending(value: boolean) {
    this._pending = value;
    // Overwrites whatever alpha was set before: a view at 0.5 comes back at 1 once it is no longer
    // pending.
    this.alpha = value ? 0 : 1;
  }

  position(): void {
    const { horizontal, vertical, pixelWidth, pixelHeight } = this;
    const x = horizontal.place(horizontal.placeFollowsParent ? this.parentWidth : 0, pixelWidth);
    const y = vertical.place(vertical.placeFollowsParent ? this.parentHeight : 0, pixelHeight);
    const target = this.host ?? this.container;
    // A coordinate that is no number leaves the target where it is on that axis.
    if (isNumber(x)) target.x = x;
    if (isNumber(y)) target.y = y;
    // Written again here because a size that follows the parent can change without any assignment
    // to this view.
    if (!this.host) this.sizeDisplayObject();
    // Cleared here too, for callers that run this outside a validation.
    this.positionInvalid = false;
  }

  override invalidateLayout(): void {
    this.host?.invalidateLayout();
    super.invalidateLayout();
  }

  protected get sizeFollowsParent(): boolean {
    return this.horizontal.sizeFollowsParent || this.vertical.sizeFollowsParent;
  }

  protected get placeFollowsParent(): boolean {
    return this.horizontal.placeFollowsParent || this.vertical.placeFollowsParent;
  }

  protected sizeDisplayObject(): void {
    const { pixelWidth, pixelHeight } = this;
    // A plain Pixi container keeps an assigned width as a scale: content 50 wide that is given 100
    // ends up with `scale.x` 2, replacing an earlier `scaleX`.
    if (isNumber(pixelWidth)) this.container.width = pixelWidth;
    if (isNumber(pixelHeight)) this.container.height = pixelHeight;
  }

  private get parentWidth(): number {
    return this.parent?.pixelWidth ?? 0;
  }

  private get parentHeight(): number {
    return this.parent?.pixelHeight ?? 0;
  }

  private move(axis: BoxAxis, value: OptionalNumber): void {
    if (value === axis.offset) return;
    axis.offset = value;
    this.invalidatePosition();
    this.renderer?.invalidate();
  }

  private anchor(axis: BoxAxis, edge: 'start' | 'end', value: OptionalNumber): void {
    // Stored before `isStretched` is read, so the edge that completes a pair already invalidates
    // the layout: with `left` set, assigning `right` does both steps.
    axis[edge] = value;
    this.invalidatePosition();
    if (axis.isStretched) this.invalidateLayout();
  }

  private resize(axis: BoxAxis, name: 'width' | 'height', value: Length | null | undefined): void {
    if (value === axis.size) return;
    // Must precede the sizing below, which reads the new size back through `pixelWidth` and
    // `pixelHeight`.
    axis.size = value;
    if (this.host) this.host[name] = value;
    else this.sizeDisplayObject();
    this.triggerPropertyChange(name, value);
    this.invalidateProperty(name);
    // Between two anchored edges the assigned size doesn't decide the extent, so place and layout
    // stay valid; listeners and `render` still learn of it.
    if (axis.isStretched) return;
    this.invalidatePosition();
    this.invalidateLayout();
    this.renderer?.invalidate();
  }
}
