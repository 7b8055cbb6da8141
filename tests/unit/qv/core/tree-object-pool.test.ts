/*
 * Asks a pool for objects by path and reads from each answer whether the object is new, cached,
 * recycled or in need of an update. Each object is named after the path it was made for, so it can
 * still be recognised after its path has shifted. The class factory, the other source of objects,
 * is tested last.
 */
import { setProperties } from 'platform/set-properties';
import { ClassFactory } from 'qv/core/class-factory';
import { TreeObjectPool } from 'qv/core/tree-object-pool';
import { expect, test } from 'vitest';

/** A pool whose objects are named after the path that they were made for. */
function namedPool(maximumSize = 100) {
  const pool = setProperties(new TreeObjectPool({ newInstance: (path) => `#${path}` }), { maximumSize });
  const request = (...rows: number[]) =>
    rows.map((row) => pool.getNodeAtPath([row])).map(({ type, object }) => `${type} ${object}`);
  return { pool, request };
}

test('a full pool recycles the least recently used object', () => {
  const { pool, request } = namedPool(2);
  // The second request for 0 makes 1 the least recently used, so 2 gets #1.
  expect(request(0, 1, 0, 2)).toEqual(['NEW #0', 'NEW #1', 'CACHED #0', 'RECYCLED #1']);
  expect(pool.paths).toEqual([[0], [2]]);
});

test('an object that was only prefetched is new to whoever gets it', () => {
  const { pool, request } = namedPool(2);
  pool.fill(2, [4]);
  // The fill made #4 and #5. Row 0 takes over #4, which is reported as NEW rather than RECYCLED
  // because nobody had received it.
  expect(request(5, 5, 0)).toEqual(['NEW #5', 'CACHED #5', 'NEW #4']);
});

test('objects follow their items across updates, insertions and removals', () => {
  const { pool, request } = namedPool();
  request(0, 1, 2);
  pool.flagNodeAtPath([0]);
  pool.addNodeAtPath([1]);
  // The insertion shifts 1 and 2 to 2 and 3 without marking them. The flag on 0 is used up by the
  // first request.
  expect(request(0, 2, 3, 0)).toEqual(['DIRTY #0', 'CACHED #1', 'CACHED #2', 'CACHED #0']);
  pool.removeNodeAtPath([2]);
  // A removal marks the objects that stay, even the one before the gap; #1 has left the pool.
  expect(request(0, 2)).toEqual(['DIRTY #0', 'DIRTY #2']);
  expect(pool.size).toBe(2);
});

test('a section takes its rows along', () => {
  const { pool } = namedPool();
  for (const path of [
    [0, 0],
    [1, 4],
  ])
    pool.getNodeAtPath(path);
  pool.removeNodeAtPath([0]);
  expect([pool.paths, pool.objects]).toEqual([[[0, 4]], ['#1,4']]);
});

test('looking an object up makes none and uses up no flag', () => {
  const { pool, request } = namedPool();
  pool.prefetchNodeAtPath([1]);
  expect([pool.getNodeAtPath([5, 2], false), pool.peek([0]), pool.peek([1])]).toEqual([null, undefined, '#1']);
  expect(request(1)).toEqual(['NEW #1']);
  expect(() => new TreeObjectPool().getNodeAtPath([0])).toThrow('Factory not initialized');
});

test('a class factory sets its properties before it runs its initializers', () => {
  const factory = new ClassFactory(
    class {
      size = 0;
    },
  );
  factory.properties = { size: 2 };
  factory.initializers = [(made) => Object.assign(made, { size: made.size * 10 })];
  // In the other order the initializer would multiply 0, and the size would end as 2.
  expect(factory.newInstance().size).toBe(20);
});
