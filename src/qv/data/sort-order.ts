/** The direction of a sort; `NEUTRAL` leaves the order alone. */
export const SortOrder = { ASCENDING: 'ASCENDING', DESCENDING: 'DESCENDING', NEUTRAL: 'NEUTRAL' } as const;

export type SortOrder = keyof typeof SortOrder;
