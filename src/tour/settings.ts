/** The symbol of the library that holds the whole tour. */
export const tourName = 'tabletSquareTourcrossPlatform';

/** The frame on which each page rests. */
export const stopStartFrames: readonly number[] = [1, 60, 120, 180, 239, 300];

export const numStops = stopStartFrames.length - 1;
