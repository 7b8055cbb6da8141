/*
 * Puts the documents of one app folder into the library, except on the browser host or where the
 * configuration forbids it. The database is initialized first, and then the files are handled one
 * after the other. Each gets an id from its place in the folder listing, by which a later start
 * finds it and skips it.
 */
import { getLogger } from 'platform/logging';
import type { Entry } from 'platform/native/file-system';
import { OrlaniData } from 'qv/data/orlani-data';
import { Environment } from 'qv/environment/environment';
import { Library } from 'qv/library/library';
import { LibraryItem } from 'qv/library/library-item';
import { SupportedViewTypes } from 'qv/storage/supported-view-types';
import { FileUtil } from 'qv/utils/file-util';
import { Configuration } from 'qv/veveravod/client/configuration';

/** Who owns a document that came from no server. */
export const SAMPLE_OWNER = {
  serverURL: 'https://samples.orlani.example',
  userID: Library.SAMPLES_ID,
  accountID: Library.SAMPLES_ID,
  portalID: Library.SAMPLES_ID,
};

const SAMPLES_FOLDER = 'app_samples';
const DOCUMENT_NAME = /\.zpx$/i;

const logger = getLogger('qv.veveravod.client.Bootstrap');

async function addSample(id: string, { fullPath: path }: Entry): Promise<void> {
  const library = Library.getInstance();
  // Looking the id up first spares a stored sample from being opened and parsed again.
  if ((await library.findByID(id)).length > 0) return;
  const { title, viewType } = await OrlaniData.getDocumentByPath(path);
  // A document of an unsupported type leaves no record, so the next start reads it again.
  if (!SupportedViewTypes.includes(viewType)) return;
  const versionUID = Library.SAMPLES_ID;
  const metadata = JSON.stringify({ fileSize: (await FileUtil.getFile(path)).size });
  await library.insertItem(
    new LibraryItem({ id, ...SAMPLE_OWNER, metadata, versionUID, path, title, viewType, downloadedAt: Date.now() }),
  );
}

/** Adds the documents that ship with the app to the library, unless it has them. What cannot be read is passed over. */
export async function loadSamples(): Promise<void> {
  if (Environment.isChrome() || Configuration.getInstance().json?.OrlaniRemoveSamples) return;
  await Library.getInstance().initializeDatabase();
  // A listing that fails counts as an empty folder.
  const entries = await Promise.resolve(FileUtil.readDirectory(SAMPLES_FOLDER)).catch(() => []);
  for (const [index, entry] of entries.entries()) {
    if (!DOCUMENT_NAME.test(entry.name)) continue;
    // The index also counts entries that are not documents: if `a.txt` is listed before `b.zpx`,
    // the latter becomes `sample-1`.
    await addSample(`sample-${index}`, entry).catch((reason) => logger.warn(`${entry.name} was passed over`, reason));
  }
  logger.debug('Samples loaded');
}
