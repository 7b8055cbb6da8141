import { isUndefined, omit, omitBy } from 'es-toolkit';
import { $ } from 'platform/page';
import { csrfHeader } from 'qv/api/request-headers';
import { resolved } from 'qv/execution/settled';
import { withoutTrailingSlash } from 'qv/utils/addresses';

/** What a server says when it refuses a request. */
export interface Refusal {
  error_description?: string;
  /** A sign-in page, and the name of the page-wide function that it calls when it is done. */
  openWindow?: string;
  callback?: string;
  /** Present when the sign-in is that of an outside data portal. */
  portal_source_uid?: string;
  portal_title?: string;
  title?: string;
  message?: string;
  button_label?: string;
}

/** How a client asks the user to sign in. */
export interface LoginDelegate {
  promptCredentials(): JQuery.Promise<string>;
  fieldError(error: Refusal): void;
  federatedLogin(url: string, callbackName: string, info?: Refusal): JQuery.Promise<unknown>;
  portalLogin?(portal: Refusal): JQuery.Promise<unknown>;
}

export type CallParameters = Record<string, unknown>;

const ACCOUNT = 'accounts/:accountUid';
const DOCUMENT = `${ACCOUNT}/documents/:documentUid`;

/** The method and path of each call. Parameters that the path does not name go into the query or the body. */
const CALLS = {
  getAccounts: 'GET accounts',
  getUser: 'GET user',
  getAccount_theme: `GET ${ACCOUNT}/theme.json`,
  getUsers: `GET ${ACCOUNT}/users`,
  getGroups: `GET ${ACCOUNT}/groups`,
  getPortals: `GET ${ACCOUNT}/portals`,
  getContents: `GET ${ACCOUNT}/portals/:portalUid/contents`,
  getDevice: `GET ${ACCOUNT}/devices`,
  getDocuments: `GET ${ACCOUNT}/documents`,
  postDocuments: `POST ${ACCOUNT}/documents`,
  getDocument_job_progress: `GET ${ACCOUNT}/job_progress`,
  postSource_file_sample: `POST ${ACCOUNT}/documents/source_files/sample`,
  getDocument: `GET ${DOCUMENT}`,
  putDocument: `PUT ${DOCUMENT}`,
  postDocument: `POST ${DOCUMENT}`,
  deleteDocument: `DELETE ${DOCUMENT}`,
  postDocument_preview: `POST ${DOCUMENT}/preview`,
  putDocument_owner: `PUT ${DOCUMENT}/owner`,
} as const;

export type CallName = keyof typeof CALLS;

const UNAUTHORIZED = 401;

/**
 * The client with which a hosted page talks to its own server. It uses no operations and writes no log, since sending
 * the log is one of its jobs.
 */
export class Client {
  /** Present once the user has signed in; until then the page's session has to do. */
  token?: { access_token: string };
  private readonly baseURL: string;
  private signingIn?: JQuery.Promise<unknown>;

  /** `host` is a host name, an address, or empty for the page's own server. */
  constructor(
    host: string | null | undefined,
    readonly delegate: LoginDelegate,
  ) {
    const address = host || location.host;
    this.baseURL = withoutTrailingSlash(address.includes('://') ? address : `${location.protocol}//${address}`);
  }

  /** Resolves when the client is ready, which it is at once. */
  init(): JQuery.Promise<void> {
    return resolved(undefined);
  }

  /** Makes a call of the publishing side. One that is refused for want of a sign-in is repeated once after it. */
  call<Reply = unknown>(name: CallName, parameters: CallParameters = {}): JQuery.Promise<Reply> {
    const [method, template] = CALLS[name].split(' ');
    const inPath = [...template.matchAll(/:(\w+)/g)].map(([, key]) => key);
    const path = template.replace(/:(\w+)/g, (_match, key: string) => encodeURIComponent(String(parameters[key])));
    const send = () =>
      this.send(method, path, omit(parameters, [...inPath, 'callerHandles'])).then((reply: Reply) => reply);
    return send().catch((reply: JQuery.jqXHR) =>
      reply.status === UNAUTHORIZED ? this.signIn(reply.responseJSON).then(send) : $.Deferred().reject(reply),
    );
  }

  addressOf(path: string): string {
    return `${this.baseURL}/api/2/${path}`;
  }

  /** Makes sure that there is a token. */
  getUserToken(): JQuery.Promise<unknown> {
    return this.token ? this.init() : this.signIn();
  }

  /** Sends a stretch of the client's log. It never asks the user to sign in. */
  postClient_events(record: { events: unknown }): JQuery.jqXHR {
    return this.send('POST', 'client_events', record);
  }

  private send(type: string, path: string, fields: CallParameters): JQuery.jqXHR {
    const url = this.addressOf(path);
    const headers = { ...csrfHeader(url), ...(this.token && { Authorization: `Bearer ${this.token.access_token}` }) };
    const body =
      type === 'GET'
        ? { data: omitBy(fields, isUndefined) }
        : { data: JSON.stringify(fields), contentType: 'application/json' };
    return $.ajax({ url, type, headers, ...body });
  }

  /** Calls that are refused together wait for one sign-in. */
  private signIn(refusal: Refusal = {}): JQuery.Promise<unknown> {
    if (this.signingIn?.state() !== 'pending') this.signingIn = this.askUser(refusal);
    return this.signingIn;
  }

  private askUser(refusal: Refusal): JQuery.Promise<unknown> {
    const { delegate } = this;
    if (refusal.portal_source_uid && delegate.portalLogin) return delegate.portalLogin(refusal);
    if (refusal.openWindow && refusal.callback) {
      return delegate.federatedLogin(refusal.openWindow, refusal.callback, refusal);
    }
    return delegate.promptCredentials().then((username: string, password: unknown) =>
      this.send('POST', 'publisher_token', { username, password })
        .done((token) => {
          this.token = token;
        })
        .fail((reply) => delegate.fieldError(reply.responseJSON ?? {})),
    );
  }
}
