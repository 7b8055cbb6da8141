import { ArrayList } from 'qv/collections/array-list';
import { CollectionEvent } from 'qv/events/collection-event';
import { Operation } from 'qv/execution/operation';

type Job = Pick<Operation, 'status'> & {
  execute(): unknown;
  readonly promise: { always(callback: () => void): unknown };
};

/**
 * An observable list that runs its operations from the front. Each leaves when it settles or is cancelled. One that is
 * put in front of a running one starts at once.
 */
export class OperationQueue<T extends Job> extends ArrayList<T> {
  constructor() {
    super();
    // Being the oldest handler it runs last, so that observers hear of a change before they hear of its consequences.
    this.on<[CollectionEvent<T>]>('collectionChange', (_event, { kind, items = [] }) => {
      for (const job of items) {
        if (kind === CollectionEvent.KIND_INSERT) job.promise.always(() => this.remove(job));
        if (kind !== CollectionEvent.KIND_REMOVE && job.status === Operation.STATUS_CANCELLED) this.remove(job);
      }
      if (kind !== CollectionEvent.KIND_UPDATE) this.find(isUnfinished)?.execute();
    });
  }

  find(test: (job: T) => boolean): T | null {
    return this.entries.find(test) ?? null;
  }

  private remove(job: T): void {
    const index = this.entries.indexOf(job);
    if (index >= 0) this.removeItemAt(index);
  }
}

/** Whether an operation is waiting or running. */
export function isUnfinished({ status }: Pick<Operation, 'status'>): boolean {
  return status === Operation.STATUS_PENDING || status === Operation.STATUS_EXECUTING;
}
