import type { Model } from 'engine/model/model';
import type { LevelView } from 'engine/tree/outline';
import type { FilterLevelRecord, FiltersRecord, SortRecord, ViewState } from 'platform/engine-protocol/state';

type LevelState = ViewState['levels'][string];

/** The filters, sorts and hidden levels that the user has chosen. A change is checked whole before any of it is made. */
export class Arrangement {
  private levels: LevelState[];
  private filtersEnabled = false;
  /** Holds for the levels without a sort of their own. */
  private globalSort?: SortRecord;

  constructor(private readonly model: Model) {
    this.levels = model.levels.map(() => ({}));
  }

  /** By level; empty while the master switch is off. */
  get activeFilters(): (FilterLevelRecord | undefined)[] {
    return this.filtersEnabled ? this.levels.map(({ filters }) => filters) : [];
  }

  get levelViews(): LevelView[] {
    return this.levels.map(({ hidden = false }, level) => {
      const sort = this.sortOf(level);
      const sortField = sort?.field ? this.model.fields.get(sort.field.id) : undefined;
      return { hidden, order: sort?.order ?? 'ASCENDING', sortField };
    });
  }

  /** The sort in force on a level or, without one, the sort over all levels. */
  sortOf(level?: number): SortRecord | undefined {
    const { globalSort, model } = this;
    if (level === undefined) return globalSort;
    // Sorting all levels by title sorts each by its own.
    const byTitle = globalSort && model.levels.some(({ id }) => id === globalSort.field?.id);
    return this.levels[level].sort ?? (byTitle ? { ...globalSort, field: { id: model.levels[level].id } } : globalSort);
  }

  setSort({ order, field }: SortRecord, level?: number): void {
    const sort = { order, field: field && { id: this.model.fields.get(field.id).id } };
    if (level !== undefined) {
      this.levels[level].sort = sort;
      return;
    }
    this.globalSort = sort;
    for (const state of this.levels) delete state.sort;
  }

  setHidden(ids: readonly string[]): void {
    const hidden = ids.map((id) => this.model.levelIndex(id));
    this.levels = this.levels.map((state, level) => ({ ...state, hidden: hidden.includes(level) }));
  }

  setFilters({ enabled, levels }: FiltersRecord): void {
    const byLevel = new Map(Object.entries(levels).map(([id, filters]) => [this.model.levelIndex(id), filters]));
    for (const { filters } of byLevel.values()) for (const { fieldId } of filters) this.model.fields.get(fieldId);
    this.levels = this.levels.map((state, level) => ({ ...state, filters: byLevel.get(level) }));
    this.filtersEnabled = enabled;
  }

  toState(): ViewState {
    const levels = Object.fromEntries(this.model.levels.map(({ id }, level) => [id, this.levels[level]]));
    return { levels, filtersEnabled: this.filtersEnabled, sort: this.globalSort };
  }

  /** A stored state may be older than the document, so levels and fields that are gone are passed over. */
  restore(state: ViewState): void {
    const exists = (id: string) => this.model.fields.find(id) !== undefined;
    const usable = (sort?: SortRecord) => (sort?.field && !exists(sort.field.id) ? undefined : sort);
    const stored = new Map(Object.entries(state.levels));
    this.levels = this.model.levels.map(({ id }) => {
      const { hidden, sort, filters } = stored.get(id) ?? {};
      const conditions = filters?.filters.filter(({ fieldId }) => exists(fieldId)) ?? [];
      return { hidden, sort: usable(sort), filters: filters && { ...filters, filters: conditions } };
    });
    this.filtersEnabled = state.filtersEnabled ?? true;
    this.globalSort = usable(state.sort);
  }
}
