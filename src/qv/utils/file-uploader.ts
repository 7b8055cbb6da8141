import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { EventSource, type EventType } from 'qv/events/event-source';

const MEDIA_TYPES = ['application', 'audio', 'image', 'message', 'text', 'video'];

/** The kinds of content that a MIME type begins with. */
export const MimeTypes = {
  APPLICATION: 'application',
  AUDIO: 'audio',
  IMAGE: 'image',
  MESSAGE: 'message',
  MULTIPART: 'multipart',
  TEXT: 'text',
  UNKNOWN: 'unknown',
  VIDEO: 'video',

  parseType(mimeType: string): string {
    const [kind] = mimeType.split('/');
    return MEDIA_TYPES.includes(kind) ? kind : MimeTypes.UNKNOWN;
  },
};

export interface FileUploaderOptions {
  url?: string;
  /** The name of the form field that carries the file. */
  file_data_name?: string;
  /** Bytes, or a text such as "200mb". */
  max_file_size?: number | string;
  maxFileSize?: number | string;
  /** The id of the element that takes dropped files. */
  drop_element?: string;
  /** Each with extensions parted by commas. */
  filters?: { extensions: string }[];
  multi_selection?: boolean;
  headers?: Record<string, string>;
}

const UNIT_BYTES: Partial<Record<string, number>> = { kb: 1e3, mb: 1e6 };
const HTTP_OK = 200;

const logger = getLogger('qv.utils.FileUploader');

function parseSize(size: number | string | undefined): number | undefined {
  const unit = /[a-z]+/i.exec(String(size))?.[0].toLowerCase() ?? '';
  return Number.parseFloat(String(size)) * (UNIT_BYTES[unit] ?? 1) || undefined;
}

