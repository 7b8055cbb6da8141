import type { IncomingMessage, ServerResponse } from 'node:http';
import { passGate } from './access';
import type { Folder, Portal, Publication } from './catalog';
import { type Call, json, matchPath, Refusal, type Reply, readCall, refuse, send } from './http';
import { ROUTES } from './routes';
import { type Route, Site, type SiteOptions } from './site';
import type { Switches } from './switches';

const KEPT_REQUESTS = 1000;

/** A request that the server has answered. The path is below the base and has no query. */
export interface AnsweredRequest {
  method: string;
  path: string;
  status: number;
}

interface RouteMatch {
  route: Route;
  parameters: Record<string, string>;
}

/**
 * A stand-in for a company's analytics server, speaking both API versions. It shares an HTTP server, and so an origin,
 * with the app. Its other methods do what the server's administrator could do; no request can reach them.
 */
export class AnalyticsServer {
  readonly site: Site;
  private answered: AnsweredRequest[] = [];

  constructor(options: SiteOptions = {}) {
    this.site = new Site(options);
  }

  /** Answers the requests that are the server's, and leaves the others to `next`. */
  readonly middleware = (request: IncomingMessage, response: ServerResponse, next: () => void): void => {
    const [fullPath] = (request.url ?? '').split('?');
    const path = fullPath.startsWith(this.site.base) ? fullPath.slice(this.site.base.length) : '';
    const matches = ROUTES.flatMap((route) => {
      const parameters = matchPath(route.path, path);
      return parameters ? [{ route, parameters }] : [];
    });
    if (matches.length === 0) {
      next();
      return;
    }
    this.answer(request, matches).then((reply) => {
      this.answered = [
        ...this.answered.slice(-KEPT_REQUESTS),
        { method: request.method ?? '', path, status: reply.status },
      ];
      return send(response, reply);
    });
  };

  /** Changes how the server behaves. Setting the gate makes everybody pass it anew. */
  set(switches: Partial<Switches>): void {
    Object.assign(this.site.switches, switches);
    if (switches.gate) this.site.gatePasses.revokeAll();
  }

  /** Ends every access token, as time would. */
  expireTokens(): void {
    this.site.accessTokens.revokeAll();
  }

  /** Ends the refresh tokens too, so that everybody has to sign in again. */
  revokeTokens(): void {
    this.expireTokens();
    this.site.refreshTokens.revokeAll();
  }

  /** Tokens for a user, as if they had signed in on a new device. */
  issueTokens(userUID: string): { accessToken: string; refreshToken: string } {
    const grant = { user: named(this.site.directory.users, userUID), deviceUID: '' };
    return { accessToken: this.site.accessTokens.issue(grant), refreshToken: this.site.refreshTokens.issue(grant) };
  }

  /** Makes an invitation to an account and returns its uid. */
  invite(accountUID: string): string {
    return this.site.invitations.issue(named(this.site.directory.accounts, accountUID));
  }

  /** Takes an account away from a user. */
  dismiss(userUID: string, accountUID: string): void {
    const user = named(this.site.directory.users, userUID);
    user.accounts = user.accounts.filter(({ uid }) => uid !== accountUID);
  }

  /** Adds a portal, or replaces the one with its uid. */
  putPortal(portal: Portal): void {
    this.site.catalog.portals.set(portal.uid, portal);
  }

  /** Adds a folder, or replaces the portal's one with its uid. */
  putFolder(folder: Folder): void {
    this.site.catalog.folders.set(`${folder.portal}/${folder.uid}`, folder);
  }

  /** Adds a document. */
  publish(publication: Publication): void {
    this.site.catalog.publish(publication);
  }

  /** Publishes a new version of a document, which also ends its recall. Takes up to a second. */
  revise(uid: string, changes?: Partial<Publication>): Promise<void> {
    return this.site.catalog.revise(uid, changes);
  }

  /** Withdraws every version of a document, also from the devices that hold one. */
  recall(uid: string): void {
    this.site.catalog.require(uid).recalled = true;
  }

  /** Takes a document out of its folder. */
  unpublish(uid: string): void {
    this.site.catalog.documents.delete(uid);
  }

  /** The latest requests, oldest first. */
  requests(): AnsweredRequest[] {
    return this.answered;
  }

  /** The usage events and client logs received so far. */
  events(): unknown[] {
    return this.site.events;
  }

  private async answer(request: IncomingMessage, matches: RouteMatch[]): Promise<Reply> {
    try {
      const call = await readCall(request);
      const gateHeaders = matches.some(({ route }) => route.ungated) ? {} : passGate(call, this.site);
      const reply = await this.firstReply(call, matches);
      return { ...reply, headers: { ...gateHeaders, ...reply.headers } };
    } catch (error) {
      if (error instanceof Refusal) return error.reply;
      if (error instanceof URIError) return json({ error: 'invalid_request' }, 400);
      console.error(error);
      return json({ error: 'server_error' }, 500);
    }
  }

  private async firstReply(call: Call, matches: RouteMatch[]): Promise<Reply> {
    for (const { route, parameters } of matches) {
      if (!route.methods.includes(call.method)) continue;
      for (const [name, value] of Object.entries(parameters)) call.fields.set(name, decodeURIComponent(value));
      const reply = await route.answer(call, this.site);
      if (reply) return reply;
    }
    return refuse(405, 'invalid_request', `${call.method} is not answered here.`);
  }
}

function named<T extends { uid: string }>(records: T[], uid: string): T {
  const record = records.find((candidate) => candidate.uid === uid);
  if (!record) throw new Error(`The server knows no "${uid}"`);
  return record;
}
