/*
 * Routes named actions to the open reports, one message at a time. `execute` links each message to
 * a promise queue, `run` checks the action's name and argument list, and a table of handlers
 * passes the arguments on to the report found by id. An import runs over several messages: the
 * engine replies with a request, goes on when `httpResponse` brings the answer, and writes the
 * packed result once the import is complete.
 */
import { ARGUMENTS } from 'engine/arguments';
import { unpackDocument } from 'engine/format/pack';
import { Hydration } from 'engine/hydration';
import { Report } from 'engine/report';
import { messageOf, validate } from 'engine/validate';
import type { ActionName, ActionReply, ImportReply } from 'platform/engine-protocol/actions';
import type * as v from 'valibot';

/** The engine's only way to the device. */
export interface DocumentFiles {
  read(path: string): Promise<Uint8Array<ArrayBuffer>>;
  write(path: string, bytes: Uint8Array<ArrayBuffer>): Promise<void>;
}

interface OpenFile {
  report: Report;
  fileSize: number;
  /**
   * Set when an import starts and cleared when it completes or fails, so an answer outside of an
   * import is refused.
   */
  hydration?: Hydration;
}

type Handlers = { [A in ActionName]: (args: unknown[]) => ActionReply<A> | Promise<ActionReply<A>> };

const checked = <S extends v.GenericSchema>(schema: S, input: unknown) => validate(schema, input, 'bad arguments');

/** Answers the messages of the service "OrlaniReport". Any number of reports can be open; a failure touches no other. */
export class Engine {
  private readonly open = new Map<string, OpenFile>();
  private queue: Promise<unknown> = Promise.resolve();

  /**
   * `question` and `change` run while the instance is still being built, so they may only return
   * closures; reports and files are reached when an action arrives.
   */
  private readonly handlers: Handlers = {
    openReport: ([path]) => this.openReport(checked(ARGUMENTS.text, path)),
    closeReport: ([id]) => this.closeReport(id),
    document: ([id]) => this.file(id).report.documentRecord(),
    getConfiguration: ([id]) => this.configuration(this.file(id)),

    node: this.question(ARGUMENTS.node, (report, query) => report.node(query)),
    children: this.question(ARGUMENTS.nodeList, (report, query) => report.children(query)),
    leaves: this.question(ARGUMENTS.nodeList, (report, query) => report.leaves(query)),
    descendants: this.question(ARGUMENTS.nodeList, (report, query) => report.descendants(query)),
    search: this.question(ARGUMENTS.search, (report, { term }) => report.search(term)),
    extrema: ([id]) => ({ extrema: this.file(id).report.extrema() }),
    thresholds: this.question(ARGUMENTS.thresholds, (report, { dataObject }) => report.thresholds(dataObject)),
    roven: this.question(ARGUMENTS.node, (report, { node }) => ({ roven: report.dashboardOf(node) })),
    getDataAtNode: ([query]) => {
      const { reportId, node, dataObjectId } = checked(ARGUMENTS.dataAtNode, query);
      return this.file(reportId).report.dataAt(node, dataObjectId);
    },

    sort_fields: this.question(ARGUMENTS.level, (report, { levelId }) => report.sortFields(levelId)),
    filter_fields: this.question(ARGUMENTS.level, (report, { levelId }) => report.filterFields(levelId)),
    unique_values: this.question(ARGUMENTS.uniqueValues, (report, { fieldId, range }) => ({
      uniqueValues: report.uniqueValues(fieldId, range),
    })),
    state: ([id]) => this.file(id).report.state(),

    set_hidden_levels: this.change(ARGUMENTS.hiddenLevels, (report, ask) => report.hideLevels(ask.hiddenLevels)),
    sort: this.change(ARGUMENTS.sort, (report, sort) => report.sort(sort, sort.levelId)),
    filter: this.change(ARGUMENTS.filter, (report, { filters }) => report.filter(filters)),
    set_state: this.change(ARGUMENTS.state, (report, state) => report.setState(state)),

    // Both checks run before `importStep`, so an unknown id or a bad destination rejects the
    // action instead of becoming an error reply.
    import: ([id, target]) => this.startImport(this.file(id), checked(ARGUMENTS.import, target).destination),
    httpResponse: ([id, response, body]) => {
      const { statusCode } = checked(ARGUMENTS.httpResponse, response).httpResponse;
      return this.continueImport(this.file(id), statusCode, checked(ARGUMENTS.text, body));
    },
  };

  /** Reports are numbered from the one after `lastId`. */
  constructor(
    private readonly files: DocumentFiles,
    private lastId = 0,
  ) {}

