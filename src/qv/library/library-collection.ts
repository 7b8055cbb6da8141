import { noop } from 'es-toolkit';
import { $ } from 'platform/page';
import { UniqueCollectionList } from 'qv/collections/unique-collection-list';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Event } from 'qv/events/event';
import { Library, type LibraryChange } from 'qv/library/library';
import { type FilterState, LibraryFilters } from 'qv/library/library-filters';
import type { LibraryItem } from 'qv/library/library-item';
import type { LibrarySort } from 'qv/library/library-sort';

type QueryOutcome = 'pending' | 'resolved' | 'rejected';

/** A filtered and sorted view of the library that follows its changes, one query at a time. */
export class LibraryCollection extends UniqueCollectionList<LibraryItem> {
  readonly filters: LibraryFilters;

  private readonly library: Library;
  private sortedBy?: LibrarySort;
  private itemsByKey = new Map<number | undefined, LibraryItem>();
  private isQuerying = false;
  /** Shared by all the requests that were made during the running query. */
  private nextQuery?: JQuery.Deferred<LibraryItem[]>;
  private lastOutcome: QueryOutcome = 'pending';

  constructor({ library, filtersOptions }: { library?: Library; filtersOptions?: Partial<FilterState> }) {
    super({ idField: 'id' });
    if (!library) throw 'Missing option: library';
    this.library = library
      .on(Library.COLLECTION_CHANGE, this.onLibraryChange, this)
      .on(Library.EVENT_READERS_CHANGE, this.fetch, this);
    this.filters = new LibraryFilters(filtersOptions).on(LibraryFilters.EVENT_CHANGE, this.fetch, this);
  }

  get sort(): LibrarySort | undefined {
    return this.sortedBy;
  }

  set sort(sort: LibrarySort | undefined) {
    this.sortedBy = sort;
    this.fetch();
  }

  /** How the latest query ended; "pending" until the first has. */
  get outcome(): QueryOutcome {
    return this.lastOutcome;
  }

  /** Unlike an id, a database key tells two accounts' copies of a document apart. */
  getByKey(key: number | undefined): LibraryItem | undefined {
    return this.itemsByKey.get(key);
  }

  /** Resolves with the items of a query that starts no earlier than now. */
  fetch(): JQuery.Promise<LibraryItem[]> {
    // Whoever shows the collection learns of a failure by `outcome`.
    this.nextQuery ??= $.Deferred<LibraryItem[]>().fail(noop);
    const promise = this.nextQuery.promise();
    if (!this.isQuerying) this.query(this.nextQuery);
    return promise;
  }

  /** Raises one change for all the items. */
  override reset(items: readonly LibraryItem[] = []): void {
    this.itemsByKey = new Map(items.map((item) => [item._dbID, item]));
    this.triggerEvents = false;
    super.reset(items);
    this.triggerEvents = true;
    this.raiseChange(CollectionEvent.KIND_RESET, { items: [...items] });
  }

  override destroy(): this {
    this.library.off(Library.COLLECTION_CHANGE, null, this).off(Library.EVENT_READERS_CHANGE, null, this);
    this.filters.off(LibraryFilters.EVENT_CHANGE, null, this);
    return super.destroy();
  }

  private query(request: JQuery.Deferred<LibraryItem[]>): void {
    this.nextQuery = undefined;
    this.isQuerying = true;
    this.library
      .findItems(this.filters.toDBJSON(), this.sortedBy)
      .done((items) => {
        this.lastOutcome = 'resolved';
        this.reset(items);
        request.resolve(items);
      })
      .fail((failure: unknown) => {
        this.lastOutcome = 'rejected';
        this.raiseChange(CollectionEvent.KIND_RESET);
        request.reject(failure);
      })
      .always(() => {
        this.isQuerying = false;
        if (this.nextQuery) this.query(this.nextQuery);
      });
  }

  private onLibraryChange(_event: Event, { kind, items: [changed] }: LibraryChange): void {
    if (kind !== CollectionEvent.KIND_UPDATE || this.filters.favorite) {
      this.fetch();
      return;
    }
    const held = this.getByKey(changed._dbID);
    if (held !== changed) held?.adopt(changed.toJSON());
  }
}
