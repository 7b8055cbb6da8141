/** How servers answer a download when the device's copy is as new as theirs. */
const UP_TO_DATE_STATUSES = [204, 304];

/** A failed request. One made directly, with no reply behind it, reads as a refusal. */
export class HttpError {
  constructor(
    readonly textStatus?: string | null,
    readonly errorThrown?: string | Error,
  ) {}

  getStatus(): number {
    return 403;
  }

  /** Header names are compared without regard to case. */
  getResponseHeader(_name: string): string | null {
    return null;
  }

  getResponseText(): string | null {
    return null;
  }

  getErrorThrown(): string | Error | undefined {
    return this.errorThrown;
  }

  getTextStatus(): string | null | undefined {
    return this.textStatus;
  }

  /** Failures are logged, and the log can be mailed, so both printed forms leave out addresses and bodies. */
  toString(): string {
    return `HTTP error ${this.getStatus()}`;
  }

  toJSON(): string {
    return this.toString();
  }
}

/** Such an answer, given by the app itself: the server has sent the file that the device has. */
export class UpToDate extends HttpError {
  override getStatus(): number {
    return 304;
  }
}

/** Whether a download failed only because there was nothing newer to fetch. */
export function isUpToDate(failure: unknown): boolean {
  return failure instanceof HttpError && UP_TO_DATE_STATUSES.includes(failure.getStatus());
}
