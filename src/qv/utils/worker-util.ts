import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { UidUtil } from 'qv/utils/uid-util';
import { workerFailure } from 'qv/utils/web-worker';

/** What `executeWorkerFunction` sends, as JSON. */
export interface FunctionRequest {
  id: string;
  functionName: string;
  args: unknown[];
}

/** The answer to a `FunctionRequest`. With `err` set, `result` is the reason. */
export interface FunctionReply<R = unknown> {
  id: string;
  err?: boolean;
  result: R;
}

/** What `executeInWorker` sends, as JSON. */
export interface ClassFunctionRequest {
  classPath: string;
  functionName: string;
  args: unknown[];
}

const CLASS_FUNCTION_WORKER = 'qv/workers/execute-in-worker-worker';

const logger = getLogger('qv.utils.WorkerUtil');

/** The build bundles each worker script by itself and leaves its address here. */
const addresses = import.meta.glob<string>(['../workers/*.ts', '!../workers/service-worker.ts'], {
  query: '?worker&url',
  import: 'default',
  eager: true,
});

/** Starting the scripts of `qv/workers` and calling functions in them. */
export const WorkerUtil = {
  /** The address of a worker script, by its module id. */
  addressOf(moduleId: string): string {
    const address = addresses[`${moduleId.replace(/^qv/, '..')}.ts`];
    if (!address) throw new Error(`Unknown worker script: ${moduleId}`);
    return address;
  },

  getWorker(moduleId: string): Worker {
    return new Worker(WorkerUtil.addressOf(moduleId), { type: 'module' });
  },

  /** Runs a static function of a registered class in a worker of its own. */
  executeInWorker<R = unknown>(classPath: string, functionName: string, ...args: unknown[]): JQuery.Promise<R> {
    logger.debug(`Executing ${classPath}.${functionName} in Worker`);
    const worker = WorkerUtil.getWorker(CLASS_FUNCTION_WORKER);
    const deferred = $.Deferred<R>().always(() => {
      logger.debug(`Terminating worker at ${classPath}`);
      worker.terminate();
    });
    worker.onmessage = ({ data }) => deferred.resolve(JSON.parse(data));
    worker.onerror = (event) => {
      event.preventDefault();
      deferred.reject(workerFailure(event));
    };
    worker.postMessage(JSON.stringify({ classPath, functionName, args } satisfies ClassFunctionRequest));
    return deferred.promise();
  },

  /** Asks a running worker for a named function. Several calls can wait on one worker at once. */
  executeWorkerFunction<R = unknown>(worker: Worker, functionName: string, ...args: unknown[]): JQuery.Promise<R> {
    const id = UidUtil.generateUID();
    logger.debug(`Executing worker function(${id}):${functionName}`);
    const listening = new AbortController();
    const deferred = $.Deferred<R>().always(() => listening.abort());

    const onMessage = ({ data }: MessageEvent<string>): void => {
      const reply: FunctionReply<R> = JSON.parse(data);
      if (reply.id !== id) return;
      logger.debug(`Worker function(${id}) finished:`);
      if (reply.err) deferred.reject(reply.result);
      else deferred.resolve(reply.result);
    };
    worker.addEventListener('message', onMessage, { signal: listening.signal });
    worker.addEventListener('error', (event) => deferred.reject(workerFailure(event)), { signal: listening.signal });
    worker.postMessage(JSON.stringify({ id, functionName, args } satisfies FunctionRequest));
    return deferred.promise();
  },
};
