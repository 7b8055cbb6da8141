import type { DocumentRecord } from 'platform/engine-protocol/document';
import { APIError, isRecall } from 'qv/api/api-error';
import { Cancel } from 'qv/api/cancel';
import { HttpError, isUpToDate } from 'qv/api/http-error';
import { ParametersApi } from 'qv/api/parameters-api';
import { failOnCancel } from 'qv/api/promises';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import type { ParameterSet } from 'qv/data/parameters/parameter-set';
import { TemplateImportManager } from 'qv/data/template-import-manager';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import { findOwner } from 'qv/storage/document-owner';
import { showDownloadFailure } from 'qv/storage/download-failure';
import { ImportManager } from 'qv/storage/import-manager';
import { confirmUpdate } from 'qv/storage/import-operation';
import { RecallManager } from 'qv/storage/recall-manager';
import { Alert } from 'qv/ui/alert';
import { clientText } from 'qv/utils/localization-string-handler';

export interface RefreshRequest {
  item: LibraryItem;
  document?: DocumentRecord;
  /** The file that is on screen. The item may have a newer one by now. */
  shownPath: string;
  /** When that file was downloaded, in milliseconds. Another tab may have replaced it. */
  shownDate?: number;
  appServiceResource: AppServiceResource | null;
  /** False for an automatic refresh: it has nothing to say when nothing has changed, and is no reason to sign in. */
  showMessages: boolean;
}

/** Whoever has left the document meanwhile has no use for that news. */
function sayUpToDate({ item, showMessages }: RefreshRequest): void {
  if (!showMessages || !Library.getInstance().isOpen(item)) return;
  const message = clientText('You already have the most recent data available for your Orlani');
  Alert.show({ message });
}

async function offerUpdate({ item, appServiceResource }: RefreshRequest): Promise<void> {
  const library = Library.getInstance();
  if (library.isOpen(item) && (await confirmUpdate(item))) library.reopenDocument(item, appServiceResource);
}

async function downloadSet(set: ParameterSet, request: RefreshRequest): Promise<void> {
  const { item, shownPath, showMessages } = request;
  await ParametersApi.updateParameterSet(item, set, true, !showMessages);
  if (item.path === shownPath) sayUpToDate(request);
  else await offerUpdate(request);
}

async function download(request: RefreshRequest): Promise<void> {
  const { item, document, shownDate, appServiceResource, showMessages } = request;
  const set = document?.parameters && item.shownParameterSet;
  if (set) {
    await downloadSet(set, request);
    return;
  }
  const options = { unattended: !showMessages };
  try {
    await failOnCancel(ImportManager.getInstance().refresh(item, undefined, appServiceResource, options));
  } catch (failure) {
    if (!isUpToDate(failure) || item.downloadedAt?.valueOf() === shownDate) throw failure;
    await offerUpdate(request);
  }
}

/** Whether the server only wants the user to sign in, be it by a page or by a password. */
function wantsSignIn(failure: unknown): boolean {
  return failure instanceof APIError || (failure instanceof HttpError && failure.getStatus() === 401);
}

async function tellUser(failure: unknown, request: RefreshRequest): Promise<void> {
  if (isUpToDate(failure)) {
    sayUpToDate(request);
  } else if (isRecall(failure)) {
    await RecallManager.alert(request.item, true);
  } else if (request.showMessages || !wantsSignIn(failure)) {
    showDownloadFailure(failure);
  }
}

/** Brings an open document up to date with its server, and tells the user how that went. Never fails. */
export async function refreshDocument(request: RefreshRequest): Promise<void> {
  const { item } = request;
  if (!findOwner(item)) {
    console.log(`No account found for library item: ${item.title}`);
    return;
  }
  try {
    let isReopened = true;
    await download(request).catch((failure) => {
      // A template's data can change while its file does not, so it is filled in again all the same.
      if (item.templates.length === 0 || failure instanceof Cancel || isRecall(failure)) throw failure;
      isReopened = false;
    });
    if (item.templates.length === 0) return;
    await failOnCancel(TemplateImportManager.getInstance().import(item, request.showMessages));
    if (request.showMessages && !isReopened) await offerUpdate(request);
  } catch (failure) {
    await tellUser(failure, request);
  }
}
