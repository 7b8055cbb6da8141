import { randomBytes } from 'node:crypto';
import { Catalog } from './catalog';
import { type Account, Directory, type User } from './directory';
import type { Call, Reply } from './http';
import { DEFAULT_SWITCHES, type Switches } from './switches';
import { Tickets } from './tickets';

const MINUTE_MS = 60_000;

/** Where version 1 lives. Version 2 takes the root, because its links carry no path. */
export const V1 = '/v1';

export interface SiteOptions {
  /** Everybody's password; generated when absent. */
  password?: string;
  /** A path in front of every route, so that several servers can share an origin. */
  base?: string;
  /** The OAuth client that may ask for tokens. */
  clientID?: string;
  clientSecret?: string;
  /** The product's web domain, which names the app in an account's permissions. */
  productDomain?: string;
}

/** One user on one device: what a pair of tokens stands for. */
export interface Grant {
  user: User;
  deviceUID: string;
  /** The refresh token that the pair replaces. */
  predecessor?: string;
}

/** One address that the server answers. */
export interface Route {
  methods: string[];
  /** The path below the base, with a ":name" for each parameter. */
  path: string;
  /** Reachable without passing the gate, as the gate's own pages must be. */
  ungated?: boolean;
  /** Answers the call, or returns undefined to leave it to a later route of the same path. */
  answer(call: Call, site: Site): Reply | undefined | Promise<Reply | undefined>;
}

/** The whole state of one server, which its routes share. */
export class Site {
  readonly base: string;
  readonly client: { id: string; secret: string };
  readonly productDomain: string;
  readonly directory: Directory;
  readonly catalog = new Catalog();
  readonly switches: Switches = { ...DEFAULT_SWITCHES };

  readonly codes = new Tickets<User>(MINUTE_MS);
  readonly accessTokens = new Tickets<Grant>(30 * MINUTE_MS);
  readonly refreshTokens = new Tickets<Grant>();
  readonly browserSessions = new Tickets<User>();
  readonly gatePasses = new Tickets<User>();
  readonly workflows = new Tickets<true>(30 * MINUTE_MS);
  readonly invitations = new Tickets<Account>();
  readonly tasks = new Tickets<{ reply: Reply; readyAt: number }>(MINUTE_MS);
  /** What lies at an address of its own, until it is fetched. */
  readonly moved = new Tickets<Reply>(MINUTE_MS);
  /** The publishing side's uploads. */
  readonly sourceFiles = new Tickets<File>(30 * MINUTE_MS);

  /** The title of each registered device, by `deviceKey`. */
  readonly deviceTitles = new Map<string, string>();
  /** The portals that each user has signed in to, as "user/portal". */
  readonly portalSessions = new Set<string>();
  /** The usage events and client logs received so far. */
  readonly events: unknown[] = [];

  constructor(options: SiteOptions) {
    this.base = options.base ?? '';
    this.client = { id: options.clientID || 'orlani', secret: options.clientSecret ?? '' };
    this.productDomain = options.productDomain || 'orlani.example';
    this.directory = new Directory(options.password || randomBytes(6).toString('hex'));
  }
}

/** Names a user's device. */
export function deviceKey({ user, deviceUID }: Grant): string {
  return `${user.uid}/${deviceUID}`;
}
