/*
 * Turns the publishing side's requests into server calls and hands the answers back as jQuery
 * promises. Requests mostly pass through `run`, which takes the steps to wait for, while the calls
 * that create documents go out directly and are followed as jobs. Loading from the server is a
 * chain: the general information is assigned to the shared `Document`, then the metadata is read
 * into that same object, which becomes the result. The account uid chosen by `getOrganizations` is
 * shared state that uploads and the lists of people read later. Browser storage can answer for the
 * full listing and for single documents, with the server as fallback.
 */
import { mapKeys, noop } from 'es-toolkit';
import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import type { CallName, CallParameters } from 'qv/api/client';
import { DocumentDesign } from 'qv/api/publisher/document-design';
import { type AccountArgument, endingAtOne, followJob, type JobProgress } from 'qv/api/publisher/publisher-session';
import { type SourceFile, type SourceUpload, type UploadOptions, uploadSource } from 'qv/api/publisher/source-upload';
import type { ExceptionHandler } from 'qv/execution/operation';
import { chain, rejected, resolved, whenAll } from 'qv/execution/settled';
import { toDeferred } from 'qv/execution/to-deferred';
import { Theme, type ThemeFile } from 'qv/styles/theme';
import { OrlaniBrowserStorage } from 'qv/utils/browser-storage/orlani-browser-storage';
import { register } from 'qv/utils/register';
import { Document } from 'qv/veveravod/publisher/document';
import type { Stored } from 'qv/veveravod/publisher/metadata/data-source-metadata';
import { readMetadata, type StoredMetadata } from 'qv/veveravod/publisher/read-metadata';

type ServerDocument = Stored<{ uid: string; title: string; viewType?: string }>;
type Listing = { documents: ServerDocument[] };
/**
 * Positional, because `getDocuments` spreads these behind the account into `getDocumentsData`; a
 * changed order must be changed for the callers of both.
 */
type ListingQuery = [query?: string, limit?: number, offset?: number, status?: string[], viewType?: string[]];

const LISTING_CACHE = 'galleryListing';
const DOCUMENT_CACHE = 'documents';
/** Loading a document takes two calls, each of which counts for half of the progress. */
const FIRST_HALF: [number, number] = [0, 0.5];
const SECOND_HALF: [number, number] = [0.5, 1];

const logger = getLogger('qv.api.Zaderudar');

/**
 * Drops each underscore and raises the character after it, so `parent_id` becomes `parentId`. The
 * character is optional in the pattern, so a trailing underscore simply disappears.
 */
const camelCase = (key: string) => key.replace(/_(.?)/g, (_match, letter: string) => letter.toUpperCase());

/** The same promise, but it fails with what `describe` makes of the failure. */
function failingAs<T>(promise: JQuery.Promise<T>, describe: (...failure: unknown[]) => unknown[]): JQuery.Promise<T> {
  // The null filter lets successes through unchanged, and progress has no filter either, so job
  // reports still arrive. The failure filter returns a rejected Deferred rather than a plain value
  // because only that can carry several arguments: `['request_failed', failure]` reaches the fail
  // handlers as two.
  return promise.pipe(null, (...failure: unknown[]) =>
    $.Deferred().reject(...describe(...failure)),
  ) as JQuery.Promise<T>;
}

/**
 * The publishing side's server facade. Operations wait for the client and the account, except those that create a
 * document or upload a source: they are only offered once another has answered.
 */
export class Zaderudar extends DocumentDesign {
  private static instance?: Zaderudar;

  private readonly storage = OrlaniBrowserStorage.getInstance();

  static getInstance(): Zaderudar {
    Zaderudar.instance ??= new Zaderudar();
    return Zaderudar.instance;
  }

  getVersion(): JQuery.Promise<number> {
    return resolved(1);
  }

  getDataSource(): JQuery.Promise<never[]> {
    return resolved([]);
  }

  /** Also selects the account that the server marks, or else the last. */
  getOrganizations() {
    type Reply = { accounts: { uid: string; selected?: boolean }[] };
    const select = ({ accounts }: Reply) => {
      // With accounts a, b (selected) and c this picks b; with none selected it picks c. An empty
      // list leaves the uid as it was, so an earlier choice survives.
      this.accountUid = (accounts.find((account) => account.selected) ?? accounts.at(-1))?.uid ?? this.accountUid;
      return accounts;
    };
    // Waits for the client alone, since the account is only chosen from this answer.
    return this.run(() => chain(this.readyClient.call<Reply>('getAccounts'), select), [this.clientStep]);
  }

