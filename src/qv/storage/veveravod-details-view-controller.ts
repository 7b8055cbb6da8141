import 'css/button.css';
import 'css/library/details.css';
import dayjs from 'dayjs';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import { browserLocale } from 'platform/languages';
import { $ } from 'platform/page';
import { formatDate } from 'qv/data/formatters/date-pattern';
import { OrlaniData } from 'qv/data/orlani-data';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Operation } from 'qv/execution/operation';
import { isUnfinished } from 'qv/execution/operation-queue';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import type { DocumentIdentity } from 'qv/library/library-record';
import type { Content } from 'qv/storage/content';
import { ImportManager } from 'qv/storage/import-manager';
import type { ImportOperation } from 'qv/storage/import-operation';
import { MEGABYTE } from 'qv/storage/quota-operation';
import { iconButton } from 'qv/ui/screens/bar-button';
import { SettingsViewController } from 'qv/ui/settings-view-controller';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { viewTypeIcon } from 'qv/veveravod/client/library/view-type-icon';
import { CreatorViewController } from 'qv/veveravod/client/overflow/creator-view-controller';
import headerTemplate from 'templates/qv/storage/veveravod-details-view-controller.html';

export interface DetailsOptions {
  libraryItem?: LibraryItem | null;
  content?: Content;
  /** Whose copy of `content` is meant. Without it, any account's serves. */
  identity?: DocumentIdentity;
  /** The engine's record of the document, where the caller has it. */
  document?: DocumentRecord;
  isPresented?: boolean;
}

/** The string keys of the button's three texts. */
const ACTIONS = { open: 'veveravod_client.Open', download: 'Tap to download', wait: 'Downloading' } as const;
const { TYPE_GROUP, TYPE_GROUP_VIEW, TYPE_TITLE, TYPE_PARALLEL_CHILD } = SettingsViewController;

const SECONDS_PER_DAY = 86_400;

/** Midnight in UTC stands for a date that was given without a time, and is the same day everywhere. */
function formatSeconds(value?: number | string): string | undefined {
  const seconds = Number(value);
  if (!seconds) return undefined;
  return seconds % SECONDS_PER_DAY === 0 ? formatDate(1000 * seconds, 'LL', '') : dayjs.unix(seconds).format('LLL');
}

/** A small file must not read as an empty one. */
const TWO_DECIMALS = { minimumFractionDigits: 2, maximumFractionDigits: 2, useGrouping: false };
const LEAST_MEGABYTES = 0.01;

const formatSize = (bytes = 0) =>
  bytes > 0
    ? `${Math.max(bytes / MEGABYTE, LEAST_MEGABYTES).toLocaleString(browserLocale(), TWO_DECIMALS)} MB`
    : undefined;

/** Describes one document. What its button does is for the screen that opened it to decide. */
export class VeveravodDetailsViewController extends SettingsViewController {
  static readonly FILE_ACTION_EVENT = 'fileActionEvent';

  readonly isPresented: boolean;

  private readonly library = Library.getInstance();
  private readonly identity?: DocumentIdentity;
  private readonly $favorite = iconButton('part-action-favorite favorites-icon', 'veveravod_client.Favorite', () =>
    this.toggleFavorite(),
  );
  private readonly runningImport: ImportOperation | null;
  private item?: LibraryItem;
  private content?: Content;
  private record?: DocumentRecord;
  /** The facts wait for the document's record, as most of them are in it and would push the others down. */
  private isReading = false;
  private action?: (typeof ACTIONS)[keyof typeof ACTIONS];

  constructor({ libraryItem, content, identity, document, isPresented = false }: DetailsOptions) {
    super({ title: clientText('Info'), classes: 'veveravod-detail-view analytics-details-view-controller' });
    if (!libraryItem && !content) throw 'Missing option: libraryItem or content';
    this.isPresented = isPresented;
    this.identity = identity;
    this.content = content;
    this.record = document;

    const importManager = ImportManager.getInstance();
    this.runningImport = identity ? importManager.findJob(identity) : importManager.findByID(content?.uid);
    if (libraryItem) {
      if (!this.library.isOpen(libraryItem) || !libraryItem.onDisk) {
        this.action = libraryItem.onDisk ? ACTIONS.open : ACTIONS.download;
      }
      this.libraryItem = libraryItem;
    } else {
      this.runningImport?.on(PropertyChangeEvent.PROPERTY_CHANGE, this.followImport, this);
      this.followImport();
    }
  }

