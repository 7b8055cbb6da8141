/** Inside `holdingFrameRequests`, the requests that have been made and not withdrawn. */
let held: Set<FrameRequest> | undefined;

/** A callback that can be put on the next animation frame, at most once. */
export class FrameRequest {
  private handle?: number;

  constructor(private readonly callback: () => void) {}

  get isPending(): boolean {
    return this.handle !== undefined || (held?.has(this) ?? false);
  }

  request(): void {
    if (this.handle !== undefined) return;
    if (held) held.add(this);
    else this.handle = requestAnimationFrame(() => this.run());
  }

  cancel(): void {
    if (this.handle === undefined) held?.delete(this);
    else cancelAnimationFrame(this.handle);
    this.handle = undefined;
  }

  private run(): void {
    this.handle = undefined;
    this.callback();
  }
}

/** For work that changes many views and validates them itself: the browser hears only of the requests that remain. */
export function holdingFrameRequests(work: () => void): void {
  const outer = held;
  const requests = outer ?? new Set<FrameRequest>();
  held = requests;
  try {
    work();
  } finally {
    held = outer;
    if (!outer) for (const request of requests) request.request();
  }
}
