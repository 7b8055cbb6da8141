import { emailComposer } from 'host/email-composer';
import { fileTransfer } from 'host/file-transfer';
import { inAppBrowser } from 'host/in-app-browser';
import { type NativePlugins, native } from 'platform/native';
import { raiseDeviceEvent, raisePauseOrResume } from 'platform/native/events';
import type { NativeBridge } from 'platform/native/plugins';

/** Replaces the launcher's temporary bridge, adds the plugins that make sense on a desktop, and tells the client. */
export function installBridge(bridge: NativeBridge): void {
  Object.assign(native, { bridge, email: emailComposer, fileTransfer, inAppBrowser } satisfies Partial<NativePlugins>);
  document.addEventListener('visibilitychange', raisePauseOrResume);
  raiseDeviceEvent('deviceready');
}
