import type { QueuedAction } from 'platform/engine-protocol/actions';
import { $ } from 'platform/page';
import { memberOf } from 'qv/utils/member-of';
import { NativeCallUtil } from 'qv/utils/native-call-util';

const SERVICE_ACTION = 'execute';
const SENT_ALONE = ['openReport', 'closeReport'];

/** Every action names its report first: by itself, or in a record. */
const reportOf = ([first]: readonly unknown[]) => memberOf(first, 'reportId') ?? first;

/** Collects the actions of one animation frame, so that they cross the native bridge as one message. */
export class EngineQueue {
  private queue: (QueuedAction & { reply: JQuery.Deferred<unknown> })[] = [];
  private frame = 0;

  constructor(private readonly service: string) {}

  /** Actions reach the engine, and their promises settle, in the order of the calls. */
  send<Reply>(action: string, args: readonly unknown[], isAlone = SENT_ALONE.includes(action)): JQuery.Promise<Reply> {
    const reply = $.Deferred();
    if (isAlone) {
      this.flush();
      this.call(action, args).then(reply.resolve, reply.reject);
    } else {
      // A batch fails as a whole, so a late question about a closed report must not travel with another's.
      if (this.queue.length > 0 && reportOf(this.queue[0].args) !== reportOf(args)) this.flush();
      if (this.queue.length === 0) this.frame = requestAnimationFrame(() => this.flush());
      this.queue.push({ action, args, reply });
    }
    return reply.promise();
  }

  private flush(): void {
    cancelAnimationFrame(this.frame);
    const batch = this.queue.splice(0);
    if (batch.length === 0) return;
    const actions = batch.map(({ action, args }) => ({ action, args }));
    this.call<unknown[]>('batch', actions).then(
      (replies) => {
        for (const [index, { reply }] of batch.entries()) reply.resolve(replies[index]);
      },
      (failure: unknown) => {
        for (const { reply } of batch) reply.reject(failure);
      },
    );
  }

  private call<Reply>(action: string, args: readonly unknown[]) {
    return NativeCallUtil.call<Reply>(this.service, SERVICE_ACTION, action, args);
  }
}
