/*
 * Draws one document row and keeps it current while downloads, template imports and library
 * changes happen around it. The owner assigns either a library item or a server's content; for
 * content, the row appears at once and the library's copy is added when the lookup answers. Every
 * source of change ends in one update step, which derives the row's data from the item, the
 * content and the running job, and redraws only if that data differs. Taps do not act on the
 * document: they toggle the selection or raise an event for the owner.
 */
import dayjs from 'dayjs';
import { type TemplateImport, TemplateImportManager } from 'qv/data/template-import-manager';
import { CollectionEvent } from 'qv/events/collection-event';
import type { Event } from 'qv/events/event';
import type { EventType } from 'qv/events/event-source';
import { Operation } from 'qv/execution/operation';
import { isUnfinished } from 'qv/execution/operation-queue';
import { Library, type LibraryChange } from 'qv/library/library';
import { LibraryItem } from 'qv/library/library-item';
import { type DocumentIdentity, isSameDocument } from 'qv/library/library-record';
import type { Content } from 'qv/storage/content';
import { ImportManager } from 'qv/storage/import-manager';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellEditingStyle } from 'qv/ui/tableViewClasses/cell-editing-style';
import type { SelectionManager } from 'qv/ui/tableViewClasses/selection-manager';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import type { Changes } from 'qv/ui/viewClasses/validating-view';
import { DocumentCell } from 'qv/veveravod/client/library/document-cell';
import { viewTypeIcon } from 'qv/veveravod/client/library/view-type-icon';
import rowTemplate from 'templates/qv/veveravod/client/library/library-listing-cell.html';

/**
 * In these modes a tap, on the row or on its accessory, selects instead of opening.
 */
const SELECTING: readonly SelectionMode[] = [SelectionMode.MULTI, SelectionMode.MULTI_DESTRUCTIVE];

/**
 * The row of every list of documents. It shows a library item, or a server's document together with the library's copy
 * of it, and follows both through the import queues. Listeners find the cell, and so its item, as the event's target.
 */
export class LibraryListingCell extends DocumentCell {
  static readonly EVENT_OPEN_DOCUMENT: EventType<[id: string | undefined]> = 'openDocument';
  static readonly EVENT_SHOW_DETAILS: EventType<[id: string | undefined]> = 'showDocumentDetails';
  static readonly EVENT_RECALLED: EventType<[id: string | undefined]> = 'recalledDocument';
  static readonly EVENT_EXPIRED: EventType<[item: LibraryItem]> = 'expiredDocument';
  static readonly EVENT_TEMPLATE: EventType<[item: LibraryItem]> = 'template';

  /** The next three say whose copy of `content` to look for. Set them before `content`. */
  user?: { uid?: string; serverURL?: string };
  account?: { uid: string };
  portalID?: string;
  /** Holds the chosen items by their database keys. */
  selectionManager?: SelectionManager<LibraryItem>;

  private readonly library = Library.getInstance();
  private readonly importManager = ImportManager.getInstance();
  private readonly templateImports = TemplateImportManager.getInstance().imports;
  /**
   * The library's copy. Replace it through show(), which moves the change listener along with it.
   */
  private item: LibraryItem | null = null;
  /**
   * Present only on a row that was given server content; it lets the row outlive the removal of
   * the library's copy.
   */
  private serverContent?: Content;
  /**
   * The template import whose progress is being followed, if there is one.
   */
  private hydration?: TemplateImport | null;
  /**
   * The serialized form of the data last drawn, compared in update() to avoid needless redraws.
   */
  private shownData?: string;

  constructor() {
    super(rowTemplate);
    this.editingStyle = CellEditingStyle.DELETE;
    this.delegate = {
      tap: () => this.onTap(),
      accessoryTap: () => this.onAccessoryTap(),
      delete: () => console.log('Individual item removal not implemented'),
    };
    this.library.on(Library.COLLECTION_CHANGE, this.onLibraryChange, this);
    // The queues outlast the cell, so destroy() has to take these listeners off by the same
    // context.
    for (const queue of this.queues) queue.on(CollectionEvent.COLLECTION_CHANGE, this.update, this);
  }

