import { getLogger } from 'platform/logging';
import type { FileEntry } from 'platform/native/file-system';
import { TransferErrorCode } from 'platform/native/file-transfer';
import { $ } from 'platform/page';
import { AjaxOperation } from 'qv/api/ajax-operation';
import { APIError } from 'qv/api/api-error';
import { type DownloadRetry, downloadRetry } from 'qv/api/download-retry';
import { NativeHttpError } from 'qv/api/native-http-error';
import {
  isPage,
  NetworkOperation,
  type RequestSettings,
  WORKFLOW_AUTHENTICATION,
  workflowFailure,
} from 'qv/api/network-operation';
import { Environment } from 'qv/environment/environment';
import { type ExceptionHandler, Operation, type Precondition } from 'qv/execution/operation';
import { queryOf, resolveAddress, withoutQuery } from 'qv/utils/addresses';
import { FileTransferUtil } from 'qv/utils/filetransfer-util';

const logger = getLogger('qv.api.FileDownloadOperation');

/** One execution, which may take several transfers. */
interface Run {
  outcome: JQuery.Deferred<FileEntry>;
  hasPrompted?: boolean;
  hasAskedForWholeFile?: boolean;
}

/**
 * Downloads straight to a file, following redirects, jobs and task ids. Fails with a `NativeHttpError`, with an
 * `APIError` when the answer asks for a sign-in, or with an `Error` when the device has no room for the file. Progress
 * comes as the byte counts and the abortable transfer.
 */
export class FileDownloadOperation<Result = FileEntry> extends NetworkOperation<Result, FileEntry> {
  /** Ends the transfer or the wait that is under way. */
  private stop?: () => void;

  constructor(
    settings: RequestSettings | null,
    preconditions: Precondition[] | null,
    exceptionHandler: ExceptionHandler | null,
    private readonly targetPath: string,
  ) {
    super(settings, preconditions, exceptionHandler);
    this.name = 'FileDownload';
    this.executionFunction = () => {
      const run = { outcome: $.Deferred<FileEntry>() };
      const request = this.settingsForRun();
      logger.debug(`FileDownload from :${withoutQuery(request.url)} to: ${targetPath}`);
      this.transfer(request, run);
      return run.outcome.promise();
    };
  }

  get crossOrigin(): boolean {
    return location.hostname === 'localhost' || !Environment.isHostedOnES;
  }

  override cancel(): void {
    super.cancel();
    this.stop?.();
  }

  private transfer(settings: RequestSettings, run: Run): void {
    if (this.status === Operation.STATUS_CANCELLED) return;
    const transfer = FileTransferUtil.download(settings.url, this.targetPath, false, {
      httpMethod: settings.type,
      headers: { ...settings.headers, ...settings.xhrFields },
      body: settings.data,
      crossOrigin: this.crossOrigin,
    });
    this.stop = transfer.abort;
    transfer
      .progress(run.outcome.notify)
      .done(run.outcome.resolve)
      .fail((report) => {
        const isUnsaved = report.code === TransferErrorCode.FILE && !report.http_status;
        if (isUnsaved) run.outcome.reject(new Error(`The download could not be saved: ${report.errorThrown}`));
        else this.interpret(new NativeHttpError(report), settings, run);
      });
  }

  private interpret(error: NativeHttpError, settings: RequestSettings, run: Run): void {
    const { status } = error;
    const method = this.authenticationMethod(error);
    logger.debug(
      `FileDownload failed with status: ${status} ContentType: ${error.getResponseHeader('Content-Type')}` +
        ` AuthenticationMethod: ${method} Windows?: ${Environment.isWindows()}`,
    );
    if (status === 304 || status === 204) logger.trace('File is already up to date.');

    const signIn = signInFailure(error, settings);
    if (status === 302 && Environment.isChrome()) this.askWithoutTransfer(error, settings, run);
    else if (signIn) run.outcome.reject(signIn);
    else if (status === 401 && method === 'basic' && this.mayPrompt && !run.hasPrompted)
      this.askForCredentials(error, settings, run);
    else if (status === 401 && asksForWorkflow(error)) run.outcome.reject(workflowFailure(error));
    else this.retry(error, downloadRetry(settings, error), run);
  }

  private retry(error: NativeHttpError, retry: DownloadRetry | undefined, run: Run): void {
    if (!retry || (error.status === 201 && run.hasAskedForWholeFile)) {
      run.outcome.reject(error);
      return;
    }
    run.hasAskedForWholeFile ||= error.status === 201;
    logger.trace(retry.reason);
    const timer = setTimeout(() => {
      logger.debug(`Retry FileDownload from :${withoutQuery(retry.settings.url)} to: ${this.targetPath}`);
      this.transfer(retry.settings, run);
    }, retry.delaySeconds * 1000);
    this.stop = () => clearTimeout(timer);
  }

  /** In the browser host, only an ordinary request shows whether a redirect leads to a sign-in. */
  private askWithoutTransfer(error: NativeHttpError, settings: RequestSettings, { outcome }: Run): void {
    const request = new AjaxOperation({ ...settings, dataType: undefined, xhrFields: undefined });
    request.mayPrompt = this.mayPrompt;
    request.execute().always((answer: unknown) => outcome.reject(answer instanceof APIError ? answer : error));
  }

  private askForCredentials(error: NativeHttpError, settings: RequestSettings, run: Run): void {
    logger.trace('Basic Auth');
    run.hasPrompted = true;
    NetworkOperation._authenticationPrompt(this.authenticationRealm(error)).done((button, [name, password]) => {
      logger.trace(`Basic Auth ${button === 0 ? 'submitted' : 'cancelled'}.`);
      const headers = { ...settings.headers, Authorization: `basic ${base64(`${name}:${password}`)}` };
      if (button === 0) this.transfer({ ...settings, headers }, run);
      else run.outcome.reject(error);
    });
  }
}

function base64(text: string): string {
  return btoa(String.fromCharCode(...new TextEncoder().encode(text)));
}

function asksForWorkflow(error: NativeHttpError): boolean {
  const asks = error.getResponseHeader('WWW-Authenticate')?.toLowerCase().includes(WORKFLOW_AUTHENTICATION) ?? false;
  if (asks) logger.trace('Detected OrlaniNativeBrowserAuth');
  return asks;
}

/** The failure for an answer that is a sign-in page, or a redirect to one. */
function signInFailure(error: NativeHttpError, { url, data: fields }: RequestSettings): APIError | undefined {
  if (!isPage(error)) return undefined;
  if (error.status === 200) {
    logger.trace('Form Auth');
    const code = Environment.isWindows() || Environment.isChrome() ? APIError.AUTH_SSO : APIError.WEB_VIEW;
    return new APIError(code, { context: url, origin: url });
  }
  const page = error.status === 302 ? resolveAddress(error.getResponseHeader('Location') ?? '', url) : undefined;
  if (!page) return undefined;

  const details = { context: page.href, origin: url, data: typeof fields === 'object' ? fields : undefined };
  if (!Environment.isWindows()) return new APIError(APIError.WEB_VIEW, details);
  if (page.hostname === resolveAddress(url)?.hostname) return undefined;
  const redirectURI = queryOf(page.href).get('redirect_uri');
  return redirectURI
    ? new APIError(APIError.WEB_VIEW, { ...details, origin: redirectURI })
    : new APIError(APIError.AUTH_SSO, details);
}
