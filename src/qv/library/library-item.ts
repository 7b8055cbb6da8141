import dayjs, { type Dayjs } from 'dayjs';
import { debounce, mapValues } from 'es-toolkit';
import { getLogger } from 'platform/logging';
import type { FileEntry } from 'platform/native/file-system';
import { setProperties } from 'platform/set-properties';
import type { ParameterSet } from 'qv/data/parameters/parameter-set';
import { ViewType } from 'qv/data/view-type';
import { EventSource, type EventType } from 'qv/events/event-source';
import { rejected } from 'qv/execution/settled';
import { lifetime } from 'qv/library/expiry';
import type { Library } from 'qv/library/library';
import {
  applyPatch,
  type ItemFile,
  type ItemMetadata,
  type LibraryRecord,
  parseMetadata,
  type RecordPatch,
  SAMPLES_ID,
  versionOf,
} from 'qv/library/library-record';
import { UnsavedChanges } from 'qv/library/unsaved-changes';
import { type Content, isNewer } from 'qv/storage/content';
import { ObjectUtil } from 'qv/utils/object-util';
import { ExpirationUnit } from 'qv/veveravod/publisher/publish/expiration-unit';

type DateInput = Dayjs | Date | string | number | null | undefined;
type DeviceFile = Pick<FileEntry, 'name' | 'fullPath'>;

/** Fields are assigned in the given order. `downloadedAt` must precede the two of the expiry, which count from it. */
export interface ItemFields extends Partial<Omit<LibraryRecord, 'openedAt' | 'downloadedAt' | 'viewType'>> {
  dbID?: number;
  content?: Content;
  openedAt?: DateInput;
  downloadedAt?: DateInput;
  viewType?: string;
  versionUID?: string;
  expirationTime?: number;
  expirationUnit?: ExpirationUnit;
}

const DATE_FORMAT = 'YYYY-MM-DDTHH:mm:ssZ';
const TEMPLATE_ENDING = '.zpt';
const FILES = { list: 'files', index: 'selectedFileIndex' } as const;
const TEMPLATES = { list: 'templates', index: 'selectedTemplateIndex' } as const;
const BLANK: LibraryRecord = {
  id: '',
  serverURL: '',
  portalID: undefined,
  accountID: undefined,
  favorite: false,
  openedAt: 0,
  downloadedAt: '',
  path: '',
  directoryPath: undefined,
  fileName: '',
  title: '',
  userID: undefined,
  viewType: '',
  widgetPreferences: '',
  metadata: undefined,
};

const logger = getLogger('qv.library.LibraryItem');

const shelfFor = (path: string) => (path.endsWith(TEMPLATE_ENDING) ? TEMPLATES : FILES);
const sameJson = (first: unknown, second: unknown) => JSON.stringify(first) === JSON.stringify(second);

/**
 * One document of the library. Every query makes new objects, so several may stand for one record at a time. An item
 * that is bound to the library therefore saves only what it has changed itself, and takes the rest from the database.
 */
export class LibraryItem extends EventSource {
  /** The changes are empty when the whole item may differ. */
  static readonly EVENT_CHANGE: EventType<[changes: Partial<LibraryRecord>]> = 'change';
  static readonly SAVE_TIMEOUT = 500;

  private record = { ...BLANK };
  private parsed?: ItemMetadata;
  private key?: number;
  private readonly library?: Library;
  private readonly unsaved = new UnsavedChanges();
  /** Files that the item has let go of. They are deleted once the stored record no longer names them. */
  private readonly obsoletePaths = new Set<string>();
  private readonly selection = { selectedFileIndex: 0, selectedTemplateIndex: 0 };
  private readonly period: { time?: number; unit?: ExpirationUnit } = {};
  private assignedVersion?: string;
  private isInLibrary = true;
  private isMarkedExpired = false;
  private isBeingSet = false;

  private readonly saveSoon = debounce(() => {
    if (this.unsaved.isEmpty || !this.isInLibrary || this.key === undefined) return;
    this.save().fail((reason) => logger.warn(`Library item ${this.id} could not be saved`, reason));
  }, LibraryItem.SAVE_TIMEOUT);

  constructor(options?: ItemFields & { library?: Library }) {
    super();
    if (!options) return;
    const { library, ...fields } = options;
    if (!fields.serverURL || !(fields.id || fields.content)) throw 'Library item must define: id, serverURL';
    this.library = library;
    this.set(fields);
  }

