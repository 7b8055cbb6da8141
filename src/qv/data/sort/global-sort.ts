import type { ViewState } from 'platform/engine-protocol/state';

/** Whether the last sort was over all levels. That one ends the sorts of single levels, so any of those came later. */
export function isGloballySorted(state: ViewState | undefined): boolean {
  return Boolean(state?.sort) && !Object.values(state?.levels ?? {}).some(({ sort }) => sort);
}
