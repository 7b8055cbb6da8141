/** The events of an axis' settings. */
export const AxisPropertiesEvents = {
  APPEARANCE_UPDATED: 'ChartAxisPropertiesAppearanceUpdated',
  /** An explicit limit was set. */
  DATA_UPDATED: 'ChartAxisPropertiesDataUpdated',
} as const;