  /** The key of the stored record. A new one is given to `set` as `dbID`. */
  get _dbID(): number | undefined {
    return this.key;
  }

  get id(): string {
    return this.record.id || (this.metadataObject.content?.uid ?? '');
  }

  set id(id: string) {
    this.record.id = id;
  }

  get serverURL(): string {
    return this.record.serverURL;
  }

  set serverURL(serverURL: string) {
    this.edit({ serverURL });
  }

  get userID(): string | undefined {
    return this.record.userID;
  }

  set userID(userID: string | undefined) {
    this.edit({ userID });
  }

  get accountID(): string | undefined {
    return this.record.accountID;
  }

  set accountID(accountID: string | undefined) {
    this.edit({ accountID });
  }

  get portalID(): string | undefined {
    return this.record.portalID || this.metadataObject.content?.portalID;
  }

  set portalID(portalID: string | undefined) {
    this.edit({ portalID });
  }

  /** A new folder is stored with the next save, but doesn't cause one. */
  get directoryPath(): string | undefined {
    return this.record.directoryPath;
  }

  set directoryPath(directoryPath: string | undefined) {
    this.record.directoryPath = directoryPath;
    if (!this.isBeingSet) this.unsaved.add({ fields: { directoryPath } });
  }

  /** The server's record of the document, or else one made up of the item's own fields. */
  get content(): Content {
    return this.metadataObject.content ?? this.standInContent();
  }

  set content(content: Content) {
    this.editMetadata({ content });
  }

  get favorite(): boolean {
    return this.record.favorite;
  }

  set favorite(value: unknown) {
    this.edit({ favorite: value === true || value === 'true' });
  }

  get openedAt(): Dayjs | null {
    return this.record.openedAt ? dayjs(this.record.openedAt) : null;
  }

  set openedAt(date: DateInput) {
    if (date) this.edit({ openedAt: dayjs(date).valueOf() });
  }

  /** Kept in whole seconds. */
  get downloadedAt(): Dayjs | null {
    return this.record.downloadedAt ? dayjs(this.record.downloadedAt) : null;
  }

  set downloadedAt(date: DateInput) {
    if (date) this.edit({ downloadedAt: dayjs(date).format(DATE_FORMAT) });
  }

  /** Assigning a list doesn't save it. */
  get files(): ItemFile[] {
    return this.metadataObject.files ?? [];
  }

  set files(files: ItemFile[]) {
    this.metadataObject.files = files;
  }

  get templates(): ItemFile[] {
    return this.metadataObject.templates ?? [];
  }

  set templates(templates: ItemFile[]) {
    this.metadataObject.templates = templates;
  }

  /** An item that was just loaded starts at 0. */
  get selectedFileIndex(): number {
    return this.selection.selectedFileIndex;
  }

  set selectedFileIndex(index: number) {
    this.select(FILES.index, index);
  }

  get selectedTemplateIndex(): number {
    return this.selection.selectedTemplateIndex;
  }

  set selectedTemplateIndex(index: number) {
    this.select(TEMPLATES.index, index);
  }

  /** The name of the selected file. An assigned name counts only while the item lists no files. */
  get fileName(): string {
    return this.selectedFile?.fileName ?? this.record.fileName;
  }

  set fileName(fileName: string) {
    this.record.fileName = fileName ?? '';
  }

  /** The path of the selected file. An assigned path counts only while the item lists no files. */
  get path(): string {
    return this.selectedFile?.path ?? this.record.path;
  }

  set path(path: string | null) {
    this.edit({ path: path ?? '' });
  }

  /** The paths of all the item's files and templates. */
  get paths(): string[] {
    return [this.path, ...[...this.files, ...this.templates].map(({ path }) => path)];
  }

  get title(): string {
    return this.record.title || (this.metadataObject.content?.displayName ?? '');
  }

  set title(title: string | undefined) {
    this.edit({ title: title ?? '' });
  }

  get viewType(): ViewType | '' {
    return this.record.viewType || (this.metadataObject.content?.view_type ?? '');
  }

  set viewType(viewType: ViewType | '') {
    if (viewType) ViewType.validate(viewType);
    this.edit({ viewType });
  }

  get widgetPreferences(): string {
    return this.record.widgetPreferences;
  }

  set widgetPreferences(text: string | null | undefined) {
    this.edit({ widgetPreferences: text ?? '' });
  }

