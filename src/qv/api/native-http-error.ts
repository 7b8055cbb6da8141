import type { TransferFailure } from 'platform/native/file-transfer';
import { HttpError } from 'qv/api/http-error';
import { parseJsonBody } from 'qv/utils/json-body';

/** The failure of a native file transfer. A `status` of 304 or 204 means that the file is up to date. */
export class NativeHttpError extends HttpError {
  /** 0 when no whole answer arrived. */
  readonly status: number;
  readonly headers: Readonly<Record<string, string | undefined>> | null;
  readonly body: string | null;

  constructor(report: TransferFailure) {
    super(null, report.errorThrown);
    this.status = report.http_status ?? 0;
    this.headers = parseJsonBody<Record<string, string>>(report.headers) ?? null;
    this.body = report.body ?? null;
  }

  override getStatus(): number {
    return this.status;
  }

  override getResponseHeader(name: string): string | null {
    return Object.entries(this.headers ?? {}).find(([key]) => key.toLowerCase() === name.toLowerCase())?.[1] ?? null;
  }

  override getResponseText(): string | null {
    return this.body;
  }
}