  get libraryItem(): LibraryItem | null {
    return this.item;
  }

  /**
   * Drops any server content first, since content would otherwise take precedence over the new
   * item's own.
   */
  set libraryItem(item: LibraryItem | null) {
    this.serverContent = undefined;
    this.show(item);
  }

  get content(): Content | undefined {
    return this.serverContent ?? this.item?.content;
  }

  set content(content: Content) {
    if (!content.uid) throw new Error('Cannot initialize the library item without content');
    this.serverContent = content;
    // Drops the former item before the lookup, because identity prefers an item's fields to those
    // that the owner has set.
    this.show(null);
    this.library.findCopy(this.identity).done((copy) => {
      // The answer may come after the row has been reused. If it moved from document A to B
      // meanwhile, serverContent is B's and the copy of A is ignored.
      if (copy && this.serverContent === content) this.show(copy);
    });
  }

  get contentUID(): string | undefined {
    return this.item?.id ?? this.serverContent?.uid;
  }

  get userID(): string | undefined {
    return this.item?.userID ?? this.user?.uid;
  }

  get accountID(): string | undefined {
    return this.item?.accountID ?? this.account?.uid;
  }

  /**
   * The marks sit on the accessory part, which is looked up after the base class has rendered.
   */
  override render(changes: Changes): void {
    super.render(changes);
    this.getPart(TableViewCell2.PART_ACCESSORY_VIEW_RIGHT)
      .toggleClass('new', this.item?.isNew ?? false)
      .toggleClass('favorite', this.item?.favorite ?? false);
  }

  override destroy(): this {
    this.library.off(Library.COLLECTION_CHANGE, null, this);
    for (const queue of this.queues) queue.off(CollectionEvent.COLLECTION_CHANGE, null, this);
    // Going through the setter takes the change listener off the item and, by way of update(), the
    // progress listener off the template import.
    this.libraryItem = null;
    return super.destroy();
  }

  private get queues() {
    return [this.importManager.imports, this.templateImports];
  }

  /**
   * Describes the shown document for lookups in the queues and the library. The item's own values
   * win over the owner's, except for the portal, where the owner's value comes first.
   */
  private get identity(): DocumentIdentity {
    const { userID, accountID, contentUID: id } = this;
    const serverURL = this.item?.serverURL ?? this.user?.serverURL;
    return { serverURL, userID, accountID, portalID: this.portalID ?? this.item?.portalID, id };
  }

  private get isSelecting(): boolean {
    return SELECTING.includes(this.selectionMode);
  }

  /**
   * Moves the change listener from the old item to the new one, so that a reused row does not
   * redraw for an item it no longer shows. Showing the same item again is harmless: the listener
   * comes off before it goes on.
   */
  private show(item: LibraryItem | null): void {
    this.item?.off(LibraryItem.EVENT_CHANGE, null, this);
    this.item = item;
    item?.on(LibraryItem.EVENT_CHANGE, this.update, this);
    this.update();
  }

