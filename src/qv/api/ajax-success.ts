/** The raw result of an `AjaxOperation`: the parsed body and the reply that brought it. */
export class AjaxSuccess<Data = unknown> {
  constructor(
    readonly data: Data,
    readonly textStatus: string,
    readonly reply: JQuery.jqXHR,
  ) {}

  /** The reply's headers by name, except those whose value holds a colon and a blank. */
  get headers(): Record<string, string> {
    const lines = this.reply.getAllResponseHeaders().split('\r\n');
    return Object.fromEntries(lines.map((line) => line.split(/:\s/)).filter((pieces) => pieces.length === 2));
  }
}
