/** Style constants that code shares. */
export const Styles = {
  /** In milliseconds. */
  TRANSITION_DURATION: 300,
} as const;
