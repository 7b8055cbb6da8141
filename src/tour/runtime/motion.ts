/** How a change runs: its length, and the part of the way that it has covered after a number of frames. */
export interface Motion {
  readonly frames: number;
  progress(frame: number): number;
}

export function linear(frames: number): Motion {
  return { frames, progress: (frame) => frame / frames };
}

export function easeOut(frames: number): Motion {
  return { frames, progress: (frame) => (frame / frames) * (2 - frame / frames) };
}

/** The motion that has one given progress for every frame, from 0 to its last. */
export function baked(progress: readonly number[]): Motion {
  return fitted({ ...progress });
}

/** The same course in another number of frames. */
export function retimed(motion: Motion, frames: number): Motion {
  return { frames, progress: (frame) => motion.progress((frame * motion.frames) / frames) };
}

/**
 * A smooth motion through some values, keyed by frames from 0 on. The values may be in any unit: the first stands for
 * the start and the last for the end. Between two of them the curve never overshoots (it is a monotone cubic).
 */
export function fitted(valuesByFrame: Readonly<Record<number, number>>): Motion {
  const frames = Object.keys(valuesByFrame).map(Number);
  const last = frames.length - 1;
  const [start, end] = [valuesByFrame[0], valuesByFrame[frames[last]]];
  const values = frames.map((frame) => (valuesByFrame[frame] - start) / (end - start));
  const secants = frames.slice(1).map((frame, i) => (values[i + 1] - values[i]) / (frame - frames[i]));
  const slopes = frames.map((_, i) => harmonicMean(secants[Math.max(i - 1, 0)], secants[Math.min(i, last - 1)]));

  return {
    frames: frames[last],
    progress(frame) {
      const i = frames.findLastIndex((known) => known <= frame);
      if (i === last) return 1;
      const span = frames[i + 1] - frames[i];
      const t = (frame - frames[i]) / span;
      const bend = (1 - t) * (slopes[i] - secants[i]) - t * (slopes[i + 1] - secants[i]);
      return values[i] + span * t * (secants[i] + (1 - t) * bend);
    },
  };
}

/** Zero where the curve turns. */
function harmonicMean(a: number, b: number): number {
  return a * b > 0 ? (2 * a * b) / (a + b) : 0;
}
