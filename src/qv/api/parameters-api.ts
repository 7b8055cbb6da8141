import { lowerFirst, omitBy } from 'es-toolkit';
import type { ParameterRecord, ParameterValueRecord } from 'platform/engine-protocol/document';
import type { FileEntry } from 'platform/native/file-system';
import { $ } from 'platform/page';
import { API } from 'qv/api/api';
import { isRecall } from 'qv/api/api-error';
import { HttpMethod } from 'qv/api/http-method';
import { TokenType } from 'qv/api/v2/token-type';
import { OrlaniData } from 'qv/data/orlani-data';
import type { ParameterSet } from 'qv/data/parameters/parameter-set';
import { Environment } from 'qv/environment/environment';
import { chain, rejected, resolved } from 'qv/execution/settled';
import { toDeferred } from 'qv/execution/to-deferred';
import { discardFile, findSameFile } from 'qv/library/library-files';
import type { LibraryItem } from 'qv/library/library-item';
import { findOwner } from 'qv/storage/document-owner';
import { DownloadManager } from 'qv/storage/download-manager';
import { RecallManager } from 'qv/storage/recall-manager';
import { withoutTrailingSlash } from 'qv/utils/addresses';
import { FileUtil } from 'qv/utils/file-util';
import { UidUtil } from 'qv/utils/uid-util';
import { XmlUtil } from 'qv/utils/xml-util';

type XmlAnswer = XMLDocument | string;

interface SetChanges {
  filePath?: string;
  fileName?: string;
  deleteSet?: boolean;
}

/** The latest download of each item, by the item's id. */
const downloads = new Map<string, JQuery.Promise<unknown>>();
/** The ids of the sets whose documents are on their way. */
const fetching = new Set<string>();

function storeChange(item: LibraryItem, set: ParameterSet, changes: SetChanges): void {
  item.parameterSets = ParametersApi.modifyParameterSet(item.parameterSets, set, changes);
}

/** The downloaded file, once the engine has read it; or the set's own, if the server has sent the same again. */
async function fileToKeep(path: string, ownPath: string | null): Promise<FileEntry> {
  await OrlaniData.getDocumentByPath(path);
  const own = await findSameFile(ownPath, path);
  if (!own) return FileUtil.getFileEntry(path);
  await discardFile(path);
  return own;
}

/** Fetches a set's document, and makes it the set's file. Resolves with the path. */
function fetchInto(item: LibraryItem, set: ParameterSet, unattended?: boolean): JQuery.Promise<string> {
  const stored = $.Deferred<string>();
  fetching.add(set.id);
  ParametersApi.downloadParameterSet(item, set, unattended)
    .always(() => fetching.delete(set.id))
    .fail(stored.reject)
    .done((filePath, fileName) => {
      storeChange(item, set, { filePath, fileName });
      stored.resolve(filePath);
    });
  return stored.promise();
}

