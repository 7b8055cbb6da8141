/** A value that may be missing, or that a caller may clear with null. */
export type Optional<T> = T | null | undefined;
