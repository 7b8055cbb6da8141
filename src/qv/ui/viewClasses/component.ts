import { FrameRequest } from 'platform/frame-request';
import { IEventSource } from 'qv/core/i-event-source';
import { DEFAULT_STATE } from 'qv/ui/viewClasses/elements';
import type { Changes } from 'qv/ui/viewClasses/validating-view';

/**
 * What `View` and `ViewController` have in common: a state, a measured size, and a record of what is out of date.
 * Any number of invalidations costs one animation frame, on which the component renders, measures and lays out.
 */
export abstract class Component extends IEventSource {
  protected _measuredWidth = 0;
  protected _measuredHeight = 0;
  /** Whether a state has ever been assigned. */
  protected hasState = false;

  private _state = DEFAULT_STATE;
  private _lastState = DEFAULT_STATE;
  /** Null when everything has to be drawn. */
  private invalidProperties: Record<string, true> | null = {};
  private sizeInvalid = false;
  private layoutInvalid = false;
  private readonly validation = new FrameRequest(() => this.validate());

  /** @param sizeEvent raised when a validation has measured the component anew */
  constructor(private readonly sizeEvent: string) {
    super();
  }

  /** Shown as the class "state-…"; the state that was drawn before it shows as "last-state-…". */
  get state(): string {
    return this._state;
  }

  set state(state: string) {
    if (!this.invalidProperties?.lastState) this.lastState = this._state;
    this._state = state;
    this.invalidateProperty('state');
  }

  get lastState(): string {
    return this._lastState;
  }

  set lastState(state: string) {
    this._lastState = state;
    this.hasState = true;
    this.invalidateProperty('lastState');
  }

  /** Reading an invalid size measures ahead of the frame, which then has no size change to report. */
  get measuredWidth(): number {
    this.measureIfInvalid();
    return this._measuredWidth;
  }

  set measuredWidth(width: number) {
    this._measuredWidth = width;
  }

  get measuredHeight(): number {
    this.measureIfInvalid();
    return this._measuredHeight;
  }

  set measuredHeight(height: number) {
    this._measuredHeight = height;
  }

  abstract render(changed?: Changes): void;
  abstract measure(): void;
  abstract layout(): void;

  /** Without a name, the next validation draws everything, but none is scheduled for that alone. */
  invalidateProperty(name?: string): void {
    if (!name) {
      this.invalidProperties = null;
      return;
    }
    if (this.invalidProperties) this.invalidProperties[name] = true;
    this.validation.request();
  }

  invalidateSize(): void {
    this.sizeInvalid = true;
    this.validation.request();
  }

  invalidateLayout(): void {
    this.layoutInvalid = true;
    this.validation.request();
  }

  /** Applies now what would be applied on the next frame. A step that invalidates itself does not run again. */
  validate(): void {
    try {
      if (this.invalidProperties === null || Object.keys(this.invalidProperties).length > 0) {
        this.render(this.invalidProperties);
        this.invalidProperties = {};
      }
      if (this.sizeInvalid) {
        this.measureIfInvalid();
        this.trigger(this.sizeEvent);
        this.sizeInvalid = false;
      }
      if (this.layoutInvalid) {
        this.layout();
        this.layoutInvalid = false;
      }
    } finally {
      this.cancelValidation();
    }
  }

  /** Renders, measures and lays out from scratch, at once. */
  protected validateAll(): void {
    this.invalidProperties = null;
    this.sizeInvalid = true;
    this.layoutInvalid = true;
    this.validate();
  }

  protected cancelValidation(): void {
    this.validation.cancel();
  }

  private measureIfInvalid(): void {
    if (!this.sizeInvalid) return;
    this.sizeInvalid = false;
    this.measure();
  }
}
