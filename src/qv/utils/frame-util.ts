import { $ } from 'platform/page';

/** Waiting by animation frames. */
export const FrameUtil = {
  /** Runs the callback in the given frame from now, at once for 0, and then resolves. */
  after(frames = 1, callback?: () => void): JQuery.Promise<void> {
    const deferred = $.Deferred<void>();
    const countDown = (left: number) => {
      if (left > 0) {
        requestAnimationFrame(() => countDown(left - 1));
        return;
      }
      callback?.();
      deferred.resolve();
    };
    countDown(frames);
    return deferred.promise();
  },
};
