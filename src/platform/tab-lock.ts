import { noop } from 'es-toolkit';

/**
 * Resolves, with what gives it up, once this tab holds the lock. A tab that keeps it for longer than the others' patience
 * loses it, since one that the browser has suspended would keep it for good. So let its work bear company. Never fails.
 */
export function takeLock(name: string, patienceMs: number): Promise<() => void> {
  // Only a page that is served securely has locks.
  const { locks } = navigator;
  if (!locks) return Promise.resolve(noop);
  return new Promise((resolve) => {
    const hold = () => new Promise<void>((release) => resolve(release));
    locks
      .request(name, { signal: AbortSignal.timeout(patienceMs) }, hold)
      .catch((failure: DOMException) => {
        if (failure.name !== 'TimeoutError') throw failure;
        return locks.request(name, { steal: true }, hold);
      })
      .catch(noop)
      .finally(() => resolve(noop));
  });
}
