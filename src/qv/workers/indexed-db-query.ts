import { resultOf } from 'platform/idb-request';
import { IdbQueryUtil, type Query } from 'qv/utils/idb-query-util';

/** Asks for further records of one query. A worker serves one query, and keeps its place between requests. */
export interface QueryRequest {
  dbName: string;
  objectStoreName: string;
  query?: Query;
  /** A pacing hint in milliseconds. This worker answers each request in one reply and has no use for it. */
  batchInterval: number;
  /** The number of further records wanted. */
  batchSize: number;
  direction?: 'next' | 'prev';
  /** Walked in place of the store when it names an index. */
  sortIndex?: string;
}

export interface QueryReply<T = object> {
  /** "SUCCESS" when no record remains. */
  status: 'PROGRESS' | 'SUCCESS' | 'ERROR';
  values?: T[];
  message?: string;
}

/** The matches that haven't been sent yet. Read in one transaction, so all requests see one state of the store. */
let remaining: object[] | undefined;
let lastRequest = Promise.resolve();

function reply(message: QueryReply): void {
  postMessage(JSON.stringify(message));
}

async function readMatches({ dbName, objectStoreName, query, sortIndex, direction }: QueryRequest): Promise<object[]> {
  const opening = indexedDB.open(dbName);
  // Creating the database here would leave it without its store for good.
  opening.onupgradeneeded = () => opening.transaction?.abort();
  const database = await resultOf(opening);
  try {
    const store = database.transaction(objectStoreName).objectStore(objectStoreName);
    const source = sortIndex && store.indexNames.contains(sortIndex) ? store.index(sortIndex) : store;
    const matches = (await resultOf<object[]>(source.getAll())).filter((record) => IdbQueryUtil.match(record, query));
    return direction === 'prev' ? matches.reverse() : matches;
  } finally {
    database.close();
  }
}

async function serve(request: QueryRequest): Promise<void> {
  try {
    remaining ??= await readMatches(request);
    const values = remaining.splice(0, request.batchSize);
    reply({ values, status: remaining.length > 0 ? 'PROGRESS' : 'SUCCESS' });
  } catch (error) {
    reply({ status: 'ERROR', message: String(error) });
  }
}

addEventListener('message', ({ data }: MessageEvent<string>) => {
  const request: QueryRequest | { quit: true } = JSON.parse(data);
  if ('quit' in request) close();
  else lastRequest = lastRequest.then(() => serve(request));
});
