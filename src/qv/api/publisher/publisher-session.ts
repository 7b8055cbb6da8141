import { $ } from 'platform/page';
import type { CallName, CallParameters, Client } from 'qv/api/client';
import { Deployment } from 'qv/api/deployment';
import { signInDelegate } from 'qv/api/publisher/sign-in-delegate';
import { Environment } from 'qv/environment/environment';
import {
  type ExceptionHandler,
  Operation,
  type OperationPromise,
  type Precondition,
  type Work,
} from 'qv/execution/operation';

/** The first argument of most operations. Giving one spares some of them the wait for the page's account. */
export type AccountArgument = { uid: string } | null | undefined;

/** What the client notifies while the server works on a request. */
export interface JobProgress {
  job?: { progress: number };
}

/** A promise of a part of a reply, which passes the job's progress on as a fraction scaled into `[from, to]`. */
export function followJob<Reply, Result>(
  call: JQuery.Promise<Reply>,
  pick: (reply: Reply) => Result | JQuery.Promise<Result>,
  [from, to] = [0, 1],
): JQuery.Promise<Result> {
  const scale = ({ job }: JobProgress) => from + (to - from) * (job?.progress ?? 0);
  return call.pipe(pick, null, scale) as JQuery.Promise<Result>;
}

/** Notifies a progress of 1 before passing the result on. */
export function endingAtOne<Result>(work: JQuery.Promise<Result>): JQuery.Promise<Result> {
  const outcome = $.Deferred<Result>();
  work
    .progress(outcome.notify)
    .done((result) => outcome.notify(1).resolve(result))
    .fail(outcome.reject);
  return outcome.promise();
}

/** Base of the publishing side's facade: the server client, loaded on first need, and the selected account. */
export class PublisherSession {
  client: Client | null = null;
  protected accountUid: string | null = null;

  protected readonly clientStep = new Operation(async () => {
    const { Client } = await import('qv/api/client');
    const client = new Client(Environment.serverURL ?? Deployment.hostedServiceDomain, signInDelegate);
    await client.init();
    this.client = client;
    return client;
  });

  protected readonly accountStep = new Operation(() => {
    this.accountUid = window.globalAccountUID ?? this.accountUid;
  }, [this.clientStep]);

  protected get readyClient(): Client {
    if (!this.client) throw new Error('The server client is not ready yet.');
    return this.client;
  }

  /** Calls the server at once, for the selected account. */
  protected call<Reply = unknown>(name: CallName, parameters?: CallParameters): JQuery.Promise<Reply> {
    return this.readyClient.call<Reply>(name, { accountUid: this.accountUid, ...parameters });
  }

  /** Runs the work after the steps: by default, once the client is ready and the account selected. */
  protected run<Result>(
    work: Work<Result>,
    steps: Precondition[] = [this.accountStep],
    exceptionHandler?: ExceptionHandler,
  ): OperationPromise<Result> {
    return new Operation<Result>(work, steps, exceptionHandler).execute();
  }

  /** The steps of an operation that needs no selected account when it is given one. */
  protected stepsFor(account: AccountArgument): Precondition[] {
    return [account ? this.clientStep : this.accountStep];
  }

  /** Calls the server once the account is selected, and answers one member of the reply. */
  protected fetchMember<Value = unknown>(member: string, name: CallName, parameters?: CallParameters) {
    return this.run(() => this.call<Record<string, Value>>(name, parameters).then((reply) => reply[member]));
  }
}
