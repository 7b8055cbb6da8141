import { getLogger } from 'platform/logging';
import { toDeferred } from 'qv/execution/to-deferred';
import type { Position, SourcePosition } from 'qv/logging/source-maps';
import { StackFrame } from 'qv/logging/stack-frame';
import { WorkerUtil } from 'qv/utils/worker-util';

const WORKER = 'qv/workers/source-map-consumer-worker';
/** How far along a line a mapping is sought. Each try in the worker costs a round trip. */
const LAST_COLUMN_IN_WORKER = 1000;
const LAST_COLUMN_IN_PAGE = 10000;

const logger = getLogger('qv.logging.StackReconstructor');

type LookUp = (position: Position, file: string) => PromiseLike<SourcePosition>;
type Found = Extract<SourcePosition, { line: number }>;

function positionOf(frame: StackFrame): Position {
  return { line: frame.lineNumber, column: frame.columnNumber };
}

function frameAt({ source, line, column }: Found, className: string, methodName: string): StackFrame {
  return new StackFrame({ className, methodName, fileName: source ?? '', lineNumber: line, columnNumber: column });
}

/** A source file may itself have been compiled. Maps a position in it once more, at the first column that maps. */
async function mapAgain(lookUp: LookUp, found: Found, lastColumn: number): Promise<Found> {
  for (let column = found.column; column <= lastColumn; column++) {
    const original = await lookUp({ line: found.line, column }, found.source ?? '');
    if (original.line !== null) return original;
  }
  throw new Error(
    `Failed to map from: ${found.name}.${found.line}:${found.column} using source map at: ${found.source}`,
  );
}

/** Fails only when the frame's own script cannot be looked up. */
async function mapFrame(lookUp: LookUp, frame: StackFrame, lastColumn: number): Promise<StackFrame> {
  const found = await lookUp(positionOf(frame), frame.fileName);
  if (found.line === null || !found.source) {
    logger.debug(`No source position found for ${frame.fileName}:${frame.lineNumber}:${frame.columnNumber}`);
    return frame;
  }
  logger.debug(`Found source position ${found.source}:${found.line}:${found.column}`);
  try {
    const original = await mapAgain(lookUp, found, lastColumn);
    logger.debug(`Found original position ${original.source}:${original.line}:${original.column}`);
    if (!original.name) return frameAt(original, frame.className, frame.methodName);
    const [first, second] = original.name.split('.');
    return second === undefined ? frameAt(original, '', first) : frameAt(original, first, second);
  } catch {
    return frameAt(found, frame.className, frame.methodName);
  }
}

async function reconstructInWorker(frames: readonly StackFrame[]): Promise<StackFrame[]> {
  logger.debug('reconstructStack');
  let worker: Worker;
  try {
    worker = WorkerUtil.getWorker(WORKER);
  } catch (error) {
    logger.warn('The source-map worker could not be started', error);
    return [...frames];
  }
  const lookUp: LookUp = (...args) => WorkerUtil.executeWorkerFunction(worker, 'originalPositionFor', ...args);
  const mapped = await Promise.all(
    frames.map((frame) => mapFrame(lookUp, frame, LAST_COLUMN_IN_WORKER).catch(() => frame)),
  );
  logger.debug('reconstructStack completed');
  worker.terminate();
  return mapped;
}

async function createPageLookUp(): Promise<LookUp> {
  const { SourceMaps } = await import('qv/logging/source-maps');
  const sourceMaps = new SourceMaps((message) => logger.debug(`StackReconstructor: ${message}`));
  return (position, file) => sourceMaps.originalPositionFor(position, file);
}

async function reconstructInPage(frame: StackFrame, lookUp = createPageLookUp()): Promise<StackFrame> {
  logger.debug(`StackReconstructor: reconstructFrame ${frame.fileName}`);
  try {
    return await mapFrame(await lookUp, frame, LAST_COLUMN_IN_PAGE);
  } catch (error) {
    logger.error(error instanceof Error ? error.message : error);
    throw error;
  }
}

/** Maps the frames of the built scripts back to the source files, through the source maps that ship beside them. */
export const StackReconstructor = {
  /** One frame for each frame given; those that cannot be mapped stay as they are. Never fails. */
  reconstructStackInWorker(frames: readonly StackFrame[]): JQuery.Promise<StackFrame[]> {
    return toDeferred(reconstructInWorker(frames));
  },

  /** In the page. Answers as soon as one frame fails, with the places of the unmapped frames empty. */
  reconstructStack(frames: readonly StackFrame[]): JQuery.Promise<(StackFrame | undefined)[]> {
    const lookUp = createPageLookUp();
    const mapped: (StackFrame | undefined)[] = frames.map(() => undefined);
    const mappings = frames.map(async (frame, index) => {
      mapped[index] = await reconstructInPage(frame, lookUp);
    });
    const soFar = () => [...mapped];
    return toDeferred(Promise.all(mappings).then(soFar, soFar));
  },

  /** In the page. Fails when the script has no source map. */
  reconstructFrame(frame: StackFrame): JQuery.Promise<StackFrame> {
    return toDeferred(reconstructInPage(frame));
  },
};