  getTheme(account?: AccountArgument) {
    const read = (file: ThemeFile) => {
      const theme = new Theme();
      theme.readExternal(file);
      return theme;
    };
    // Callers get a `Theme` that has already been read, never the raw file. A failure with several
    // arguments is cut down to its first.
    const fetch = () => failingAs(chain(this.call<ThemeFile>('getAccount_theme'), read), (...failure) => [failure]);
    return this.run(fetch, this.stepsFor(account));
  }

  getUser(account?: AccountArgument) {
    return this.run(() => this.readyClient.call('getUser'), this.stepsFor(account));
  }

  getUsers(account?: AccountArgument, parameters?: CallParameters) {
    // `fail` only listens and returns the same promise, so the caller still sees the failure after
    // it is logged.
    return this.listPeople('getUsers', account, parameters).fail((reason) =>
      logger.warn('Failed to retrieve users', reason),
    );
  }

  getGroups(account?: AccountArgument, parameters?: CallParameters) {
    return this.listPeople('getGroups', account, parameters).fail((reason) =>
      logger.warn('Failed to retrieve groups', reason),
    );
  }

  getPortals(_account?: AccountArgument, role = 'creation') {
    return this.fetchMember('portals', 'getPortals', { role });
  }

  getDevices(_account?: AccountArgument) {
    return this.fetchMember('devices', 'getDevice');
  }

  getContents(_account: AccountArgument, portalUid: string, parentId?: string, types?: string) {
    const parameters = { portalUid, show_recalled: true, parent_id: parentId, types };
    // Only the top-level keys of each entry are renamed; objects nested in its values keep the
    // server's spelling.
    return chain(this.fetchMember<Stored[]>('contents', 'getContents', parameters), (contents) =>
      contents.map((entry: Stored) => mapKeys(entry, (_value, key) => camelCase(key))),
    );
  }

  /** Fails, or has the user sign in, when the session with an outside portal has ended. */
  checkPortalSessionState(portalUid: string) {
    // The listing is requested for the sake of its success or failure. Its reply is passed on as
    // it comes, without the key conversion of `getContents`.
    return this.run(() => this.call('getContents', { portalUid, types: 'all_data_sources' }));
  }

  postClientEvents(events: unknown) {
    return this.run<unknown>(() => this.readyClient.postClient_events({ events }), [this.clientStep]);
  }

  getDocuments(account?: AccountArgument, ...query: ListingQuery): JQuery.Promise<ServerDocument[]> {
    const documents = chain(this.getDocumentsData(account, ...query), (listing) => listing.documents);
    // Keeps just the first failure argument, so handlers here must not expect the further ones
    // that `getDocumentsData` may pass.
    return failingAs(documents, (...failure) => [failure]);
  }

  /** Only the whole list, as the gallery shows it, is cached. A search or a part of the list always asks the server. */
  getDocumentsData(_account?: AccountArgument, ...listingQuery: ListingQuery): JQuery.Promise<Listing> {
    const [query, limit, offset, status = [], viewType = []] = listingQuery;
    const ask = () =>
      this.run(() => this.call<Listing>('getDocuments', { limit, offset, q: query ?? '', status, viewType }));
    // A limit or offset of 0 and empty lists count as not given, so `('', 0, 0, [], [])` is still
    // the whole list, whereas an offset of 20 or a single status makes it a part.
    const isNarrowed = Boolean(query || limit || offset || status.length + viewType.length);
    if (isNarrowed || !this.storage.isCaching(LISTING_CACHE)) return ask();

    // Storing happens on the side: `done` returns the original promise, so the caller does not
    // wait for it, and `noop` keeps a failed write from surfacing as an unhandled rejection.
    const askAndStore = () =>
      ask().done(({ documents }) => this.storage.storeDataForUid(LISTING_CACHE, documents).catch(noop));
    // This exact hash skips the stored list and replaces it with the server's answer.
    if (location.hash === '#update:documents') return askAndStore();
    // The cache holds the bare array, so it is wrapped again to have the shape of a server reply.
    // If reading it fails, the server is asked and its list stored.
    const stored = this.storage.getDataForUid(LISTING_CACHE).then((documents) => ({ documents }) as Listing);
    return toDeferred(stored).catch(askAndStore);
  }

  getDocumentProgress(_account: AccountArgument, uid?: string, type?: string) {
    return this.fetchMember('progress_reports', 'getDocument_job_progress', { document: uid, document_uid: uid, type });
  }

  deleteDocuments(_account: AccountArgument, uids: readonly string[]) {
    // Each document has its own request, so one that fails does not bring back those already
    // deleted.
    const deleteAll = () => whenAll(uids.map((documentUid) => this.call('deleteDocument', { documentUid })));
    return this.run(deleteAll).done(() => logger.warn('Documents deleted'));
  }

