import { keepStorage } from 'platform/device-storage';
import { describeError, getLogger } from 'platform/logging';
import { setProperties } from 'platform/set-properties';
import { OrlaniData } from 'qv/data/orlani-data';
import { Environment } from 'qv/environment/environment';
import { Library } from 'qv/library/library';
import { LibraryItem } from 'qv/library/library-item';
import { FilePaths } from 'qv/storage/file-paths';
import { QuotaOperation } from 'qv/storage/quota-operation';
import { FileUtil } from 'qv/utils/file-util';
import { UidUtil } from 'qv/utils/uid-util';
import { SAMPLE_OWNER } from 'qv/veveravod/client/start/samples';

const QUOTA_BYTES = 1024 ** 3;

const logger = getLogger('qv.veveravod.client.DroppedFiles');

/** A file that the engine cannot read stays in the library under its own name, where the user can delete it. */
async function importFile(file: File): Promise<void> {
  keepStorage();
  await setProperties(new QuotaOperation(), { requestedSpace: QUOTA_BYTES }).execute();
  const directoryPath = `${FilePaths.LIBRARY_PATH}/${UidUtil.generateUID()}`;
  await FileUtil.write(`${directoryPath}/${file.name}`, null, await file.arrayBuffer());

  const library = Library.getInstance();
  const item = new LibraryItem({
    id: UidUtil.generateUID(),
    ...SAMPLE_OWNER,
    path: `/${directoryPath}/${file.name}`,
    fileName: file.name,
    title: file.name,
    directoryPath,
    downloadedAt: Date.now(),
    library,
  });
  item.set({ dbID: await library.insertItem(item) });
  try {
    const { title, viewType } = await OrlaniData.getDocumentByPath(item.path);
    Object.assign(item, { title, viewType });
  } finally {
    // For a file that cannot be read, this is what tells the user.
    library.openDocument(item);
  }
}

/** Only a client that a server hosts takes files from the desktop. */
export function acceptsDroppedFiles(): boolean {
  return Environment.isChrome() && !Environment.local;
}

/** Adds a document to the library, and opens it, when its file is dropped on the element. */
export function importDroppedFiles(element: HTMLElement): void {
  for (const type of ['dragover', 'dragend']) element.addEventListener(type, (event) => event.preventDefault());
  element.addEventListener('drop', (event) => {
    const file = event.dataTransfer?.files[0];
    if (!file?.name.endsWith('.zpx')) return;
    event.preventDefault();
    importFile(file).catch((reason) => logger.warn(`${file.name} could not be imported: ${describeError(reason)}`));
  });
}
