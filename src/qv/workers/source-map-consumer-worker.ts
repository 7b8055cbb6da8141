// Answers "originalPositionFor", so that megabytes of source maps are parsed away from the page.
import { type Position, SourceMaps } from 'qv/logging/source-maps';
import type { FunctionReply, FunctionRequest } from 'qv/utils/worker-util';

const sourceMaps = new SourceMaps();

/**
 * Turns a failure into a reply with err set, so the caller still gets an answer that carries its
 * id.
 */
async function answer({ id, functionName, args }: FunctionRequest): Promise<FunctionReply> {
  try {
    if (functionName !== 'originalPositionFor') throw new Error(`Unknown function: ${functionName}`);
    const [position, file] = args as [Position, string];
    // Awaited inside the try, since a rejection would otherwise pass the catch by.
    return { id, err: false, result: await sourceMaps.originalPositionFor(position, file) };
  } catch (error) {
    return { id, err: true, result: String(error) };
  }
}

// Requests may overlap and finish out of order, so a reply is matched by its id.
addEventListener('message', async ({ data }: MessageEvent<string>) => {
  postMessage(JSON.stringify(await answer(JSON.parse(data))));
});
