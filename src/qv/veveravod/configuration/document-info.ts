/*
 * Wraps the record of a file's facts, turning second counts into dates and a textual size into a
 * number.
 */
import type { ReportInfoRecord } from 'platform/engine-protocol/document';

/**
 * A missing count gives NaN and so an Invalid Date, not an error.
 */
const fromUnixSeconds = (seconds: number | string | undefined) => new Date(Number(seconds) * 1000);

/** The dates and the size of a document's file. */
export class DocumentInfo {
  declare creationDate?: number | string;
  declare lastUpdateDate?: number | string;
  private size = 0;

  constructor(record?: ReportInfoRecord) {
    // Runs the setter below for a `fileSize` in the record, so "2048" is kept as 2048.
    Object.assign(this, record);
  }

  get dateCreated(): Date {
    return fromUnixSeconds(this.creationDate);
  }

  get dateModified(): Date {
    return fromUnixSeconds(this.lastUpdateDate);
  }

  get fileSize(): number {
    return this.size;
  }

  set fileSize(size: number | string) {
    this.size = typeof size === 'string' ? Number.parseInt(size, 10) : size;
  }
}
