import { Engine } from 'engine/engine';
import type { ActionArgs, ActionName, ActionReply, ReportId } from 'platform/engine-protocol/actions';
import type { DataObjectRequest, FieldValue, NodeRecord } from 'platform/engine-protocol/data';
import { type Fixture, packFixture } from 'support/document-fixtures';

type AfterReportId<A extends ActionName> = ActionArgs<A> extends [unknown, ...infer Rest] ? Rest : never;

/** The real engine over files in memory. Arguments and replies pass through JSON, as they do over the bridge. */
export class TestEngine {
  readonly files = new Map<string, Uint8Array<ArrayBuffer>>();
  private readonly engine = new Engine({
    read: async (path) => this.files.get(path) ?? Promise.reject(new Error('no such file')),
    write: async (path, bytes) => void this.files.set(path, bytes),
  });

  async execute<R>(action: string, args: unknown): Promise<R> {
    return JSON.parse(JSON.stringify(await this.engine.execute(action, JSON.parse(JSON.stringify(args)))));
  }

  async open(source: Fixture | Uint8Array<ArrayBuffer>): Promise<TestReport> {
    this.files.set('/test.zpx', source instanceof Uint8Array ? source : packFixture(source));
    return new TestReport(this, await this.execute('openReport', ['/test.zpx']));
  }
}

export class TestReport {
  constructor(
    readonly engine: TestEngine,
    readonly id: ReportId,
  ) {}

  ask<A extends ActionName>(action: A, ...args: AfterReportId<A>): Promise<ActionReply<A>> {
    return this.engine.execute(action, [this.id, ...args]);
  }

  /** The titles of all shown nodes, in order. */
  async titles(): Promise<NodeRecord['title'][]> {
    return (await this.ask('descendants', {})).nodes.map(({ title }) => title);
  }

  /** The reference of the first shown node with a title. */
  async find(title: string | number) {
    const node = (await this.ask('descendants', {})).nodes.find((candidate) => candidate.title === title);
    if (!node) throw new Error(`No node is titled ${title}`);
    return node.reference;
  }

  async record(asked: string | DataObjectRequest, title?: string | number) {
    const node = title === undefined ? undefined : await this.find(title);
    const { data = {} } = await this.ask('node', { node, dataObjects: [asked] });
    return data[typeof asked === 'string' ? asked : asked.id];
  }

  /** A record's values, field by field, at the node with a title or at the root. */
  async values(asked: string | DataObjectRequest, title?: string | number): Promise<FieldValue[][]> {
    return (await this.record(asked, title)).fields.map(({ values }) => values);
  }

  async configuration() {
    return (await this.ask('document')).metadata.configuration;
  }
}

export const open = (source: Fixture | Uint8Array<ArrayBuffer>) => new TestEngine().open(source);
