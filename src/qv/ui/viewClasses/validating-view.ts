import { FrameRequest } from 'platform/frame-request';
import { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { ViewEvent } from 'qv/events/view-event';
import { FocusManager } from 'qv/ui/focus-manager';

/** A number of pixels, or a text such as "50%". */
export type Length = number | string;

/** What `render` is asked to draw: the names of the invalid properties, or null for everything. */
export type Changes = Readonly<Record<string, true>> | null;

/** Whether a `render` covers any of the named properties. */
export function hasChanged(changes: Changes, ...names: string[]): boolean {
  return changes === null || names.some((name) => changes[name]);
}

export function isSet<T>(value: T): value is NonNullable<T> {
  return value !== null && value !== undefined;
}

/**
 * What page views (`View2`) and scene-graph views (`PixiView`) have in common. Assigning a property only records what
 * became invalid; on the next frame the view validates once, in the order render, "sizeChange", position, layout. What
 * `render` invalidates for rendering, or `layout` for the layout, counts as done when that step returns.
 */
export abstract class ValidatingView extends EventSource {
  focusable = true;
  /** True while `animate` runs. */
  __animating = false;

  protected positionInvalid = false;
  protected layoutInvalid = false;

  /** Null stands for all properties, undefined for none. */
  private invalidProperties?: Record<string, true> | null;
  private sizeInvalid = false;
  private measurementInvalid = true;
  private readonly frame = new FrameRequest(() => this._validate());
  private _measuredWidth = 0;
  private _measuredHeight = 0;
  private _focus = false;

  constructor() {
    super();
    // These are handed out as event handlers.
    this.requestFocus = this.requestFocus.bind(this);
    this.resignFocus = this.resignFocus.bind(this);
  }

  abstract get pixelWidth(): number;
  abstract get pixelHeight(): number;

  /** The natural width. Reading it runs `measure` if the size was invalidated. */
  get measuredWidth(): number {
    this.validateMeasurement();
    return this._measuredWidth;
  }

  set measuredWidth(value: number) {
    this._measuredWidth = value;
  }

  get measuredHeight(): number {
    this.validateMeasurement();
    return this._measuredHeight;
  }

  set measuredHeight(value: number) {
    this._measuredHeight = value;
  }

  /** Written by the focus manager. */
  get focus(): boolean {
    return this._focus;
  }

  set focus(value: boolean) {
    if (value === this._focus || !this.focusable) return;
    this._focus = value;
    this.trigger(FocusManager.EVENT_VIEW_FOCUS, value);
  }

  /** Draws the changed properties. Overrides call the base first and then test `hasChanged`. */
  abstract render(changes: Changes): void;

  /** Sets `measuredWidth` and `measuredHeight`. */
  abstract measure(): void;

  /** Applies the view's own place and size. */
  abstract position(): void;

  /** Places the children. */
  abstract layout(): void;

  /** Without a name, everything is rendered. */
  invalidateProperty(name?: string | null): void {
    if (!name) this.invalidProperties = null;
    else if (this.invalidProperties) this.invalidProperties[name] = true;
    else if (this.invalidProperties === undefined) this.invalidProperties = { [name]: true };
    this._invalidate();
  }

  invalidateSize(): void {
    this.sizeInvalid = true;
    this.measurementInvalid = true;
    this._invalidate();
  }

  invalidatePosition(): void {
    this.positionInvalid = true;
    this._invalidate();
  }

  invalidateLayout(): void {
    this.layoutInvalid = true;
    this._invalidate();
  }

  /** Runs the pending validation at once. */
  validate(): void {
    this._validate();
  }

  requestFocus(): void {
    if (this.focusable) FocusManager.getInstance().requestFocus(this);
    else this.resignFocus(null, true);
  }

  /** The first argument is there for callers that pass an event. */
  resignFocus(_event?: unknown, permanently = false): void {
    FocusManager.getInstance().resignFocus(this, permanently);
  }

  override destroy(): this {
    this.frame.cancel();
    return super.destroy();
  }

  protected get isInvalid(): boolean {
    return this.invalidProperties !== undefined || this.sizeInvalid || this.positionInvalid || this.layoutInvalid;
  }

  protected _invalidate(): void {
    this.frame.request();
  }

  protected _validate(): void {
    this.frame.cancel();
    if (this.invalidProperties !== undefined) {
      this.validateProperties(this.invalidProperties);
      this.invalidProperties = undefined;
    }
    if (this.sizeInvalid) this._validateSize();
    if (this.positionInvalid) {
      this.position();
      this.positionInvalid = false;
    }
    if (this.layoutInvalid) {
      this.layout();
      this.layoutInvalid = false;
    }
  }

  protected validateProperties(changes: Changes): void {
    this.render(changes);
  }

  protected _validateSize(): void {
    this.sizeInvalid = false;
    this.trigger(ViewEvent.SIZE_CHANGE);
  }

  protected triggerPropertyChange(path: string, value: unknown): void {
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, new PropertyChangeEvent({ path, value }));
  }

  private validateMeasurement(): void {
    if (!this.measurementInvalid) return;
    // Cleared first, so that `measure` can read back what it has set so far.
    this.measurementInvalid = false;
    this.measure();
  }
}
