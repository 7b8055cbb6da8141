/** The ways in which a company's server can differ or misbehave. Set from code only. */
export interface Switches {
  /** What stands in front of the whole API until the user has passed it once. */
  gate: 'none' | 'form' | 'basic' | 'workflow';
  /** The verdict on every device. A wipe is over once a device has confirmed it. */
  device: 'allowed' | 'locked' | 'blocked' | 'wipe';
  /** Version 2: the uid of an account that has blocked every device. */
  blockedAccount: string | null;
  /** The passcode policy of every account. */
  passcode: { status: 'disabled' | 'offline' | 'enabled'; length: number } | null;
  /** How many of the next listings and downloads are accepted as jobs (202) instead of being answered. */
  jobs: number;
  /** How a document's bytes are sent. "held" stops halfway until the switch is moved; "cut" hangs up there. */
  downloads: 'normal' | 'slow' | 'held' | 'cut';
  /**
   * Leads from folders and files to addresses of their own, on another host if there is an `origin`. Only a token in the form
   * or the query counts; strangers are refused, told so with status 200, led to the sign-in page, be it on the host `login`,
   * or treated alike, as by a server that has moved.
   */
  redirects: {
    status: number;
    strangers: 'refused' | 'told' | 'signIn' | 'alike';
    origin?: string;
    login?: string;
  } | null;
  /** The theme archive of accounts that have one. */
  theme: 'valid' | 'corrupt' | 'none';
  /** Whether a browser's session cookie can be exchanged for tokens. */
  cookieGrant: boolean;
  /** Version 2: a notice attached to the next successful answer. */
  alert: { title?: string; message?: string } | null;
  /** Version 1: listings and downloads first answer with a task id. */
  taskIds: boolean;
  /** Version 1: each portal wants a sign-in of its own. */
  portalSessions: boolean;
  /** Version 1: the description announces Bearer tokens. */
  bearer: boolean;
}

/** A server that behaves. */
export const DEFAULT_SWITCHES: Readonly<Switches> = {
  gate: 'none',
  device: 'allowed',
  blockedAccount: null,
  passcode: null,
  jobs: 0,
  downloads: 'normal',
  redirects: null,
  theme: 'valid',
  cookieGrant: true,
  alert: null,
  taskIds: false,
  portalSessions: false,
  bearer: false,
};
