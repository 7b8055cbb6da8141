/*
 * Requests for one lock name from a single page stand in for several tabs, first with a release
 * and then without one.
 */
import { takeLock } from 'platform/tab-lock';
import { expect, test } from 'vitest';

test('a lock goes from one tab to the next, also when a suspended tab never gives it up', async () => {
  const name = crypto.randomUUID();
  const release = await takeLock(name, 60_000);
  let isWaiting = true;
  const next = takeLock(name, 60_000).finally(() => {
    isWaiting = false;
  });
  expect(await navigator.locks.query()).toMatchObject({ pending: [{ name }] });
  expect(isWaiting).toBe(true);
  release();
  await next;
  // The second holder never releases, so this call can end only by getting the lock without that.
  await takeLock(name, 100);
});
