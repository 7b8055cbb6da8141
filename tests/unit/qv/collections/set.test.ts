/*
 * Compares the ordered set with the built-in Set and a sorted array, then looks at its depth and
 * its iterators. The import is renamed because the built-in Set is needed beside it.
 */
import { Set as OrderedSet } from 'qv/collections/set';
import { expect, test, vi } from 'vitest';

test('keys stay ordered and ranked through insertions and removals', () => {
  const set = new OrderedSet<number>();
  const expected = new Set<number>();
  for (let step = 0; step < 2000; step++) {
    // 307 is prime and leaves 1 when divided by 3, so a key returns every 307 steps with the next
    // of the three roles. Key 181 is erased while absent at step 2, inserted at 309, overwritten
    // at 616 and erased while present at 923.
    const key = (step * 7919) % 307;
    if (step % 3 === 2) expect(set.erase(key)).toBe(expected.delete(key));
    else {
      set.setItemWithKey(key, step);
      expected.add(key);
    }
  }
  const keys = [...expected].sort((first, second) => first - second);
  expect(set.toString()).toEqual(keys);
  expect(keys.map((_, rank) => set.getItemAt(rank)?.key)).toEqual(keys);
  expect([set.getItemAt(-1), set.getItemAt(set.size)]).toEqual([null, null]);

  const warn = vi.spyOn(console, 'warn');
  set.check();
  expect(warn).not.toHaveBeenCalled();
});

test('ascending insertion keeps the tree shallow', () => {
  const set = new OrderedSet();
  for (let key = 0; key < 4096; key++) set.setItemWithKey(key, null);
  // A tree without balancing would be 4096 levels deep here, a perfect one 13.
  expect(set.depth).toBeLessThan(100);
});

test('iterators walk both ways and keep the value that they were made with', () => {
  const set = new OrderedSet<string>();
  for (const key of [5, 1, 3]) set.setItemWithKey(key, 'old');
  const middle = set.getItemWithKey(3);
  set.setItemWithKey(3, 'new');
  expect([middle?.value, middle?.previous()?.key, middle?.next()?.key, middle?.next()?.next()]).toEqual([
    'old',
    1,
    5,
    null,
  ]);
});
