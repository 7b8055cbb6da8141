import { DatabaseList } from 'qv/collections/database-list';
import { IndexedDb } from 'qv/storage/indexed-db';
import { QVObjectStore } from 'qv/storage/object-store';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

interface Report {
  dbID?: number;
  title: string;
  owner?: string;
  size?: number;
}

const REPORTS: Report[] = [
  { title: 'Sales (EMEA)', owner: 'ada', size: 3 },
  { title: 'Budget', owner: 'ada', size: 1 },
  { title: 'Pipeline', size: 2 },
];

let name: string;
let db: IndexedDb<Report>;

function connect(version = 1): IndexedDb<Report> {
  const indices = ['title', 'owner'];
  return new IndexedDb(
    new QVObjectStore({ name, version, keyPath: 'dbID', autoIncrement: true, indices, uniqueIndices: ['title'] }),
  );
}

async function titles(found: JQuery.Promise<DatabaseList<Report>> | DatabaseList<Report>): Promise<string[]> {
  return (await (await found).getAllItems()).map(({ title }) => title);
}

beforeEach(() => {
  name = `reports-${crypto.randomUUID()}`;
  db = connect();
});

afterEach(async () => {
  vi.restoreAllMocks();
  await db.removeDatabase();
});

test('calls made before the database is open run once, in order, and what they wrote stays', async () => {
  db.import(REPORTS);
  db.update(2, { title: 'Budget 2' });
  const count = db.count();
  db.open();
  expect(await count).toBe(3);

  db.close();
  db = connect();
  db.open();
  expect(await titles(db.find({}, { sort: { field: 'title' } }))).toEqual(['Budget 2', 'Pipeline', 'Sales (EMEA)']);
  expect((await db.find({ dbID: 2 })).getItemAt(0)).toEqual({ dbID: 2, title: 'Budget 2', owner: 'ada', size: 1 });
});

test('a failed open rejects the calls that waited for it and later ones', async () => {
  const newer = connect(2);
  (await newer.open()).close();
  const queued = db.add(REPORTS[0]);
  await expect(db.open()).rejects.toBeDefined();
  await expect(queued).rejects.toBeDefined();
  await expect(db.count()).rejects.toBeDefined();
});

describe('an open database', () => {
  beforeEach(async () => {
    db.open();
    await db.import(REPORTS);
  });

  test('is opened anew after the browser has closed it', async () => {
    const connection = await db.open();
    connection.close();
    connection.dispatchEvent(new Event('close'));
    expect(await db.count()).toBe(3);
  });

  test.each([
    { query: { owner: 'ada' }, options: {}, found: ['Sales (EMEA)'] },
    { query: { owner: 'ada' }, options: { multiple: true }, found: ['Sales (EMEA)', 'Budget'] },
    { query: { $contains: { title: '(emea' } }, options: {}, found: ['Sales (EMEA)'] },
    {
      query: {},
      options: { sort: { field: 'size', type: 'DESCENDING' } },
      found: ['Sales (EMEA)', 'Pipeline', 'Budget'],
    },
    { query: {}, options: { sort: { field: 'owner' } }, found: ['Budget', 'Sales (EMEA)'] },
  ])('finds $found for $query with $options', async ({ query, options, found }) => {
    expect(await titles(db.find(query, options))).toEqual(found);
  });

  test('counts, updates and deletes every match of a one-term query', async () => {
    expect(await db.count({ owner: 'ada' })).toBe(2);
    await db.findAndUpdate({ owner: 'ada' }, { owner: 'bo' });
    await db.deleteAll({ owner: 'bo' });
    expect(await titles(db.find())).toEqual(['Pipeline']);
  });

  test('rejects writes that cannot be stored', async () => {
    await expect(db.update(99, { size: 1 })).rejects.toBeUndefined();
    await expect(db.add({ title: 'Budget' })).rejects.toHaveProperty('name', 'ConstraintError');
    expect(await db.count()).toBe(3);
  });

  test('does not count a write as saved when its transaction aborts afterwards', async () => {
    const { add } = IDBObjectStore.prototype;
    vi.spyOn(IDBObjectStore.prototype, 'add').mockImplementation(function (this: IDBObjectStore, record) {
      const request = add.call(this, record);
      request.addEventListener('success', () => this.transaction.abort());
      return request;
    });
    await expect(db.add({ title: 'Too large' })).rejects.toBeUndefined();
  });

  describe('read through a database list', () => {
    function listOf(settings: ConstructorParameters<typeof DatabaseList<Report>>[0]): DatabaseList<Report> {
      const list = new DatabaseList<Report>({ dbName: name, objectStoreName: name, batchSize: 1, ...settings });
      onTestFinished(() => void list.destroy());
      return list;
    }

    test('arrives as far as the position asked for', async () => {
      const list = listOf({ options: { sort: { field: 'title', isIndex: true } } });
      expect(await list.getItemAtAsync(1)).toMatchObject({ title: 'Pipeline' });
      expect([list.length, list.resolved]).toEqual([2, false]);
      await expect(list.getItemAtAsync(7)).rejects.toBe(3);
      expect(list.resolved).toBe(true);
    });

    test('is filtered, and sorted downwards by a field without an index', async () => {
      const list = listOf({ query: { $lt: { size: 3 } }, options: { sort: { field: 'size', type: 'DESCENDING' } } });
      expect(await titles(list)).toEqual(['Pipeline', 'Budget']);
    });

    test("rejects its waiters when the worker can't read the store", async () => {
      await expect(listOf({ objectStoreName: 'missing' }).getItemAtAsync(0)).rejects.toBeInstanceOf(Error);
    });
  });
});