  /**
   * Stores the preferences of a view. Another tab may have stored some meanwhile: `base`, which the view began with,
   * tells what the user has changed here.
   */
  savePreferences(widgetPreferences: string, base: string): void {
    this.record.widgetPreferences = widgetPreferences;
    this.noteChange({ fields: { widgetPreferences }, preferencesBase: base }, { widgetPreferences });
  }

  get versionUID(): string {
    return this.assignedVersion || versionOf(this.metadataObject);
  }

  set versionUID(versionUID: string | undefined) {
    this.assignedVersion = versionUID;
    this.editMetadata({ versionUID });
  }

  /**
   * How long the document may be kept, counted in `expirationUnit`. Only the resulting date is stored, so an item that
   * was just loaded has neither.
   */
  get expirationTime(): number | undefined {
    return this.period.time;
  }

  set expirationTime(time: number | undefined) {
    if (!time || this.period.unit) this.expireAfter(lifetime(time, this.period.unit));
    this.period.time = time;
  }

  get expirationUnit(): ExpirationUnit | undefined {
    return this.period.unit;
  }

  set expirationUnit(unit: ExpirationUnit | undefined) {
    if (unit === ExpirationUnit.OFF || (unit && this.period.time)) this.expireAfter(lifetime(this.period.time, unit));
    this.period.unit = unit;
  }

  /** In milliseconds since 1970; 0 for never. The two above count it from the download. */
  set expires(expires: number) {
    this.editMetadata({ expires });
  }

  get expired(): boolean {
    const { expires } = this.metadataObject;
    return expires ? expires < Date.now() : this.isMarkedExpired;
  }

  set expired(expired: boolean) {
    this.isMarkedExpired = expired;
  }

  get recalled(): boolean {
    return this.metadataObject.recalled === true;
  }

  set recalled(recalled: boolean) {
    this.editMetadata({ recalled });
  }

  get parameterSets(): ParameterSet[] {
    return this.metadataObject.parameterSets ?? [];
  }

  /** Saves even when assigned the list that the item has already, since callers change its sets in place. */
  set parameterSets(parameterSets: ParameterSet[]) {
    this.writeMetadata({ parameterSets });
  }

  /** The set that the selected file was made for; none if that is the document as it was published. */
  get shownParameterSet(): ParameterSet | undefined {
    return this.parameterSets.slice(1).find((set) => set.fileName === this.fileName);
  }

  get metadata(): string | undefined {
    return this.record.metadata;
  }

  set metadata(metadata: string | undefined) {
    this.parsed = undefined;
    this.edit({ metadata });
  }

  get metadataObject(): ItemMetadata {
    this.parsed ??= parseMetadata(this.record.metadata);
    return this.parsed;
  }

  /** Whether there is a file that may be opened. The library assigns false when it removes the item. */
  get onDisk(): boolean {
    const isTemplateOnly = this.templates.length > 0 && this.files.length === 0;
    return this.isInLibrary && this.record.downloadedAt !== '' && !this.recalled && !this.expired && !isTemplateOnly;
  }

  set onDisk(isInLibrary: boolean) {
    this.isInLibrary = isInLibrary;
  }

  /** Whether the latest download has yet to be opened. */
  get isNew(): boolean {
    return this.onDisk && this.record.openedAt < Number(this.downloadedAt);
  }

  get isSample(): boolean {
    return this.versionUID === SAMPLES_ID || this.accountID === SAMPLES_ID;
  }

  /** Assigns the fields without saving them. */
  set({ dbID, ...fields }: ItemFields): void {
    this.key = dbID ?? this.key;
    this.isBeingSet = true;
    try {
      ObjectUtil.apply(fields, this);
    } finally {
      this.isBeingSet = false;
    }
    this.trigger(LibraryItem.EVENT_CHANGE, {});
  }

  /** Whether the server has a later version by now. `latest` is its record of the document. */
  isOlderThan(latest: Content): boolean {
    return isNewer(latest, this.metadataObject.content);
  }

  toJSON(): LibraryRecord {
    const { id, portalID, path, fileName, title, viewType } = this;
    return { ...this.record, id, portalID, path, fileName, title, viewType };
  }

  addFile(file: DeviceFile): void {
    this.replaceFileAt(Number.POSITIVE_INFINITY, file);
  }

  /** An index past the end appends. The replaced file is deleted, unless the new one took its path. */
  replaceFileAt(index: number, { name, fullPath }: DeviceFile): void {
    const { list } = shelfFor(fullPath);
    const replaced = this[list].at(index);
    if (replaced) this.obsoletePaths.add(replaced.path);
    this[list] = this[list].toSpliced(index, 1, { fileName: name, path: fullPath });
    this.writeFileLists();
  }