function parseReply(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/** The CSRF token that the page's server put into it. */
const pageCsrfToken = () => document.querySelector<HTMLMetaElement>('meta[name="csrf-token"]')?.content;

/** Lets the user pick or drop files, checks and reads them, and sends them as a multipart form. */
export class FileUploader extends EventSource {
  /** A file has been read; nothing has been sent yet. */
  static readonly UPLOADED: EventType<[read: ProgressEvent]> = 'uploaded';
  static readonly ERROR: EventType<[error: Error | ProgressEvent]> = 'error';
  static readonly PROGRESS: EventType<[progress: ProgressEvent]> = 'progress';
  static readonly START: EventType = 'start';
  static readonly END: EventType = 'end';

  static readonly READY = 'ready';
  static readonly STARTED = 'started';
  /** Also the event that carries the server's reply. */
  static readonly COMPLETE = 'ended';
  static readonly CANCELLED = 'cancelled';

  state: 'ready' | 'started' | 'ended' | 'cancelled' = FileUploader.READY;
  multiple: boolean;
  /** Extensions in lower case. */
  allowedTypes: string[];
  /** Files of this size or more are not sent. */
  maxFileSize?: number;
  headers?: Record<string, string>;
  /** These two may be set until the next frame. */
  clickElement?: HTMLElement | null;
  dropElement?: HTMLElement | null;
  files: File[] = [];

  private readonly input = Object.assign(document.createElement('input'), { type: 'file', hidden: true });
  private readonly listening = new AbortController();
  private readonly frame = requestAnimationFrame(() => this.initialize());
  private readers: FileReader[] = [];
  private request?: XMLHttpRequest;

  constructor(private readonly options: FileUploaderOptions = {}) {
    super();
    this.multiple = options.multi_selection ?? false;
    this.allowedTypes = options.filters?.flatMap(({ extensions }) => extensions.split(',')) ?? [];
    this.maxFileSize = parseSize(options.maxFileSize ?? options.max_file_size);
    this.headers = options.headers;
    if (options.drop_element) this.dropElement = document.getElementById(options.drop_element);
  }

  get allTypesAllowed(): boolean {
    return this.allowedTypes.length === 0 || this.allowedTypes.includes('*');
  }

  /** The files of the chooser, as the fields "file0", "file1", ... */
  get formData(): FormData {
    return this.toForm([...(this.input.files ?? [])], []);
  }

  initialize(): void {
    const { input, clickElement, dropElement } = this;
    const { signal } = this.listening;
    input.multiple = this.multiple;
    input.addEventListener('change', () => this.take(input.files), { signal });
    clickElement?.parentElement?.append(input);
    const choose = () => {
      this.state = FileUploader.READY;
      input.click();
    };
    for (const type of ['click', 'touchstart']) clickElement?.addEventListener(type, choose, { capture: true, signal });

    // An element accepts drops by cancelling the drag over it; cancelling the drop keeps the page from opening the file.
    for (const type of ['dragover', 'dragend', 'drop']) {
      dropElement?.addEventListener(type, (event) => event.preventDefault(), { signal });
    }
    dropElement?.addEventListener('drop', (event) => this.take(event.dataTransfer?.files), { signal });
  }

  filterFunction({ name }: Pick<File, 'name'>): boolean {
    return this.allTypesAllowed || this.allowedTypes.includes(name.slice(name.lastIndexOf('.') + 1).toLowerCase());
  }

  start(): void {
    if (this.options.url) this.submitFormData(this.options.url);
    else logger.warn('upload url not specified');
  }

  /** Sends the files that are small enough. When none is, it sends nothing and fails. */
  submitFormData<Reply>(url: string, fieldNames = [this.options.file_data_name]): JQuery.Promise<Reply> {
    this.state = FileUploader.STARTED;
    const outcome = $.Deferred();
    const fail = (reason: Error | ProgressEvent) => {
      this.state = FileUploader.COMPLETE;
      outcome.reject(reason);
      this.trigger(FileUploader.ERROR, reason);
    };
    const form = this.toForm(this.files, fieldNames, this.maxFileSize);
    if (form.keys().next().done) {
      fail(new Error('Invalid File Size'));
      return outcome.promise();
    }

    const request = this.open(url);
    request.onprogress = (progress) => this.trigger(FileUploader.PROGRESS, progress);
    request.onabort = (event) => outcome.reject(event);
    request.onerror = fail;
    request.onload = (event) => {
      if (request.status !== HTTP_OK) return fail(event);
      const reply = parseReply(request.responseText);
      this.state = FileUploader.COMPLETE;
      outcome.resolve(reply);
      this.trigger(FileUploader.COMPLETE, reply);
    };
    request.send(form);
    return outcome.promise();
  }

  stop(): void {
    this.abort();
    this.state = FileUploader.CANCELLED;
    this.trigger(FileUploader.END);
  }

  override destroy(): this {
    super.destroy();
    cancelAnimationFrame(this.frame);
    this.listening.abort();
    this.input.remove();
    this.abort();
    return this;
  }

  private take(files: FileList | null | undefined): void {
    this.state = FileUploader.READY;
    this.files = [...(files ?? [])];
    const accepted = this.files.filter((file) => this.filterFunction(file));
    this.readers = accepted.map((file) => this.read(file));
    if (accepted.length < this.files.length) this.trigger(FileUploader.ERROR, new Error('Invalid File Type'));
  }

  private read(file: File): FileReader {
    const reader = new FileReader();
    reader.onloadstart = () => this.trigger(FileUploader.START);
    reader.onprogress = (progress) => this.trigger(FileUploader.PROGRESS, progress);
    reader.onload = (event) => this.trigger(FileUploader.UPLOADED, event);
    reader.onerror = (event) => this.trigger(FileUploader.ERROR, event);
    if (!this.options.url) reader.onloadend = () => this.trigger(FileUploader.END);
    if (MimeTypes.parseType(file.type) === MimeTypes.APPLICATION) reader.readAsArrayBuffer(file);
    else reader.readAsText(file);
    return reader;
  }

  private toForm(files: readonly File[], fieldNames: readonly (string | undefined)[], sizeLimit = Infinity): FormData {
    const form = new FormData();
    for (const [position, file] of files.entries()) {
      if (file.size < sizeLimit && this.filterFunction(file))
        form.append(fieldNames[position] ?? `file${position}`, file);
    }
    return form;
  }

  private open(url: string): XMLHttpRequest {
    this.request = new XMLHttpRequest();
    this.request.open('POST', url);
    for (const [name, value] of Object.entries({ 'X-CSRF-Token': pageCsrfToken(), ...this.headers })) {
      if (value) this.request.setRequestHeader(name, value);
    }
    return this.request;
  }

  private abort(): void {
    this.request?.abort();
    for (const reader of this.readers.splice(0)) reader.abort();
  }
}
