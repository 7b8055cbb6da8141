// What the launcher puts into the page, in place of a device's shell, before the client is loaded.
import { deviceStorage } from 'platform/device-storage';
import { native } from 'platform/native';
import { ConnectionType } from 'platform/native/plugins';
import { Environment } from 'qv/environment/environment';
import type { LauncherPlatform } from 'qv/veveravod/client/appService/browser-support';

const VERSION = '1.5.0.4';

/** The first-run tour is for devices. */
export function markTourAsTaken(): void {
  deviceStorage.setItem('OrlaniTourManager', JSON.stringify({ lastTourTaken: 1 }));
}

/** Publishes the app's and the connection's record. */
export function publishRecords(platform: LauncherPlatform): void {
  native.appinfo = {
    debugMode: Environment.DEBUG_MODE,
    versionName: `${VERSION}.${Environment.gitSHA}`,
    platform,
    nativeWebView: false,
    dataDirectory: '/',
  };
  native.connection = { type: ConnectionType.WIFI };
}

/** Stands in until the bridge script has run. An early call is passed on then, or its caller would wait for ever. */
export function publishTemporaryBridge(bridgeScript: Promise<unknown>): void {
  native.bridge = {
    exec(success, failure, ...call) {
      console.warn('The native bridge is not initialised yet.');
      bridgeScript.then(() => native.bridge?.exec(success, failure, ...call), failure);
    },
    exitApp: () => window.close(),
  };
}

/** Adds the element from which the client's error reporter takes its settings. */
export function _addErrorLogging(): void {
  if (Environment.DEBUG_MODE && !Environment.local) return;
  const tag = document.createElement('script');
  tag.setAttribute('data-airbrake-project-id', import.meta.env.VITE_ERROR_REPORT_PROJECT_ID ?? '');
  tag.setAttribute('data-airbrake-project-key', import.meta.env.VITE_ERROR_REPORT_PROJECT_KEY ?? '');
  tag.setAttribute('data-airbrake-environment-name', window.globalAirbrakeEnvironment ?? '');
  document.head.append(tag);
}