  /** Notifies the list of the jobs under way, and resolves with the copies. */
  copyDocuments(_account: AccountArgument, documents: readonly ServerDocument[]) {
    return this.run<ServerDocument[]>(() => {
      const outcome = $.Deferred<ServerDocument[]>();
      // The last report of each copy, at the index of its document. A report replaces the previous
      // one of the same copy, so a job is not listed twice.
      const latest: JobProgress[] = [];
      const copies = documents.map(({ title, uid, viewType }, index) =>
        this.call('postDocuments', { content: { title: `${title} Copy`, document: uid, viewType } }).progress(
          (progress: JobProgress) => {
            latest[index] = progress;
            // Copies that have not reported yet are holes, which `flatMap` skips, and a report
            // without a job adds nothing. If only documents 0 and 2 have reported, their jobs are
            // sent, in that order.
            outcome.notify(latest.flatMap(({ job }) => job ?? []));
          },
        ),
      );
      // `$.when` passes the arguments of a single promise separately, but with several promises it
      // packs multiple arguments of one into an array. `flat` levels the two cases and the filter
      // drops whatever is not a document. No documents at all gives an empty list at once. The
      // first failure rejects the outcome, though other copies may still be under way.
      $.when(...copies)
        .done((...replies: unknown[]) => outcome.resolve(replies.flat().filter(isCreatedDocument)))
        .fail(outcome.reject);
      return outcome.promise();
    });
  }

  createDocumentFromContent(
    _account: AccountArgument,
    title: string,
    viewType: string,
    report: unknown,
    portalUid: string,
  ) {
    return endingAtOne(this.createDocument(title, { viewType, report, portal_uid: portalUid }));
  }

  createDocumentFromUpload(_account: AccountArgument, title: string, viewType: string, upload: unknown) {
    return endingAtOne(this.createDocument(title, { viewType, upload }));
  }

  createDocumentFromDocument(_account: AccountArgument, title: string, uid: string) {
    return this.createDocument(title, { document: uid }).fail((reason) =>
      logger.warn(`failed to create document from document: ${uid}`, reason),
    );
  }

  createDocumentFromSampleContent(viewType: string): JQuery.Promise<SourceFile> {
    const call = this.call<{ source_file: SourceFile }>('postSource_file_sample', { view_type: viewType });
    return endingAtOne(followJob(call, (reply) => reply.source_file));
  }

  /** Loads a document for designing. With an exception handler, the caller deals with failures itself. */
  getDocument(
    _account: AccountArgument,
    uids: string | readonly string[],
    exceptionHandler?: ExceptionHandler,
  ): JQuery.Promise<Document> & { cancel?(): void } {
    // Accepts one uid or a list, of which only the first is used: both `'a'` and `['a', 'b']` give
    // `'a'`.
    const [documentUid] = [uids].flat();
    const ask = () =>
      this.run(() => this.loadDocument(documentUid, Boolean(exceptionHandler)), undefined, exceptionHandler);
    // The hash forces a fresh load even when documents are cached. Otherwise the server is asked
    // only if the stored document cannot be read.
    if (!this.storage.isCaching(DOCUMENT_CACHE) || location.hash === '#update:document') return ask();
    return toDeferred(this.storage.getDocument(documentUid)).catch(ask);
  }

  /** Copies a document on the server and loads the copy for designing. */
  cloneDocument(_account: AccountArgument, title: string, uid: string): JQuery.Promise<Document> {
    const call = this.call<ServerDocument | undefined>('postDocuments', { content: { title, document: uid } });
    const load = (copy: ServerDocument | undefined) => {
      if (!copy) return rejected<Document>('Document returned from Orlani Server is empty.');
      // The requested title is spread last, so it wins over the one in the reply. The copy must be
      // assigned before its metadata is read into the same `Document`.
      Document.getInstance().assign({ ...copy, title });
      return this.loadMetadata(copy.uid);
    };
    // The text replaces the original failure entirely; a caller learns which document could not be
    // cloned, but not why.
    return followJob(
      failingAs(call, () => [`Failed to clone document: ${uid}`]),
      load,
      FIRST_HALF,
    );
  }

  setDocument(_account: AccountArgument, documentUid: string, document: Document, validate?: unknown) {
    const content = JSON.stringify(Document.writeExternal(document));
    // Only the literal `true` asks for validation; other truthy values are sent as false.
    const parameters = { contentType: 'metadata', content, validate: validate === true };
    return chain(this.part<{ updated?: unknown } | undefined>('put', documentUid, parameters), (reply) => {
      if (!this.storage.available || !reply?.updated) return reply;
      // Returned so that the result follows the attempt to store the updated document. A failed
      // write is swallowed, because the server has already saved; the caller gets the server's
      // reply either way.
      return toDeferred(
        this.storage
          .storeCurrentDocument(reply.updated)
          .catch(noop)
          .then(() => reply),
      );
    });
  }

