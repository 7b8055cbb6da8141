/** The event of a label's settings, which the axis or series that holds the label raises again. */
export const LabelPropertiesEvents = {
  APPEARANCE_UPDATED: 'chartLabelPropertiesAppearanceUpdated',
} as const;
