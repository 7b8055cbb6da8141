import { native } from 'platform/native';
import { ConnectionType } from 'platform/native/plugins';

/** Whether the device believes that it has a connection. */
export function isOnline(): boolean {
  return native.connection ? native.connection.type !== ConnectionType.NONE : navigator.onLine;
}
