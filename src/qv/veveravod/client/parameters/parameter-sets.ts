import type { ParameterRecord } from 'platform/engine-protocol/document';
import { ParametersApi } from 'qv/api/parameters-api';
import { ParameterSet } from 'qv/data/parameters/parameter-set';
import type { LibraryItem } from 'qv/library/library-item';
import { clientText } from 'qv/utils/localization-string-handler';

/** Whether the set's status says that its document is being made. */
export function isBusy({ status }: ParameterSet): boolean {
  return status === ParameterSet.STATUS_ADD || status === ParameterSet.STATUS_UPDATE;
}

/**
 * The item's sets as they really stand, beginning with the original. Since they were stored, a refresh may have moved
 * the first file, a restart may have gone back to it, and a download may have been cut off.
 */
export function currentSets(item: LibraryItem, parameters: ParameterRecord[]): ParameterSet[] {
  const name = clientText('Original Parameter Set');
  const [original = new ParameterSet({ parameters, name, original: true }), ...others] = item.parameterSets;
  const { fileName, path } = item.files[0] ?? item;
  const sets = [Object.assign(original, { fileName, path }), ...others];
  for (const set of sets) {
    // A recall takes the files of all sets.
    if (set.path && !item.paths.includes(set.path)) Object.assign(set, { path: null, fileName: null });
    set.selected = set.path === item.path;
    if (isBusy(set) && !ParametersApi.isFetching(set)) set.status = ParameterSet.STATUS_ERROR;
  }
  return sets;
}

/**
 * The list after a set's download has failed. Unless it is kept for a retry, a set without a file is dropped, and those
 * that were being changed go back to the values for which their files were made.
 */
export function afterFailure(sets: ParameterSet[], { id }: ParameterSet, willRetry: boolean): ParameterSet[] {
  const failed = sets.find((set) => set.id === id);
  if (!failed) return sets;
  if (willRetry) {
    failed.status = ParameterSet.STATUS_ERROR;
    return sets;
  }
  if (!failed.path) return sets.filter((set) => set !== failed);

  for (const set of sets) {
    if (ParametersApi.isFetching(set)) continue;
    Object.assign(set, { status: null, parameters: set.valuesInFile ?? set.parameters, valuesInFile: undefined });
  }
  return sets;
}
