import { pick } from 'es-toolkit';
import type { ViewType } from 'qv/data/view-type';
import { EventSource, type EventType } from 'qv/events/event-source';
import type { Condition } from 'qv/library/library-database-indexed-db';
import { SAMPLES_ID } from 'qv/library/library-record';
import { SupportedViewTypes } from 'qv/storage/supported-view-types';

/** All that the filters need of an account or a user. Two servers may use the same uids. */
type Named = { readonly uid: string };
type UserOnServer = Partial<Named> & { readonly serverURL?: string };

/** The filters as plain data. */
export interface FilterState {
  account: Named | null;
  user: UserOnServer | null;
  /** Text that the title contains. */
  query: string | null;
  /** Only favourites, only the others, or (null) both. */
  favorite: boolean | null;
  /** Only documents that were never opened. */
  unread: boolean | null;
  /** Whether the samples are shown. */
  samples: boolean | null;
  viewTypes: readonly ViewType[];
  documentID: string | null;
}

/** Which documents a library screen lists. Every assignment raises "change". */
export class LibraryFilters extends EventSource {
  static readonly EVENT_CHANGE: EventType = 'change';

  private state: FilterState;

  /** Unlike `reset`, this hides the samples unless they are asked for. */
  constructor(options: Partial<FilterState> = {}) {
    super();
    this.state = {
      account: options.account || null,
      user: options.user || null,
      query: options.query || null,
      favorite: options.favorite || null,
      unread: options.unread || null,
      samples: Boolean(options.samples),
      viewTypes: options.viewTypes || [...SupportedViewTypes],
      documentID: options.documentID || null,
    };
  }

  get account(): Named | null {
    return this.state.account;
  }

  get user(): UserOnServer | null {
    return this.state.user;
  }

  get query(): string | null {
    return this.state.query;
  }

  set query(query: string | null) {
    this.change({ query });
  }

  get favorite(): boolean | null {
    return this.state.favorite;
  }

  set favorite(favorite: boolean | null) {
    this.change({ favorite });
  }

  get unread(): boolean | null {
    return this.state.unread;
  }

  set unread(unread: unknown) {
    this.change({ unread: unread ? true : null });
  }

  get samples(): boolean | null {
    return this.state.samples;
  }

  set samples(samples: unknown) {
    this.change({ samples: samples ? true : null });
  }

  get viewTypes(): readonly ViewType[] {
    return this.state.viewTypes;
  }

  set viewTypes(viewTypes: readonly ViewType[]) {
    this.change({ viewTypes });
  }

  get documentID(): string | null {
    return this.state.documentID;
  }

  set documentID(documentID: string | null) {
    this.change({ documentID });
  }

  /** Filters on both, or, when either is missing, on neither. */
  setAccountFilter(account?: Named | null, user?: UserOnServer | null): void {
    this.change(account && user ? { account, user } : { account: null, user: null });
  }

  /** The search text, favourites and samples don't count, nor does the account if the user didn't choose it. */
  isFiltering(choosesAccount = true): boolean {
    return Boolean(this.unread || (choosesAccount && this.account)) || this.hiddenViewTypes.length > 0;
  }

  reset(): void {
    this.change(new LibraryFilters({ samples: true }).state);
  }

  /** Fit for local storage: of a user, who has tokens, only uid and server go in. */
  toJSON(): FilterState {
    const { account, user } = this;
    return {
      ...this.state,
      account: account && pick(account, ['uid']),
      user: user && pick(user, ['uid', 'serverURL']),
    };
  }

  toDBJSON(): Condition[] {
    const { account, user, documentID, favorite, unread, samples, query } = this.state;
    const conditions: Condition[] = [];
    if (account) conditions.push(samples ? { accountID: account.uid, userID: SAMPLES_ID } : { accountID: account.uid });
    if (user?.uid) conditions.push({ userID: samples ? [user.uid, SAMPLES_ID] : user.uid });
    if (user?.serverURL) {
      const { serverURL } = user;
      conditions.push(samples ? { serverURL, userID: SAMPLES_ID } : { serverURL });
    }
    if (documentID) conditions.push({ id: documentID });
    if (favorite !== null) conditions.push({ favorite });
    if (unread) conditions.push({ openedAt: 0 });
    for (const viewType of this.hiddenViewTypes) conditions.push({ 'viewType!': viewType });
    if (!samples) conditions.push({ 'userID!': SAMPLES_ID });
    if (query !== null) conditions.push({ 'title%': query });
    return conditions;
  }

  private get hiddenViewTypes(): ViewType[] {
    return SupportedViewTypes.filter((viewType) => !this.viewTypes.includes(viewType));
  }

  private change(changes: Partial<FilterState>): void {
    this.state = { ...this.state, ...changes };
    this.trigger(LibraryFilters.EVENT_CHANGE);
  }
}
