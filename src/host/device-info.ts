import { deviceStorage } from 'platform/device-storage';
import { type Connection, ConnectionType, type DeviceInfo, type Globalization } from 'platform/native/plugins';

const ID_KEY = 'OrlaniHostDeviceId';
const ID_BYTES = 8;
const PLAYED_ANDROID_VERSION = '14';

function deviceId(): string {
  const random = crypto.getRandomValues(new Uint8Array(ID_BYTES));
  const id = deviceStorage.getItem(ID_KEY) ?? Array.from(random, (byte) => byte.toString(16).padStart(2, '0')).join('');
  deviceStorage.setItem(ID_KEY, id);
  return id;
}

/** The Android device that the browser plays. It has no screen size, since a window can be resized. */
export function describeDevice(): DeviceInfo {
  return {
    available: true,
    platform: 'Android',
    version: /Android ([\d.]+)/.exec(navigator.userAgent)?.[1] ?? PLAYED_ANDROID_VERSION,
    model: 'Web Browser',
    uuid: deviceId(),
  };
}

/** Wi-Fi while the browser is online. Assigning `type` overrides that, until `undefined` is assigned. */
export class BrowserConnection implements Connection {
  private forced?: ConnectionType;

  get type(): ConnectionType {
    return this.forced ?? (navigator.onLine ? ConnectionType.WIFI : ConnectionType.NONE);
  }

  set type(type: ConnectionType | undefined) {
    this.forced = type;
  }
}

export const globalization: Globalization = {
  getPreferredLanguage: (success) => success({ value: navigator.language }),
  getLocaleName: (success) => success({ value: navigator.language }),
};
