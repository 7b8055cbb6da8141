import { afterEach, beforeEach, vi } from 'vitest';

/** Puts the tests of a file or a `describe` on a fake clock, on which a frame takes 16 ms. */
export function useFrames(): void {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => {
    // Loops that sleep when idle must get to their end, or they would wait for a frame of a clock that is gone.
    vi.advanceTimersByTime(2000);
    vi.useRealTimers();
  });
}

/** Runs that many animation frames of the fake clock. */
export function frames(count = 1): void {
  for (let frame = 0; frame < count; frame++) vi.advanceTimersToNextFrame();
}
