import type { ClassFunctionRequest } from 'qv/utils/worker-util';

/** The classes that run without a page, by class path. Each is loaded when it is first asked for. */
const CLASSES = new Map<string, () => Promise<object>>([
  ['qv.utils.ArrayUtil', async () => (await import('qv/utils/array-util')).ArrayUtil],
  ['qv.data.ViewType', async () => (await import('qv/data/view-type')).ViewType],
]);

async function execute({ classPath, functionName, args }: ClassFunctionRequest): Promise<unknown> {
  const owner = await CLASSES.get(classPath)?.();
  const work: unknown = owner && Reflect.get(owner, functionName);
  if (typeof work !== 'function') throw new Error(`${classPath}.${functionName} cannot run in a worker`);
  return work.apply(owner, args);
}

// A reported error reaches the page as the worker's "error" event, which a rejected promise would not.
addEventListener('message', ({ data }: MessageEvent<string>) => {
  execute(JSON.parse(data)).then((result) => postMessage(JSON.stringify(result ?? null)), reportError);
});
