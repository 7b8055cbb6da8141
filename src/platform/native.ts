import type { FileSystemPlugin } from 'platform/native/file-system';
import type { FileTransferPlugin } from 'platform/native/file-transfer';
import type { InAppBrowser } from 'platform/native/in-app-browser';
import type {
  AppInfo,
  Connection,
  DatabasePlugin,
  DatePickerPlugin,
  DeviceInfo,
  EmailComposer,
  Globalization,
  NativeBridge,
} from 'platform/native/plugins';
import type { WebAuthenticationBroker } from 'platform/native/web-authentication';

/** Everything that a native shell can offer to the page. */
export interface NativePlugins {
  bridge: NativeBridge;
  appinfo: AppInfo;
  device: DeviceInfo;
  connection: Connection;
  globalization: Globalization;
  fileSystem: FileSystemPlugin;
  datePicker: DatePickerPlugin;
  email: EmailComposer;
  sqlite: DatabasePlugin;
  fileTransfer: FileTransferPlugin;
  inAppBrowser: InAppBrowser;
  webAuthentication?: WebAuthenticationBroker;
  vibrate(milliseconds: number): void;
}

declare global {
  /** Where a shell publishes its plugins, before or after the app's scripts have run. */
  var orlaniNative: Partial<NativePlugins> | undefined;
}

globalThis.orlaniNative ??= {};

/**
 * The only door from the app to the device. A shell need not have every plugin, and may add them until it raises
 * "deviceready", so read a member when it is needed and not while a module loads.
 */
export const native: Partial<NativePlugins> = globalThis.orlaniNative;

/** A plugin that the caller cannot do without. Throws when the shell lacks it. */
export function requirePlugin<Name extends keyof NativePlugins>(name: Name): NonNullable<NativePlugins[Name]> {
  const plugin = native[name];
  if (!plugin) throw new Error(`The native plugin "${name}" is not available.`);
  return plugin;
}