  get libraryItem(): LibraryItem | undefined {
    return this.item;
  }

  /** Reads the document's record from the item's file, unless the screen has it. */
  set libraryItem(item: LibraryItem) {
    this.item = item;
    this.navigationItem.rightContent = this.$favorite;
    this.markFavorite(item);
    this.isReading = !this.record && item.onDisk;
    this.showRows();
    if (!this.isReading) return;
    const show = (record?: DocumentRecord) => {
      if (this.item !== item) return;
      this.isReading = false;
      this.documentConfiguration = record;
    };
    OrlaniData.getDocumentByPath(item.path)
      .done(show)
      .fail(() => show());
  }

  get documentConfiguration(): DocumentRecord | undefined {
    return this.record;
  }

  set documentConfiguration(record: DocumentRecord | undefined) {
    this.record = record;
    this.showRows();
  }

  get storageContent(): Content | undefined {
    return this.content;
  }

  set storageContent(content: Content | undefined) {
    this.content = content;
    this.showRows();
  }

  get contentUID(): string | undefined {
    return this.item?.id ?? this.content?.uid;
  }

  toJSON() {
    const { item, content, record, action } = this;
    return {
      viewType: item?.viewType || content?.view_type || record?.viewType,
      title: item?.title ?? content?.displayName,
      action: action ? getString(action) : '',
      onDisk: item?.onDisk ?? false,
      enabled: action === ACTIONS.open || action === ACTIONS.download,
      dateModified: formatSeconds(record?.dateUpdated ?? content?.dateModified),
      dateCreated: formatSeconds(record?.dateCreated ?? content?.dateCreated),
      creatorName: record?.creator?.name,
      fileSize: formatSize(item?.content.fileSize ?? content?.fileSize),
      summary: record?.summary,
    };
  }

  override destroy(): void {
    this.runningImport?.off(PropertyChangeEvent.PROPERTY_CHANGE, null, this);
    this.item = this.content = undefined;
    super.destroy();
  }

  private followImport(): void {
    const job = this.runningImport;
    if (job && isUnfinished(job)) this.action = ACTIONS.wait;
    else this.action = job?.status === Operation.STATUS_RESOLVED ? ACTIONS.open : ACTIONS.download;
    this.showRows();
    this.lookUpItem();
  }

  private async lookUpItem(): Promise<void> {
    const { identity, content, library } = this;
    if (this.item || !content) return;
    const found = identity ? await library.findCopy(identity) : (await library.findByID(content.uid)).at(0);
    if (found && this.content === content) this.libraryItem = found;
  }

  private showRows(): void {
    const info = this.toJSON();
    const $header = $('<div class="details-header">').html(
      headerTemplate({ ...info, icon: viewTypeIcon(info.viewType) }),
    );
    $header.find('button:enabled').on('tap', () => this.trigger(VeveravodDetailsViewController.FILE_ACTION_EVENT));
    const fact = (key: string, label?: string) => ({ type: TYPE_TITLE, title: clientText(key), label, readonly: true });
    const creator = () => new CreatorViewController({ model: this.record?.creator });
    const facts = [
      fact('Updated', info.dateModified),
      fact('Created', info.dateCreated),
      { type: TYPE_PARALLEL_CHILD, title: clientText('Creator'), label: info.creatorName, viewController: creator },
      fact('File Size', info.fileSize),
    ];
    const items = facts.filter(({ label }) => label && !this.isReading);
    const summary = info.summary && $('<p class="details-summary height-text-block">').text(info.summary)[0];
    this.groups = [
      { type: TYPE_GROUP_VIEW, el: $header[0] },
      ...(items.length > 0 ? [{ type: TYPE_GROUP, items }] : []),
      ...(summary ? [{ type: TYPE_GROUP_VIEW, title: clientText('Summary'), el: summary }] : []),
    ];
  }

  private toggleFavorite(): void {
    const { item, library } = this;
    if (!item) return;
    item.favorite = !item.favorite;
    if (library.openLibraryItem && library.isOpen(item)) library.openLibraryItem.favorite = item.favorite;
    this.markFavorite(item);
  }

  private markFavorite({ favorite }: LibraryItem): void {
    this.$favorite.toggleClass('state-selected', favorite).attr('aria-pressed', String(favorite));
  }
}
