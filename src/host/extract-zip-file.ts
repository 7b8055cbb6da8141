import type { Service } from 'host/bridge';
import { fileStore } from 'host/files/file-store';

/** The path of an archive's entry below the destination. Archives made on Windows may use backslashes. */
function entryPath(name: string): string {
  const path = name.replaceAll('\\', '/');
  if (/^(\/|[a-z]:)/i.test(path) || path.split('/').includes('..')) {
    throw new Error(`The archive's entry "${name}" lies outside the destination.`);
  }
  return path;
}

/** Unpacks archives on the device. A damaged or hostile archive leaves nothing behind. */
export const extractZipFile: Service = {
  async unzip(archivePath, destination) {
    if (typeof archivePath !== 'string' || typeof destination !== 'string') {
      throw new Error('unzip takes the path of an archive and the path of a folder.');
    }
    await fileStore.lookUp(destination, 'directory');
    const [{ unzipSync }, archive] = await Promise.all([import('fflate'), fileStore.read(archivePath)]);
    const files = new Map<string, Blob | undefined>();
    for (const [name, bytes] of Object.entries(unzipSync(new Uint8Array(await archive.arrayBuffer())))) {
      const path = entryPath(name);
      files.set(`${destination}/${path}`, path.endsWith('/') ? undefined : new Blob([bytes.slice()]));
    }
    await fileStore.writeAll(files);
  },
};
