import { getLogger } from 'platform/logging';
import { native } from 'platform/native';
import { Environment } from 'qv/environment/environment';
import { OrlaniEvent } from 'qv/logging/orlani-event';
import { StackFrame } from 'qv/logging/stack-frame';
import { StackParser } from 'qv/logging/stack-parser';
import { StackReconstructor } from 'qv/logging/stack-reconstructor';

declare global {
  /** The Windows host's application object, which ends the app on any error that is not declared handled. */
  var WinJS: { Application: { onerror?: () => boolean } } | undefined;
}

const RULE = '-------';
const SEPARATOR = new StackFrame({ className: RULE, fileName: RULE, methodName: RULE });

const logger = getLogger('qv.veveravod.client.Bootstrap');

/** A reconstruction starts a worker, which a burst of errors must not do for each of them. */
let isReconstructing = false;

async function withSourcePositions(frames: StackFrame[], error: Error | undefined): Promise<StackFrame[]> {
  let stack = frames;
  isReconstructing = true;
  try {
    stack = [...(await StackReconstructor.reconstructStackInWorker(frames)), SEPARATOR, ...frames];
    console.log(`Reconstructed error: ${stack.map((frame) => `\n\t${frame}`).join('')}`);
  } catch {
    console.log('Failed to reconstruct stack: ', error);
    logger.warn(`Failed to reconstruct stack: ${error?.stack}`);
  }
  isReconstructing = false;
  logger.error(`Reconstructed stack: ${stack.join('\n')}`);
  return stack;
}

async function onError({ message, filename, lineno, colno, error }: ErrorEvent): Promise<void> {
  if (native.appinfo?.debugMode) return;
  const stackText: string | null = error?.stack ?? null;
  logger.error(`${message} (${filename}:${lineno}:${colno})`, error);
  if (Environment.isWindows()) return;

  const frames = stackText
    ? StackParser.parse(stackText)
    : [new StackFrame({ fileName: filename, lineNumber: lineno, columnNumber: colno })];
  OrlaniEvent.error(message, isReconstructing ? frames : await withSourcePositions(frames, error));
}

/** Logs every uncaught error and reports it to the native side. The host's own reporting runs as well. */
export function installErrorHandler(): void {
  addEventListener('error', onError);
  if (Environment.isWindows() && globalThis.WinJS) globalThis.WinJS.Application.onerror = () => true;
}
