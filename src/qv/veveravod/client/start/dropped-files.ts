import { keepStorage } from 'platform/device-storage';
import { getLogger } from 'platform/logging';
import { setProperties } from 'platform/set-properties';
import { OrlaniData } from 'qv/data/orlani-data';
import { Environment } from 'qv/environment/environment';
import { Library } from 'qv/library/library';
import { eraseDocument } from 'qv/library/library-files';
import { LibraryItem } from 'qv/library/library-item';
import { FilePaths } from 'qv/storage/file-paths';
import { QuotaOperation } from 'qv/storage/quota-operation';
import { Alert } from 'qv/ui/alert';
import { FileUtil } from 'qv/utils/file-util';
import { clientText } from 'qv/utils/localization-string-handler';
import { UidUtil } from 'qv/utils/uid-util';
import { SAMPLE_OWNER } from 'qv/veveravod/client/start/samples';

const QUOTA_BYTES = 1024 ** 3;

const logger = getLogger('qv.veveravod.client.DroppedFiles');

/** Makes the file a new document of the library, or fails and leaves nothing of it. */
async function storeFile(file: File): Promise<LibraryItem> {
  const library = Library.getInstance();
  const directoryPath = `${FilePaths.LIBRARY_PATH}/${UidUtil.generateUID()}`;
  try {
    await setProperties(new QuotaOperation(), { requestedSpace: QUOTA_BYTES }).execute();
    await FileUtil.write(`${directoryPath}/${file.name}`, null, await file.arrayBuffer());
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
    await library.insertItem(item);
    return item;
  } catch (reason) {
    await eraseDocument(directoryPath, []);
    throw reason;
  }
}

/** A file that the engine cannot read stays in the library under its own name, where the user can delete it. */
async function importFile(file: File): Promise<void> {
  keepStorage();
  const item = await storeFile(file);
  try {
    const { title, viewType } = await OrlaniData.getDocumentByPath(item.path);
    Object.assign(item, { title, viewType });
  } catch (reason) {
    logger.warn(`${file.name} could not be read`, reason);
  }
  // For a file that cannot be read, this is what tells the user.
  Library.getInstance().openDocument(item);
}

function reportUnsaved(reason: unknown): void {
  logger.warn('A dropped file could not be saved', reason);
  Alert.show({
    title: clientText('Import Failed'),
    message: clientText('The document could not be downloaded or saved'),
  });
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
    importFile(file).catch(reportUnsaved);
  });
}
