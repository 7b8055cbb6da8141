import { requirePlugin } from 'platform/native';
import type { FileEntry } from 'platform/native/file-system';
import type { DownloadOptions, FileTransfer } from 'platform/native/file-transfer';
import { $ } from 'platform/page';

/** The device's file transfer, as a promise. */
export const FileTransferUtil = {
  /**
   * Resolves with the written file's entry, or fails with the transfer's report. Progress comes as the byte counts and
   * the transfer, which the listener may abort; `abort` of the promise does the same.
   */
  download(
    url: string,
    targetPath: string,
    trustAllHosts: boolean,
    options: DownloadOptions,
  ): JQuery.Promise<FileEntry> & Pick<FileTransfer, 'abort'> {
    const outcome = $.Deferred<FileEntry>();
    const transfer = requirePlugin('fileTransfer').create();
    transfer.onprogress = ({ loaded, total }) => {
      // Some devices report the two counts the wrong way round.
      outcome.notify({ loaded: Math.min(loaded, total), total: Math.max(loaded, total) }, transfer);
    };
    transfer.download(url, targetPath, outcome.resolve, outcome.reject, trustAllHosts, options);
    return Object.assign(outcome.promise(), { abort: () => transfer.abort() });
  },
};
