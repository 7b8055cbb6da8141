/** What the wheel of a pie is doing. */
export const PiePlotLayerStates = {
  /** At rest. */
  INACTIVE: 'pieChartInactiveState',
  /** Held, or stopped by a press. */
  PRESSED: 'pieChartPressedState',
  /** Swinging into place. */
  DAMPING: 'pieChartDampingState',
  /** Turning after a fling. */
  SPINNING: 'pieChartSpinningState',
} as const;
export type PiePlotLayerStates = (typeof PiePlotLayerStates)[keyof typeof PiePlotLayerStates];