  /** Runs one action, or with "batch" a list of them. Messages are taken strictly in the order in which they come. */
  execute(action: unknown, args: unknown): Promise<unknown> {
    // A batch is a single link of the queue, so no other message runs between its actions.
    const reply = this.queue.then(() => (action === 'batch' ? this.runBatch(args) : this.run(String(action), args)));
    // The queue swallows the failure, or every later `then` would be skipped and all further
    // messages would fail with it. The caller still gets the rejection through `reply`.
    this.queue = reply.catch(() => undefined);
    return reply;
  }

  private async runBatch(actions: unknown): Promise<unknown[]> {
    const replies = [];
    // If the second of three actions fails, the first keeps its effect, the third never runs and
    // the whole batch rejects without replies.
    for (const { action, args } of checked(ARGUMENTS.batch, actions)) replies.push(await this.run(action, args));
    return replies;
  }

  private async run(action: string, args: unknown): Promise<unknown> {
    if (!this.knows(action)) throw new Error(`The engine has no action "${action}"`);
    try {
      // The `await` keeps a rejected handler inside this `try`; without it only synchronous errors
      // would get the action's name.
      return await this.handlers[action](checked(ARGUMENTS.list, args));
    } catch (cause) {
      throw new Error(`${action}: ${messageOf(cause)}`, { cause });
    }
  }

  private knows(action: string): action is ActionName {
    // Own properties only, so that an inherited name such as `toString` doesn't pass for an
    // action.
    return Object.hasOwn(this.handlers, action);
  }

  /** The handler of an action whose arguments are a report id and one record. */
  private question<S extends v.GenericSchema, R>(schema: S, answer: (report: Report, query: v.InferOutput<S>) => R) {
    return ([id, query]: unknown[]) => answer(this.file(id).report, checked(schema, query));
  }

  private change<S extends v.GenericSchema>(schema: S, apply: (report: Report, change: v.InferOutput<S>) => void) {
    // What `apply` returns is dropped and not awaited, so a change has to be done when it returns.
    return this.question(schema, (report, change) => {
      apply(report, change);
      return null;
    });
  }

  private file(id: unknown): OpenFile {
    // Keys are strings, so the ids 3 and "3" find the same report.
    const file = this.open.get(String(id));
    if (!file) throw new Error(`no report with the id ${String(id)} is open`);
    return file;
  }

  private async openReport(path: string): Promise<number> {
    try {
      const bytes = await this.files.read(path);
      const report = new Report(await unpackDocument(bytes));
      // Registered only after reading, unpacking and building have succeeded, so a failure uses up
      // no id. With `lastId` at 0 the first report gets 1.
      this.open.set(String(++this.lastId), { report, fileSize: bytes.length });
      return this.lastId;
    } catch (cause) {
      throw new Error(`${path}: ${messageOf(cause)}`, { cause });
    }
  }

  private closeReport(id: unknown): null {
    this.file(id);
    this.open.delete(String(id));
    return null;
  }

  private configuration({ report, fileSize }: OpenFile): ActionReply<'getConfiguration'> {
    const { metadata, dateCreated, dateUpdated } = report.documentRecord();
    return {
      ...metadata.configuration,
      reportInfo: { creationDate: dateCreated, lastUpdateDate: dateUpdated, fileSize },
    };
  }

  private startImport(file: OpenFile, destination: string): Promise<ImportReply> {
    return this.importStep(file, () => {
      file.hydration = new Hydration(file.report.model, destination);
      return file.hydration.nextRequest();
    });
  }

  private continueImport(file: OpenFile, statusCode: number, body: string): Promise<ImportReply> {
    return this.importStep(file, async () => {
      const { hydration } = file;
      if (!hydration) throw new Error('No request is waiting for an answer');
      hydration.accept(statusCode, body);
      if (!hydration.isComplete) return hydration.nextRequest();

      file.hydration = undefined;
      const bytes = hydration.pack();
      // Reads the packed bytes back before they are written, so a result that can't be opened
      // never reaches the destination. The reply describes this new document; the open report
      // isn't replaced.
      const record = new Report(await unpackDocument(bytes)).documentRecord();
      await this.files.write(hydration.destination, bytes);
      return { document: record };
    });
  }

  /** A failed import is an ordinary reply, so that it doesn't fail the other actions of its batch. */
  private async importStep(file: OpenFile, step: () => ImportReply | Promise<ImportReply>): Promise<ImportReply> {
    try {
      return await step();
    } catch (error) {
      // Ends the import, so a late answer can't continue it from a half-finished state.
      file.hydration = undefined;
      return { error: { message: messageOf(error) } };
    }
  }
}