  /**
   * Brings jobs, accessory and data in line with the current state. It may run at any time and any
   * number of times, as each listener does no more than call it again.
   */
  private update(): void {
    const { item, serverContent: content } = this;
    const job = this.importManager.findJob(this.identity);
    this.followImport(job);
    this.followHydration(item && this.templateImports.find((queued) => isSameDocument(queued.item, item)));
    // Comes after the two follow calls, so that an emptied row still lets go of the job it
    // followed.
    if (!item && !content) return;

    // The download time wins; otherwise the server's modification time, in seconds, is used. With
    // neither, the row has no date.
    const date = item?.downloadedAt ?? (content?.dateModified ? dayjs.unix(Number(content.dateModified)) : null);
    // A download takes precedence over a template import when both exist.
    const work = job ?? this.hydration;
    // A job that waits in the queue sets importActive alone; one that runs sets isDownloading too.
    // An update is offered only when no job is known, the item has been downloaded and the
    // server's content is newer than it.
    const data = {
      id: item?.id,
      title: item?.title ?? content?.displayName,
      icon: viewTypeIcon(item?.viewType ?? content?.view_type),
      date: date?.format(),
      onDisk: item?.onDisk ?? false,
      isNew: item?.isNew,
      favorite: item?.favorite ?? false,
      recalled: item?.recalled,
      importActive: Boolean(work && isUnfinished(work)),
      isDownloading: work?.status === Operation.STATUS_EXECUTING,
      canUpdate: Boolean(!work && item?.downloadedAt && content && item.isOlderThan(content)),
    };
    this.accessoryType = item?.recalled ? CellAccessoryType.ALERT : CellAccessoryType.DETAIL_DISCLOSURE_BUTTON;
    // Most changes of the queues concern other rows.
    const serialized = JSON.stringify(data);
    if (serialized === this.shownData) return;
    this.shownData = serialized;
    this.data = data;
  }

  private followHydration(job: TemplateImport | null): void {
    // update() runs often with the same job; returning here keeps the listener from being added
    // twice.
    if (job === this.hydration) return;
    // Clears the progress only if it came from a template import. A row that followed none keeps
    // whatever progress it has.
    if (this.hydration) this.progress = undefined;
    this.hydration?.off(Operation.PROGRESS_EVENT, null, this);
    this.hydration = job;
    job?.on(Operation.PROGRESS_EVENT, this.onHydrationProgress, this);
  }

  private onHydrationProgress(_event: Event, fraction: number): void {
    this.progress = fraction;
  }

  private onLibraryChange(_event: Event, { kind, items: [changed] }: LibraryChange): void {
    // A row with an item compares database keys. A row with server content alone compares
    // identities, which is how it picks up a copy that has just been added to the library. Only
    // the first item of the change is looked at.
    const isShown = this.item ? this.item._dbID === changed._dbID : isSameDocument(this.identity, changed);
    if (!isShown) return;
    // After a removal, a row with server content falls back to that content; a row that has just
    // the item stays as it is until its list drops it.
    if (kind !== CollectionEvent.KIND_REMOVE) this.show(changed);
    else if (this.serverContent) this.show(null);
  }

  private onTap(): void {
    const { item, selectionManager } = this;
    // The toggle's result becomes the row's selected state. An item without a database key cannot
    // be selected, as the selection is keyed by it.
    if (!this.isSelecting) this.activate();
    else if (item?._dbID !== undefined && selectionManager) this.selected = selectionManager.toggle(item._dbID, item);
  }

  /** Asks the owner for what the document needs next: to be opened, fetched again, filled in or given up. */
  private activate(): void {
    const { item } = this;
    // The order decides: an item that is both recalled and expired raises only the recalled event.
    // A row without a library copy falls through to the open event with an undefined id, so its
    // owner must read the content from the cell.
    if (item?.recalled) this.trigger(LibraryListingCell.EVENT_RECALLED, item.id);
    else if (item?.expired) this.trigger(LibraryListingCell.EVENT_EXPIRED, item);
    else if (item && !item.onDisk) this.trigger(LibraryListingCell.EVENT_TEMPLATE, item);
    else this.trigger(LibraryListingCell.EVENT_OPEN_DOCUMENT, item?.id);
  }

  private onAccessoryTap(): void {
    const { item } = this;
    if (this.isSelecting) this.onTap();
    else
      this.trigger(
        item?.recalled ? LibraryListingCell.EVENT_RECALLED : LibraryListingCell.EVENT_SHOW_DETAILS,
        item?.id,
      );
  }
}
