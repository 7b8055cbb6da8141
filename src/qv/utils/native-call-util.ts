import { requirePlugin } from 'platform/native';
import 'qv/execution/promise-override';

/** The one way to call a native service. */
export const NativeCallUtil = {
  /** Settles with the native side's answer or reason. `Answer` is what the service promises; nothing checks it. */
  call<Answer = unknown>(service: string, action: string, ...args: unknown[]): Promise<Answer> {
    return new Promise((resolve, reject) => {
      requirePlugin('bridge').exec((answer) => resolve(answer as Answer), reject, service, action, args);
    });
  },
};
