import { describeError, getLogger } from 'platform/logging';
import { FileUtil } from 'qv/utils/file-util';

const logger = getLogger('qv.utils.StoredText');

/**
 * A text in a file at the device's root. A file is stored at once, as the documents are, while browsers take seconds to
 * store what is written to local storage: killing the app would bring the old text back.
 */
export class StoredText {
  private latest = '';
  private lastWrite: Promise<boolean> = Promise.resolve(true);

  /** `written` is what the file holds. Until that is known, it is the text for which no file has to be made. */
  constructor(
    private readonly name: string,
    private written = '',
  ) {}

  /** The file's meaning; undefined if there is none. No file is created, as a full disk would refuse that. */
  async read<Value>(parse: (text: string) => Value | undefined): Promise<Value | undefined> {
    const entry = (await FileUtil.readDirectory('')).find(({ name }) => name === this.name);
    const text = entry?.isFile ? await (await entry.file()).text() : '';
    const value = parse(text);
    if (value !== undefined) this.written = text;
    else if (text) logger.error(`${this.name} is damaged`);
    return value;
  }

  /** Never fails, and resolves with whether the text, or a later one, has been stored. */
  save(text: string): Promise<boolean> {
    this.latest = text;
    this.lastWrite = this.lastWrite.then(() => this.write());
    return this.lastWrite;
  }

  private async write(): Promise<boolean> {
    const text = this.latest;
    try {
      if (text !== this.written) await FileUtil.write(this.name, null, text);
      this.written = text;
      return true;
    } catch (reason) {
      logger.error(`${this.name} could not be stored: ${describeError(reason)}`);
      return false;
    }
  }
}
