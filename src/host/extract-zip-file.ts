import type { Service } from 'host/bridge';
import { fileStore } from 'host/files/file-store';

const MAX_ENTRIES = 1000;
const MAX_PATH_LENGTH = 250;
/** Of all entries together. */
const MAX_UNPACKED_BYTES = 16 * 2 ** 20;

/** The path of an archive's entry below the destination. Archives made on Windows may use backslashes. */
function entryPath(name: string): string {
  const path = name.replaceAll('\\', '/');
  if (/^(\/|[a-z]:)/i.test(path) || path.split('/').includes('..')) {
    throw new Error(`The archive's entry "${name}" lies outside the destination.`);
  }
  if (path.length > MAX_PATH_LENGTH) throw new Error(`An entry's path is longer than ${MAX_PATH_LENGTH} characters.`);
  return path;
}

/** Unpacks archives on the device. A damaged, hostile or huge archive leaves nothing behind. */
export const extractZipFile: Service = {
  async unzip(archivePath, destination) {
    if (typeof archivePath !== 'string' || typeof destination !== 'string') {
      throw new Error('unzip takes the path of an archive and the path of a folder.');
    }
    await fileStore.lookUp(destination, 'directory');
    const [{ Archive }, file] = await Promise.all([import('engine/format/archive'), fileStore.read(archivePath)]);
    const archive = new Archive(new Uint8Array(await file.arrayBuffer()));
    const { names } = archive;
    if (names.length > MAX_ENTRIES) throw new Error(`The archive has more than ${MAX_ENTRIES} entries.`);

    const files = new Map<string, Blob | undefined>();
    let room = MAX_UNPACKED_BYTES;
    for (const name of names) {
      const path = entryPath(name);
      const bytes = await archive.read(name, room);
      room -= bytes.length;
      files.set(`${destination}/${path}`, path.endsWith('/') ? undefined : new Blob([bytes.slice()]));
    }
    await fileStore.writeAll(files);
  },
};
