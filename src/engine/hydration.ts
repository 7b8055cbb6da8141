import { readCsv } from 'engine/format/csv';
import { packTable } from 'engine/format/pack';
import type { Model } from 'engine/model/model';
import { TableBuilder } from 'engine/table/table-builder';
import { within } from 'engine/validate';
import type { HttpRequestRecord, ImportReply } from 'platform/engine-protocol/actions';

/** A template that is being filled in. It names its requests one at a time, and their CSV answers become its rows. */
export class Hydration {
  private readonly requests: readonly HttpRequestRecord[];
  private readonly rows: TableBuilder;
  private answered = 0;

  constructor(
    private readonly model: Model,
    /** The path of the document to write. */
    readonly destination: string,
  ) {
    const { requests } = model.description;
    if (!requests) throw new Error('The document is not a template');
    this.requests = requests;
    this.rows = new TableBuilder(model.fields.stored);
  }

  get isComplete(): boolean {
    return this.answered === this.requests.length;
  }

  nextRequest(): ImportReply {
    return {
      httpRequest: structuredClone(this.requests[this.answered]),
      progress: { fractionComplete: this.answered / this.requests.length },
    };
  }

  /** Takes the answer to the last request. After a failure the hydration is of no more use. */
  accept(statusCode: number, body: string): void {
    // The query may hold a key, and the message will be logged.
    const [address] = this.requests[this.answered].url.split('?');
    within(`Request ${this.answered + 1} (${address})`, () => {
      if (statusCode < 200 || statusCode > 299) throw new Error(`the server answered with status ${statusCode}`);
      readCsv(body, this.rows);
    });
    this.answered++;
  }

  pack(): Uint8Array<ArrayBuffer> {
    return packTable(this.model, this.rows.build());
  }
}