/** Asks a document's server for the possible values of its parameters, and for the documents of parameter sets. */
export const ParametersApi = {
  PARAMETER_KEY: 'ParameterValue',
  PARAMETER_ID: 'ParameterId',

  /** Gives every parameter its `values`, and resolves with the same list. */
  getParameters(item: LibraryItem, parameters: ParameterRecord[]): JQuery.Promise<ParameterRecord[]> {
    const filled = $.Deferred<ParameterRecord[]>();
    ParametersApi.getParameterValues(item)
      .then((answer: XmlAnswer) => ParametersApi.createParameterObject(parameters, answer))
      .done(filled.resolve)
      .fail(ParametersApi.errorCallback(item, filled));
    return filled.promise();
  },

  getParameterValues(item: LibraryItem): JQuery.Promise<XmlAnswer> {
    const owner = findOwner(item);
    if (!owner) return rejected('Cannot request parameter values without User');
    // Whoever may have a document without a token may have these too.
    const scope = { ...owner, portal: item.portalID, tokenType: TokenType.OPTIONAL };
    const settings = () => ({
      url: ParametersApi.requestURL(item),
      type: HttpMethod.POST,
      data: { request_parameter_values: true, access_token: owner.user.oauthToken?.accessToken },
    });
    return API.call('parameterValues', scope, (api) =>
      api.request<XmlAnswer>('parameterValues', scope, settings).execute(),
    );
  },

  /** Values that belong to none of the parameters are dropped. */
  createParameterObject(parameters: ParameterRecord[], answer: XmlAnswer): ParameterRecord[] {
    const elements = XmlUtil.find(answer, ParametersApi.PARAMETER_KEY);
    for (const parameter of parameters) {
      parameter.values = elements
        .filter((element) => element.getAttribute(ParametersApi.PARAMETER_ID) === String(parameter.id))
        .map(ParametersApi.createAttributeObject);
    }
    return parameters;
  },

  createAttributeObject(element: Element): ParameterValueRecord {
    return Object.fromEntries([...element.attributes].map(({ name, value }) => [lowerFirst(name), value]));
  },

  /** The set is listed at once, and stays listed when its document cannot be had. */
  addParameterSet(item: LibraryItem, set: ParameterSet): JQuery.Promise<unknown> {
    const fetched = fetchInto(item, set);
    item.parameterSets = [...item.parameterSets, set];
    return fetched;
  },

  /** The set's old file goes only when the new one is in place, and stays if that would be the same. */
  updateParameterSet(
    item: LibraryItem,
    set: ParameterSet,
    selectNewFile = false,
    unattended = false,
  ): JQuery.Promise<unknown> {
    const oldPath = set.path;
    return fetchInto(item, set, unattended).done((path) => {
      if (selectNewFile) item.selectedFileIndex = item.files.findIndex((file) => file.path === path);
      if (oldPath && oldPath !== path) item.removeFile(oldPath);
    });
  },

  removeParameterSet(item: LibraryItem, set: ParameterSet): JQuery.Promise<unknown> {
    storeChange(item, set, { deleteSet: true });
    if (set.path) item.removeFile(set.path);
    return resolved(undefined);
  },

  /** Its notifications carry `loaded` and `total`. */
  getProgressPromise(item: LibraryItem): JQuery.Promise<unknown> | undefined {
    return downloads.get(item.id);
  },

  /** False also for a set whose stored status is left over from a download that the app did not live to finish. */
  isFetching(set: ParameterSet): boolean {
    return fetching.has(set.id);
  },

  /** Ends the pending work of the listed set with that id. The original set, which comes first, is never touched. */
  modifyParameterSet(sets: ParameterSet[], { id }: ParameterSet, changes: SetChanges = {}): ParameterSet[] {
    const index = sets.findLastIndex((set) => set.id === id);
    if (index < 1) return sets;
    const { filePath = sets[index].path, fileName = sets[index].fileName, deleteSet } = changes;
    const done = { status: null, valuesInFile: undefined, isOutdated: undefined };
    if (deleteSet) sets.splice(index, 1);
    else Object.assign(sets[index], done, { path: filePath, fileName });
    return sets;
  },

  /** Adds the file to the item's, unless it has it, and resolves with its path and name. */
  downloadParameterSet(item: LibraryItem, set: ParameterSet, unattended = false): JQuery.Promise<string> {
    const fields = ParametersApi.getRequestOptions(item, set);
    const fileName = fields.changed_parameter_uuid;
    const path = `${item.directoryPath ?? DownloadManager.DOWNLOADS_PATH}/${fileName}`;
    const [user, account] = [{ uid: item.userID, serverURL: item.serverURL }, { uid: item.accountID }];
    const options = { ...fields, unattended };
    const { promise } = DownloadManager.download(user, account, item.portalID, item.id, null, path, null, options);

    downloads.set(item.id, promise);
    promise.always(() => requestAnimationFrame(() => downloads.get(item.id) === promise && downloads.delete(item.id)));
    const placed = $.Deferred<string>();
    chain(promise, () => toDeferred(fileToKeep(path, set.path)).fail(() => discardFile(path)))
      .fail(ParametersApi.errorCallback(item, placed))
      .done((file) => {
        if (file.fullPath !== set.path) item.addFile(file);
        placed.resolve(file.fullPath, file.name);
      });
    return placed.promise();
  },

  getRequestOptions(item: LibraryItem, set: ParameterSet) {
    return {
      changed_parameter: true,
      changed_parameter_uuid: UidUtil.generateUID(),
      parent_name: item.title,
      parent_UUID: item.id,
      changed_parameter_value_set: ParametersApi.getChangedParameterValueSet(set.parameters),
    };
  },

  /** One XML element for each current value, which gets its parameter's id. */
  getChangedParameterValueSet(parameters: readonly ParameterRecord[]): string {
    const xml = XmlUtil.createDocument('parameters');
    for (const { id, currentValues = [] } of parameters) {
      for (const value of currentValues) {
        value.id = id;
        XmlUtil.appendNewElement(
          xml,
          'currentValue',
          omitBy(value, (field) => field == null),
        );
      }
    }
    const text = XmlUtil.serialize(xml);
    return Environment.isWindows() ? text : encodeURI(text);
  },

  requestURL({ serverURL, portalID = '', id }: LibraryItem): string {
    return `${withoutTrailingSlash(serverURL)}/SourceManager/${[portalID, id].map(encodeURIComponent).join('/')}`;
  },

  /** A recall leaves the outcome pending: the screens that wait for it close with the document. */
  errorCallback(item: LibraryItem, outcome: { reject(failure: unknown): unknown }): (failure: unknown) => void {
    return (failure) => void (isRecall(failure) ? RecallManager.alert(item, true) : outcome.reject(failure));
  },
};
