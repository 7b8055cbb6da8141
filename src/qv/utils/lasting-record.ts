import { getLogger } from 'platform/logging';
import { FileUtil } from 'qv/utils/file-util';
import { parseJsonBody } from 'qv/utils/json-body';

const logger = getLogger('qv.utils.LastingRecord');

/** A record that counts its changes, which tells the later one of two. */
export interface Counted {
  revision: number;
}

/** How a record is kept in local storage. */
interface Place<Content extends Counted> {
  read(): Content;
  write(content: Content): void;
}

/**
 * A record in local storage, with a copy in a file at the device's root. Browsers take seconds to store what is written to
 * local storage, so killing the app may bring an old record back. A file is stored at once, but a full device refuses it.
 */
export class LastingRecord<Content extends Counted> {
  private copied = '';
  private lastCopy: Promise<void> = Promise.resolve();

  constructor(
    private readonly fileName: string,
    private readonly place: Place<Content>,
  ) {}

  read(): Content {
    return this.place.read();
  }

  /** Changes some of the record's members. The promise is that of the copy, and never fails. */
  write(changes: Partial<Omit<Content, 'revision'>>): Promise<void> {
    const record = this.read();
    this.place.write({ ...record, ...changes, revision: record.revision + 1 });
    this.lastCopy = this.lastCopy.then(() => this.copy());
    return this.lastCopy;
  }

  /** Puts the copy into local storage if it is the later one. Fails when the device's files cannot be read. */
  async restore(): Promise<void> {
    // A missing file must not be created, as a full device would refuse that.
    const entry = (await FileUtil.readDirectory('')).find(({ name }) => name === this.fileName);
    const text = entry?.isFile ? await (await entry.file()).text() : '';
    const record = this.read();
    const copy = parseJsonBody<Content>(text);
    if (text && !copy) logger.error(`${this.fileName} is damaged`);
    if (Number(copy?.revision) > record.revision) this.place.write({ ...record, ...copy });
  }

  private async copy(): Promise<void> {
    const text = JSON.stringify(this.read());
    if (text === this.copied) return;
    try {
      await FileUtil.write(this.fileName, null, text);
      this.copied = text;
    } catch (reason) {
      logger.error(`${this.fileName} could not be stored`, reason);
    }
  }
}
