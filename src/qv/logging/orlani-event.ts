import { Environment } from 'qv/environment/environment';
import type { LogEvent } from 'qv/logging/log-event';
import { LogLevel } from 'qv/logging/log-level';
import type { StackFrame } from 'qv/logging/stack-frame';
import { NativeCallUtil } from 'qv/utils/native-call-util';

function send(action: string, ...args: unknown[]): void {
  // A report that fails must not become the next error to report.
  NativeCallUtil.call('OrlaniEvent', action, ...args).catch((reason) => console.warn(`"${action}" failed.`, reason));
}

/** Reports to the native side. Only a Windows host has a native log. */
export const OrlaniEvent = {
  error(message: string, frames: readonly StackFrame[]): void {
    send('jsexception', message, frames);
  },

  startLog(): void {
    if (Environment.isWindows()) send('startLog');
  },

  stopLog(): void {
    if (Environment.isWindows()) send('endLog');
  },

  log({ message, level }: LogEvent): void {
    if (Environment.isWindows())
      send('log', message, String(LogLevel.toLoggingLevel(LogLevel.fromNumeric(level)) ?? 0));
  },
};
