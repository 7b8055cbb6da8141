import { getLogger } from 'platform/logging';
import type { TransferProgress } from 'platform/native/file-transfer';
import { setProperties } from 'platform/set-properties';
import type { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import { Organization } from 'qv/accounts/organization';
import { findAccount, User } from 'qv/accounts/user';
import { AccountAPI } from 'qv/api/account-api';
import { API } from 'qv/api/api';
import { APIError } from 'qv/api/api-error';
import { Cancel } from 'qv/api/cancel';
import { failOnCancel, namedOperation } from 'qv/api/promises';
import { isSameServer } from 'qv/api/same-server';
import { StorageAPI } from 'qv/api/storage-api';
import type { ResourceInfo } from 'qv/api/storage-requests';
import { ResourceType } from 'qv/api/v2/resource-type';
import { AppServiceSplashScreen } from 'qv/client/appService/app-service-splash-screen';
import type { LinkOwner } from 'qv/client/appService/link-users';
import { explainRefusal } from 'qv/data/refusal';
import { TemplateImportManager } from 'qv/data/template-import-manager';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import { Content } from 'qv/storage/content';
import { ImportManager } from 'qv/storage/import-manager';
import { ImportOperation } from 'qv/storage/import-operation';
import { isSupportedViewType } from 'qv/storage/supported-view-types';
import { Alert } from 'qv/ui/alert';
import { clientText, getString } from 'qv/utils/localization-string-handler';

const UNSUPPORTED = 'This type of report cannot be opened with this version of Orlani';
const NOT_IMPORTED = 'The document could not be downloaded or saved';
const FAILED_TO_IMPORT = 'Failed to import';

const logger = getLogger('qv.client.appService.AppService');

/** A document that a link asks for, and for whom. */
export interface WantedDocument {
  user: User;
  account: Account;
  documentID: string;
  portalID?: string;
  /** Told how much has been downloaded, from 0 to 1. It never goes down. */
  onProgress(fraction: number): void;
}

interface Import extends WantedDocument {
  /** Aborted once the user has turned away. Nothing more comes of the import then. */
  signal: AbortSignal;
}

/** The library's item of that title, among those of whoever the link names. */
export function _getLibraryItemByTitle({ serverURL, userID, accountID }: LinkOwner, title: string) {
  return namedOperation<LibraryItem>('getLibraryItemByTitle', async () => {
    const given = Object.entries({ title, userID, accountID }).filter(([, value]) => value);
    const namesakes = await Library.getInstance().findItems(given.map(([field, value]) => ({ [field]: value })));
    const item = namesakes.find((candidate) => isSameServer(candidate, { serverURL }));
    logger.debug(item ? 'Document already in Library' : `Document not found: ${title}`);
    return item ?? Promise.reject('Document not found.');
  });
}

/**
 * The library's item for the document, imported behind a splash when there is none that may be opened. Tells the user
 * why it fails, and fails with `Cancel` when they leave the splash, or cancel a sign-in before the download.
 */
export function _getNewOrExistingLibraryItem(wanted: WantedDocument) {
  return namedOperation<LibraryItem>('getNewOrExistingLibraryItem', async () => {
    const known = await findInLibrary(wanted);
    if (known) return known;

    const leaving = new AbortController();
    const { signal } = leaving;
    const left = new Promise<never>((_, reject) => signal.addEventListener('abort', () => reject(new Cancel())));
    const splash = new AppServiceSplashScreen(() => leaving.abort());
    const onProgress = (fraction: number) => {
      splash.progress = Math.max(splash.progress ?? 0, fraction);
      wanted.onProgress(splash.progress);
    };
    const importing = Promise.race([importDocument({ ...wanted, onProgress, signal }), left]);
    splash.showUntil(importing);
    return importing;
  });
}

/** The user's copy of the document, which opens without its server. */
export async function findInLibrary({
  user,
  documentID,
}: Pick<WantedDocument, 'user' | 'documentID'>): Promise<LibraryItem | undefined> {
  const copies = await Library.getInstance().findByID(documentID, user.serverURL, user.uid);
  const item = copies.find(({ onDisk }) => onDisk);
  logger.debug(item ? 'Document already in Library' : 'Document must be imported');
  return item;
}

async function importDocument(wanted: Import): Promise<LibraryItem> {
  const content = await describe(wanted);
  let item: LibraryItem;
  try {
    item = await download(content, wanted);
  } catch (failure) {
    if (wanted.signal.aborted) throw failure;
    return recover(failure, wanted);
  }
  await TemplateImportManager.getInstance().import(item).promise;
  return item;
}

/** The server's record of the document; failing that, as much of one as the link gives. */
async function describe({ user, account, documentID, portalID, signal }: Import): Promise<Content> {
  let info: ResourceInfo;
  try {
    const request = StorageAPI.getResourceInfo(
      user,
      account,
      portalID,
      ResourceType.DOCUMENT,
      documentID,
      false,
      signal,
    );
    signal.addEventListener('abort', () => {
      request.cancel();
      // Another try need not wait for the answer that this one has given up.
      API.clearAPI(user);
    });
    info = await request;
  } catch (failure) {
    if (!(failure instanceof Cancel)) return setProperties(new Content(), { account, portalID, uid: documentID });
    Alert.show({ message: clientText('Import Failed') });
    throw failure;
  }

  if (!isSupportedViewType(info.view_type)) {
    Alert.show({ message: clientText(UNSUPPORTED) });
    logger.warn(`Document Type: ${info.view_type} is NOT supported`);
    return Promise.reject();
  }
  logger.debug(`Document Type: ${info.view_type} is supported`);
  const organization = info.account?.organization;
  if (organization && !account.organization) {
    account.organization = new Organization({
      ...organization,
      title: `${organization.title}(${getString('Public')})`,
    });
    AccountManager.getInstance().userChange();
  }
  return info;
}

function download(content: Content, { user, account, onProgress, signal }: Import): Promise<LibraryItem> {
  const job = ImportManager.getInstance().import(user, account, content);
  signal.addEventListener('abort', () => job.cancel());
  job.promise.progress(({ loaded, total }: TransferProgress) => onProgress(total ? loaded / total : 0));
  return failOnCancel(job);
}

async function recover(failure: unknown, wanted: Import): Promise<LibraryItem> {
  const error = API.apiForAccount(wanted.user, wanted.account)?.parseFail(failure);
  const isDenied = error?.code === APIError.ACCESS_DENIED;
  // Some servers say of a visitor, who has no token, that it is invalid.
  const isSignInDue = isDenied || error?.code === APIError.INVALID_TOKEN;
  if (isSignInDue && wanted.user.isPublic) return importAfterSignIn(wanted);

  const isUnsupported = failure === ImportOperation.ERROR_UNSUPPORTED_VIEW_TYPE;
  const message = isUnsupported
    ? clientText(UNSUPPORTED)
    : explainRefusal(failure) || error?.description || clientText(isDenied ? 'Access Denied' : NOT_IMPORTED);
  logger.warn(`Failed to load document. ${message}`);
  Alert.show({ title: clientText('Import Failed'), message });
  return Promise.reject(FAILED_TO_IMPORT);
}

async function importAfterSignIn(wanted: Import): Promise<LibraryItem> {
  logger.debug('Failed to load document with public user.  Access denied.  Authenticating user...');
  const user = await new Promise((resolve) => {
    AccountAPI.registerAccount(wanted.user.serverURL, wanted.signal)
      .done(resolve)
      .fail((_message, _title, existing) => resolve(existing));
  });
  if (user === AccountAPI.CANCEL) {
    logger.debug('Login canceled.');
    return Promise.reject(AccountAPI.CANCEL);
  }
  if (!(user instanceof User)) {
    logger.warn('Login failed.');
    Alert.show({ title: clientText('Import Failed') });
    return Promise.reject(FAILED_TO_IMPORT);
  }
  logger.debug('Login completed.  Importing with authenticated user.');
  // A link that names no account gave the public user one without a uid.
  const fallback = wanted.account.uid ? wanted.account : (user.accounts?.getItemAt(0) ?? wanted.account);
  const again = { ...wanted, user, account: findAccount(user, wanted.account.uid) ?? fallback };
  return (await findInLibrary(again)) ?? importDocument(again);
}
