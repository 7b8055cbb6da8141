/** The side from which a group comes in: 1 is the right, -1 the left. */
export type Side = 1 | -1;

/** Later groups lie to the right, and the groups form a ring. */
export function sideOfEntry(from: number, to: number, count: number): Side {
  const step = to - from;
  if (step === 1 || step === 1 - count) return 1;
  return step < 0 || step === count - 1 ? -1 : 1;
}
