import { APIError, type AuthWorkflow } from 'qv/api/api-error';
import type { HttpError } from 'qv/api/http-error';
import type { HttpMethod } from 'qv/api/http-method';
import { type ExceptionHandler, Operation, type Precondition } from 'qv/execution/operation';
import { Alert } from 'qv/ui/alert';
import { AlertStyle } from 'qv/ui/alertClasses/alert-style';
import { withoutQuery } from 'qv/utils/addresses';
import { parseJsonBody } from 'qv/utils/json-body';
import { getString } from 'qv/utils/localization-string-handler';

/** Named values: the query of a GET or HEAD, the form of any other method. */
export type RequestFields = Record<string, unknown>;

/** One HTTP request. */
export interface RequestSettings {
  url: string;
  type?: HttpMethod;
  /** The fields, or a finished body whose type `contentType` gives. */
  data?: RequestFields | string;
  headers?: Record<string, string>;
  contentType?: string;
  /** How to read the reply; by its content type when absent. */
  dataType?: 'json' | 'xml' | 'text' | 'binary';
  username?: string;
  password?: string;
  /** Options of the transport. */
  xhrFields?: { withCredentials?: boolean; responseType?: XMLHttpRequestResponseType };
  /** Runs at the moment of sending. */
  beforeSend?(request: { setRequestHeader(name: string, value: string): unknown }): void;
}

/** The scheme, in lower case, with which a server asks for its workflow in the system browser. */
export const WORKFLOW_AUTHENTICATION = 'orlaninativebrowserauth';

/** Whether a reply is a page. In place of data, that means the user has to sign in. */
export function isPage(reply: { getResponseHeader(name: string): string | null }): boolean {
  return reply.getResponseHeader('Content-Type')?.includes('text/html') ?? false;
}

/** The failure for a reply that starts a workflow: the workflow's record, or the reply's error if it holds none. */
export function workflowFailure(error: HttpError): APIError | HttpError {
  const context = parseJsonBody<AuthWorkflow>(error.getResponseText());
  return context ? new APIError(APIError.AUTH_WORKFLOW, { context }) : error;
}

/** An operation whose work is one HTTP request. */
export class NetworkOperation<Result = unknown, Raw = Result> extends Operation<Result, Raw> {
  /** Whether the user may be asked for the name and password that a server wants. */
  mayPrompt = true;

  /** Makes the settings anew for every run, so that a repeated request carries the current token. */
  ajaxSettingsFunction?: () => RequestSettings;

  private settings?: RequestSettings;

  constructor(
    settings?: RequestSettings | null,
    preconditions?: Precondition[] | null,
    exceptionHandler?: ExceptionHandler | null,
  ) {
    super(null, preconditions, exceptionHandler);
    this.ajaxSettings = settings ?? undefined;
  }

  get ajaxSettings(): RequestSettings | undefined {
    return this.settings;
  }

  set ajaxSettings(settings: RequestSettings | undefined) {
    this.settings = settings;
    if (settings && this.name === 'unnamed') this.name = withoutQuery(settings.url);
  }

  /** Asks for a user name and a password. Resolves with the button (0 for OK) and the two texts. */
  static _authenticationPrompt(realm: string): ReturnType<typeof Alert.show> {
    return Alert.show({
      title: getString('veveravod_client.Account Login'),
      message:
        getString('veveravod_client.Please enter your') +
        realm +
        getString('veveravod_client.username and password to connect to the server'),
      cancelButton: getString('cancel'),
      style: AlertStyle.LOGIN,
    });
  }

  /** The scheme of the reply's challenge in lower case, or null when it has none. */
  authenticationMethod(error: HttpError): string | null {
    return error.getResponseHeader('WWW-authenticate')?.match(/\w+/)?.[0].toLowerCase() ?? null;
  }

  /** The challenge's realm, padded to stand between two halves of a sentence. */
  authenticationRealm(error: HttpError): string {
    const realm = error.getResponseHeader('WWW-authenticate')?.match(/realm="([^"]+)"/)?.[1];
    return realm ? ` ${realm} ` : ' ';
  }

  /** The settings for the run that is starting. */
  protected settingsForRun(): RequestSettings {
    if (this.ajaxSettingsFunction) this.ajaxSettings = this.ajaxSettingsFunction();
    if (!this.settings) throw new Error('A request needs settings');
    return this.settings;
  }
}
