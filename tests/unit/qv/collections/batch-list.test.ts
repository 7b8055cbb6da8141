import { $ } from 'platform/page';
import { ArrayList } from 'qv/collections/array-list';
import { BatchList } from 'qv/collections/batch-list';
import { expect, test } from 'vitest';

/** A long list whose batches arrive when the test says so. */
function longList() {
  const requests: { offset: number; answer: JQuery.Deferred<string[]> }[] = [];
  const list = new BatchList<string>();
  list.length = 100_000;
  list.batchSize = 2;
  list.batchFunction = (_size, offset) => {
    requests.push({ offset, answer: $.Deferred<string[]>() });
    return requests.at(-1)?.answer.promise();
  };
  return { list, requests };
}

test('only the batches of the positions asked for are fetched, each once', async () => {
  const { list, requests } = longList();
  const items = [50_000, 50_001, 7].map((index) => list.getItemAt(index));
  expect(requests.map(({ offset }) => offset)).toEqual([50_000, 6]);
  requests[0].answer.resolve(['a', 'b']);
  requests[1].answer.resolve(['c', 'd']);
  expect(await Promise.all(items)).toEqual(['a', 'b', 'd']);
  expect(list.getItemAt(6)).toBe('c');
  expect(requests).toHaveLength(2);
});

test('a failed batch rejects its items, and a failed or short one is asked for again', async () => {
  const { list, requests } = longList();
  const failing = [list.getItemAt(1), list._getItemPendingError(1).promise];
  requests[0].answer.reject('offline');
  for (const item of failing) await expect(Promise.resolve(item)).rejects.toBe('offline');

  const missing = list.getItemAt(1);
  requests[1].answer.resolve(['a']);
  expect(await missing).toBeUndefined();
  list.getItemAt(1);
  expect(requests).toHaveLength(3);
});

test('a batch that arrives after the list has started afresh is not stored', async () => {
  const { list, requests } = longList();
  const item = list.getItemAt(0);
  list.storageList = new ArrayList<string>();
  requests[0].answer.resolve(['stale', 'stale']);
  expect(list.storageList.length).toBe(0);
  requests[1].answer.resolve(['fresh', 'fresh']);
  expect(await item).toBe('fresh');
});

test('a batch may be at hand at once, or come as a standard promise', async () => {
  const list = new BatchList<string>();
  list.batchFunction = () => list.storageList.setItemAt(0, 'filled');
  expect(list.getItemAt(0)).toBe('filled');
  list.batchFunction = () => $.Deferred().resolve(['cached']).promise();
  expect(await list.getItemAt(100)).toBe('cached');
  list.batchFunction = async () => ['awaited'];
  expect(await list.getItemAt(200)).toBe('awaited');
  list.standardize = true;
  expect(list.getItemAt(0)).toHaveProperty('done');
});
