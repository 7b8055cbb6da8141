/*
 * Checks the three ways to run code in a worker: a class function by name, a call to an existing
 * worker, and a function turned into a worker. Messages travel as JSON text, and the calls to an
 * existing worker carry an id that pairs each reply with its promise.
 */
import { WebWorker } from 'qv/utils/web-worker';
import { WorkerUtil } from 'qv/utils/worker-util';
import { expect, onTestFinished, test } from 'vitest';

test('a class function runs in a worker, and one that cannot is rejected', async () => {
  expect(await WorkerUtil.executeInWorker('qv.utils.ArrayUtil', 'sum', [1, 2, 3])).toBe(6);
  await expect(WorkerUtil.executeInWorker('qv.ui.Alert', 'show')).rejects.toThrow('cannot run in a worker');
});

test('calls that share a worker get their own replies, in whatever order these come', async () => {
  // Holds back until two calls have come in, then answers the newest first. Replies matched by
  // arrival instead of id would be swapped.
  const script = `const calls = [];
    onmessage = ({ data }) => calls.unshift(JSON.parse(data)) === 2 && calls.forEach(({ id, functionName, args }) =>
      postMessage(JSON.stringify({ id, err: functionName === 'fail', result: args[0] })));`;
  const worker = new Worker(URL.createObjectURL(new Blob([script])));
  onTestFinished(() => worker.terminate());
  const calls = [
    WorkerUtil.executeWorkerFunction(worker, 'echo', 1),
    WorkerUtil.executeWorkerFunction(worker, 'fail', 2),
  ];
  expect(await Promise.allSettled(calls)).toMatchObject([{ value: 1 }, { reason: 2 }]);
});

test('a function becomes a worker that answers each message', async () => {
  const worker = new WebWorker((data) => ({ length: data.length }));
  onTestFinished(() => worker.terminate());
  // Makes the return value of the function the reply.
  worker.messageFromReturn = true;
  const reply = new Promise((resolve) => {
    worker.onmessage = resolve;
  });
  worker.postMessage([1, 2]);
  // The function receives the JSON text, so the length is 5 characters and not 2 items.
  expect(await reply).toEqual({ length: '[1,2]'.length });
});
