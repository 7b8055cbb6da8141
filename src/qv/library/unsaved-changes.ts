import type { RecordPatch } from 'qv/library/library-record';

/** What one library item has changed and the database has not confirmed yet. */
export class UnsavedChanges {
  private patches: Partial<RecordPatch>[] = [];

  get isEmpty(): boolean {
    return this.patches.length === 0;
  }

  /** All of the changes as one; of several to one field, the latest. */
  get patch(): RecordPatch {
    const preferences = this.patches.find(({ fields }) => fields?.widgetPreferences !== undefined);
    return {
      preferencesBase: preferences?.preferencesBase,
      fields: Object.assign({}, ...this.patches.map(({ fields }) => fields)),
      entries: Object.assign({}, ...this.patches.map(({ entries }) => entries)),
    };
  }

  add(patch: Partial<RecordPatch>): void {
    this.patches.push(patch);
  }

  /** Call it when a write begins, and its answer when that write has succeeded. Changes made in between stay. */
  beginWrite(): () => void {
    const written = new Set(this.patches);
    return () => {
      this.patches = this.patches.filter((patch) => !written.has(patch));
    };
  }
}
