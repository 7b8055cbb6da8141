import { deviceStorage } from 'platform/device-storage';
import type { FilterState } from 'qv/library/library-filters';
import { parseJsonBody } from 'qv/utils/json-body';

export const LIBRARY_STATE_KEY = 'OrlaniLibraryState';

/** The choices that outlive the app. Each member exists only once it has been written. */
export interface LibraryState {
  sort?: { field?: string; type?: string };
  filters?: Partial<FilterState>;
}

/** A record that is absent or damaged reads as no choices. */
export function readLibraryState(): LibraryState {
  return parseJsonBody<LibraryState>(deviceStorage.getItem(LIBRARY_STATE_KEY)) ?? {};
}

/** Replaces the members that are given, and keeps the others. */
export function writeLibraryState(changes: LibraryState): void {
  deviceStorage.setItem(LIBRARY_STATE_KEY, JSON.stringify({ ...readLibraryState(), ...changes }));
}
