/** The units of a length in a layout. */
export const LengthUnit = { EM: 'EM', PX: 'PX', PERCENTAGE: 'PERCENTAGE' } as const;

export type LengthUnit = keyof typeof LengthUnit;
