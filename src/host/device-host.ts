import { captureBackButton, exitApp } from 'host/back-button';
import { createBridge } from 'host/bridge';
import { datePicker } from 'host/date-picker';
import { BrowserConnection, describeDevice, globalization } from 'host/device-info';
import { emailComposer } from 'host/email-composer';
import { engine } from 'host/engine-worker';
import { fileTransfer } from 'host/file-transfer';
import { fileSystem } from 'host/files/entries';
import { installSamples } from 'host/files/samples';
import { inAppBrowser } from 'host/in-app-browser';
import { legacyDatabases } from 'host/legacy-databases';
import { receiveLinks } from 'host/links';
import { becomeOnlyTab, isReplaced } from 'host/only-tab';
import { services } from 'host/services';
import { settings } from 'host/settings';
import { type NativePlugins, native } from 'platform/native';
import { raiseDeviceEvent, raisePauseOrResume, raiseShellEvent } from 'platform/native/events';

/** The plugins of an Android device, served by the browser. */
export function createDevicePlugins(): NativePlugins {
  return {
    bridge: createBridge(services, exitApp),
    appinfo: {
      platform: 'android',
      versionName: settings.versionName,
      debugMode: settings.debugMode,
      nativeWebView: true,
      dataDirectory: '/',
    },
    device: describeDevice(),
    connection: new BrowserConnection(),
    globalization,
    fileSystem,
    datePicker,
    email: emailComposer,
    sqlite: legacyDatabases(),
    fileTransfer,
    inAppBrowser,
    vibrate: (milliseconds) => navigator.vibrate?.(milliseconds),
  };
}

/** Makes the browser play the device. The start page calls it once, before or after the app has begun to listen. */
export async function installDeviceHost(): Promise<void> {
  Object.assign(native, createDevicePlugins());
  engine.load();
  await becomeOnlyTab();
  installSamples();
  receiveLinks();
  captureBackButton();
  document.addEventListener('visibilitychange', () => {
    if (!isReplaced()) raisePauseOrResume();
  });
  raiseDeviceEvent('deviceready');
  raiseShellEvent('READY');
}