  /** Takes a file off the list and deletes it. The selection stays on its file, or else goes to the first. */
  removeFile(path: string, isTemplate = false): void {
    const { list, index } = isTemplate ? TEMPLATES : FILES;
    const position = this[list].findIndex((file) => file.path === path);
    if (position < 0) return;
    this[list] = this[list].toSpliced(position, 1);
    if (position === this.selection[index]) this.selection[index] = 0;
    else if (position < this.selection[index]) this.selection[index]--;
    this.obsoletePaths.add(path);
    this.writeFileLists();
  }

  /** Stores the item's changes without the usual delay, and catches up with the stored record. */
  save(): JQuery.Promise<unknown> {
    return this.library?.patchItem(this, this.unsaved.patch) ?? rejected('The item belongs to no library');
  }

  /** The library calls this around each write of the item. `write` resolves with the record as it was stored. */
  followWrite(write: () => JQuery.Promise<LibraryRecord>): JQuery.Promise<LibraryRecord> {
    const confirm = this.unsaved.beginWrite();
    const obsolete = [...this.obsoletePaths];
    return write().done((stored) => {
      confirm();
      this.adopt(stored);
      for (const path of obsolete) {
        if (this.obsoletePaths.delete(path) && !this.paths.includes(path)) this.library?.removeFile(path);
      }
    });
  }

  /** Takes over the stored record, keeping the changes of its own that are still to be saved. */
  adopt(stored: LibraryRecord): void {
    const before = this.toJSON();
    const held: Record<string, unknown> = { ...this.metadataObject };
    const latest = applyPatch(stored, this.unsaved.patch);
    this.record = { ...BLANK, ...latest };
    // Screens hold on to parameter sets, so what hasn't changed stays the same object.
    const entries = parseMetadata(latest.metadata);
    this.parsed = mapValues(entries, (entry, name) =>
      sameJson(entry, held[name]) ? held[name] : entry,
    ) as ItemMetadata;
    if (entries.versionUID !== this.assignedVersion) this.assignedVersion = undefined;
    if (!sameJson(before, this.toJSON())) this.trigger(LibraryItem.EVENT_CHANGE, {});
  }

  private get selectedFile(): ItemFile | undefined {
    const { list, index } = this.files.length > 0 ? FILES : TEMPLATES;
    return this[list][this.selection[index]] ?? this[list].at(0);
  }

  private standInContent(): Content {
    const date = Number(this.downloadedAt ?? Date.now());
    return {
      dateCreated: date,
      dateModified: date,
      displayName: this.title,
      extension: 'zpx',
      fileSize: this.metadataObject.fileSize,
      fileType: '',
      isFolder: false,
      portalID: this.portalID,
      id: this.id,
      uid: this.id,
      versionUid: this.versionUID,
      view_type: this.viewType || undefined,
    };
  }

  private select(name: keyof LibraryItem['selection'], index: number): void {
    if (index === this.selection[name]) return;
    this.selection[name] = index;
    this.writeMetadata({ [name]: index });
  }

  private expireAfter(milliseconds: number): void {
    if (milliseconds) this.expires = Number(this.downloadedAt ?? Date.now()) + milliseconds;
    else if (this.metadataObject.expires) this.expires = 0;
  }

  private writeFileLists(): void {
    const { files, templates, path, fileName } = this;
    this.writeMetadata({ files, templates, ...this.selection }, { path, fileName });
  }

  private edit(fields: Partial<LibraryRecord>): void {
    setProperties(this.record, fields);
    this.noteChange({ fields }, fields);
  }

  private editMetadata(entries: ItemMetadata): void {
    const differs = ([name, value]: [string, unknown]) => Reflect.get(this.metadataObject, name) !== value;
    if (Object.entries(entries).some(differs)) this.writeMetadata(entries);
  }

  private writeMetadata(entries: ItemMetadata, fields: Partial<LibraryRecord> = {}): void {
    const metadata = JSON.stringify(setProperties(this.metadataObject, entries));
    setProperties(this.record, fields, { metadata });
    this.noteChange({ fields, entries }, { metadata });
  }

  private noteChange(patch: Partial<RecordPatch>, changes: Partial<LibraryRecord>): void {
    if (this.isBeingSet || !this.isInLibrary) return;
    this.unsaved.add(patch);
    this.trigger(LibraryItem.EVENT_CHANGE, changes);
    if (this.library) this.saveSoon();
  }
}
