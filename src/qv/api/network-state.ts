import { native } from 'platform/native';
import { ConnectionType } from 'platform/native/plugins';

/** Whether the device believes that it has a connection. The hosted client's connection record always says so. */
export function isOnline(): boolean {
  return navigator.onLine && native.connection?.type !== ConnectionType.NONE;
}
