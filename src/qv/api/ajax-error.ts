import { HttpError } from 'qv/api/http-error';

/** The failure of an `AjaxOperation`, with the reply that it got. */
export class AjaxError extends HttpError {
  constructor(
    readonly reply: JQuery.jqXHR,
    textStatus?: string,
    errorThrown?: string | Error,
  ) {
    super(textStatus, errorThrown);
  }

  /** Whether nothing came back at all: no network, no server, or a redirect that the browser would not follow. */
  get isUnanswered(): boolean {
    return this.reply.readyState === 0;
  }

  override getStatus(): number {
    return this.reply.status;
  }

  override getResponseHeader(name: string): string | null {
    return this.reply.getResponseHeader(name);
  }

  override getResponseText(): string | null {
    return this.reply.responseText ?? null;
  }
}
