/** Raised on the document by the shell. */
export type DeviceEventType = 'deviceready' | 'pause' | 'resume' | 'backbutton';

/** What the shell tells the app unasked. "INTENT" carries a link. */
export type ShellEventType = 'READY' | 'INTENT' | 'TRIM_MEMORY';
type ShellListener = (type: ShellEventType, ...data: string[]) => void;

let deviceIsReady = false;
let shellListener: ShellListener | undefined;
const undelivered: Parameters<ShellListener>[] = [];

document.addEventListener('deviceready', () => {
  deviceIsReady = true;
});

/** Listens to the device; returns the way to stop. "deviceready" is sticky: a late handler runs at once. */
export function onDeviceEvent(type: DeviceEventType, handler: () => void): () => void {
  if (type === 'deviceready' && deviceIsReady) handler();
  else document.addEventListener(type, handler, { once: type === 'deviceready' });
  return () => document.removeEventListener(type, handler);
}

/** For shells: raises a device event. */
export function raiseDeviceEvent(type: DeviceEventType): void {
  document.dispatchEvent(new Event(type));
}

/** Names the one receiver of the shell's events, and hands it those that were raised while there was none. */
export function onShellEvent(listener: ShellListener): void {
  shellListener = listener;
  for (const event of undelivered.splice(0)) listener(...event);
}

/** For shells: raises an event on the app's native client. */
export function raiseShellEvent(type: ShellEventType, ...data: string[]): void {
  if (shellListener) shellListener(type, ...data);
  else undelivered.push([type, ...data]);
}

/** For pages that a browser shows: the app pauses with its tab. */
export function raisePauseOrResume(): void {
  raiseDeviceEvent(document.hidden ? 'pause' : 'resume');
}
