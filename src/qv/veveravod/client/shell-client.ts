import { NativeCallUtil } from 'qv/utils/native-call-util';

function signal(name: string): void {
  NativeCallUtil.call('OrlaniEvent', 'trigger', name).catch((reason) => console.warn(`"${name}" failed.`, reason));
}

/** What the app tells the native shell about its start. */
export const ShellClient = {
  /** The app is listening to the device. */
  eventReady: (): void => signal('eventReady'),
  /** The first screen is up. */
  dismissSplash: (): void => signal('dismissSplash'),
};
