import type { Changes } from 'qv/ui/validating-view';

export interface ValidationSteps {
  render(changed: Changes): void;
  measure(): void;
  sizeChanged(): void;
  layout(): void;
  /** Runs on the frame that follows the first invalidation. */
  validate(): void;
}

/** What is out of date in a view or a view controller. Any number of invalidations costs one animation frame. */
export class Invalidation {
  /** Null when everything has to be drawn. */
  private properties: Record<string, true> | null = {};
  private size = false;
  private layout = false;
  private frame?: number;

  constructor(private readonly steps: ValidationSteps) {}

  /** Whether this property was named since the last validation. */
  has(name: string): boolean {
    return this.properties?.[name] ?? false;
  }

  /** Without a name, the next validation draws everything, but none is scheduled for that alone. */
  invalidateProperty(name?: string): void {
    if (!name) {
      this.properties = null;
      return;
    }
    if (this.properties) this.properties[name] = true;
    this.schedule();
  }

  invalidateSize(): void {
    this.size = true;
    this.schedule();
  }

  invalidateLayout(): void {
    this.layout = true;
    this.schedule();
  }

  /** For a caller that validates at once. */
  invalidateAll(): void {
    this.properties = null;
    this.size = true;
    this.layout = true;
  }

  /** Measures ahead of the frame, for a reader who needs the size now; the frame then has no size change to report. */
  measureIfInvalid(): void {
    if (!this.size) return;
    this.size = false;
    this.steps.measure();
  }

  /** Runs the steps that are due. A step that invalidates itself does not run again, so this always ends. */
  run(): void {
    try {
      if (this.properties === null || Object.keys(this.properties).length > 0) {
        this.steps.render(this.properties);
        this.properties = {};
      }
      if (this.size) {
        this.measureIfInvalid();
        this.steps.sizeChanged();
        this.size = false;
      }
      if (this.layout) {
        this.steps.layout();
        this.layout = false;
      }
    } finally {
      this.cancel();
    }
  }

  /** Gives up the frame that was asked for. */
  cancel(): void {
    if (this.frame !== undefined) cancelAnimationFrame(this.frame);
    this.frame = undefined;
  }

  private schedule(): void {
    this.frame ??= requestAnimationFrame(() => {
      this.frame = undefined;
      this.steps.validate();
    });
  }
}