  previewDocument(_account: AccountArgument, documentUid: string, deviceUid?: string, email?: string) {
    const settings = { device_uid: deviceUid, email: email ?? false };
    return this.run(() => this.call('postDocument_preview', { documentUid, preview_settings: settings }));
  }

  /** Saves and validates the document being designed first. */
  publishDocument(account: AccountArgument, documentUid: string, settings: unknown, callerHandles = false) {
    const parameters = { documentUid, contentType: 'publish', content: JSON.stringify(settings), callerHandles };
    // The save starts at once and is the one step that the publish call waits for. It writes the
    // shared `Document` as it is at this moment, so later edits are not included, and
    // `documentUid` must be the uid of that document.
    const saved = this.setDocument(account, documentUid, Document.getInstance(), true);
    return this.run(() => this.call('putDocument', parameters), [saved]);
  }

  setDocumentOwner(document: { uid: string }, owner: { uid: string }) {
    const parameters = { documentUid: document.uid, owner_uid: owner.uid };
    return this.run(() => this.call('putDocument_owner', parameters), [this.clientStep]);
  }

  uploadSourceFromElement(options: UploadOptions): SourceUpload {
    return this._uploadFromElement(options);
  }

  /** Replaces the options' `source`. */
  updateSourceFromElement(options: UploadOptions & { source: SourceFile }): SourceUpload {
    return this._uploadFromElement(options, `${encodeURIComponent(options.source.uid)}/`);
  }

  private _uploadFromElement(options: UploadOptions, sourcePath = ''): SourceUpload {
    // Built without waiting, so an account must have been selected before. For account A1 and a
    // source with uid `S 1` the path ends in `accounts/A1/documents/source_files/S%201/`; a new
    // source ends at `source_files/`.
    const path = `accounts/${encodeURIComponent(String(this.accountUid))}/documents/source_files/${sourcePath}`;
    return uploadSource(this.readyClient, this.readyClient.addressOf(path), options);
  }

  private listPeople(name: CallName, account: AccountArgument, parameters?: CallParameters) {
    // Being last, this uid overrides an `accountUid` among the parameters. It is read inside the
    // callback, so that an account selected during the waiting steps is the one used.
    const list = () => this.call(name, { ...parameters, accountUid: account?.uid ?? this.accountUid });
    return this.run(list, this.stepsFor(account));
  }

  private createDocument(title: string, content: object): JQuery.Promise<ServerDocument> {
    const call = this.call<ServerDocument>('postDocuments', { content: { title, ...content } });
    // The result carries the title that was asked for, whatever the reply says.
    return followJob(call, (document) => ({ ...document, title }));
  }

  private loadDocument(documentUid: string, callerHandles: boolean): JQuery.Promise<Document> {
    const call = this.call<Stored | undefined>('getDocument', { documentUid, callerHandles });
    const load = (information: Stored | undefined) => {
      if (!information) return rejected<Document>('Document info returned from Orlani Server is empty.');
      // Cleared only once there is a usable reply, so a failed or empty first call leaves the
      // current document untouched. If the metadata fails afterwards, the shared document already
      // holds the new general information.
      Document.getInstance().clear();
      Document.getInstance().assign(information);
      return this.loadMetadata(documentUid, callerHandles);
    };
    return followJob(
      failingAs(call, (failure) => ['request_failed', failure]),
      load,
      FIRST_HALF,
    );
  }

  /**
   * The second call of both loading and cloning, which is why its progress covers 0.5 to 1. It
   * relies on the general information having been assigned already.
   */
  private loadMetadata(documentUid: string, callerHandles?: boolean): JQuery.Promise<Document> {
    const call = this.call<StoredMetadata | undefined>('getDocument', {
      documentUid,
      contentType: 'metadata',
      callerHandles,
    });
    const described = failingAs(call, (failure) => [`Failed to open document metadata: ${documentUid}`, failure]);
    return endingAtOne(followJob(described, (metadata) => this._documentMetadataLoadedHandler(metadata), SECOND_HALF));
  }

  private _documentMetadataLoadedHandler(metadata: StoredMetadata | undefined): Document | JQuery.Promise<Document> {
    if (!metadata) return rejected('Document metadata returned from Orlani Server is empty.');
    // Fills the shared instance in place, so a later load from the server changes the object that
    // earlier callers received.
    readMetadata(Document.getInstance(), metadata);
    return Document.getInstance();
  }
}

function isCreatedDocument(reply: unknown): reply is ServerDocument {
  // Tells documents from the other values that a reply may bring along. The checks before `in` are
  // needed because it throws on strings and null, and `typeof null` is also `'object'`.
  return typeof reply === 'object' && reply !== null && 'creator' in reply;
}

register('qv.api.Zaderudar', Zaderudar);
