import { createBridge, type ServiceTable } from 'host/bridge';
import { createDevicePlugins } from 'host/device-host';
import { fileStore } from 'host/files/file-store';
import { services } from 'host/services';
import { native } from 'platform/native';
import { beforeEach, vi } from 'vitest';

/** Stands for closing the app, which in a test would take the test's own page away. */
export const exitApp = vi.fn<() => void>();

/**
 * Publishes the real device plugins, with `extraServices` added to or replacing the native services. It raises no
 * events, installs no samples and leaves the browser's history alone.
 */
export function installTestDevice(extraServices: ServiceTable = {}): void {
  Object.assign(native, createDevicePlugins(), { bridge: createBridge({ ...services, ...extraServices }, exitApp) });
}

export async function eraseDeviceFiles(): Promise<void> {
  for (const { path } of await fileStore.list('/')) await fileStore.remove(path, { recursive: true });
}

/** Gives each test of the file a new device without files. A test may then assign to `native` as it likes. */
export function useDeviceHost(extraServices: ServiceTable = {}): void {
  beforeEach(async () => {
    exitApp.mockClear();
    installTestDevice(extraServices);
    await eraseDeviceFiles();
  });
}
