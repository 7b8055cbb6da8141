import { native } from 'platform/native';
import { onTestFinished } from 'vitest';

/** Makes the device a browser host without free storage, which refuses more until `isGranted` is set. */
export function useQuota(): { isGranted: boolean; requested?: number } {
  const quota = { isGranted: false, requested: 0 };
  const value = {
    queryUsageAndQuota: (answer: (usage: number, granted: number) => void) => answer(0, 0),
    requestQuota(bytes: number, grant: (bytes: number) => void, refuse: (reason: string) => void) {
      quota.requested = bytes;
      if (quota.isGranted) grant(bytes);
      else refuse('No room');
    },
  };
  native.appinfo = { platform: 'browser' };
  Object.defineProperty(navigator, 'webkitPersistentStorage', { value, configurable: true });
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'webkitPersistentStorage'));
  return quota;
}
