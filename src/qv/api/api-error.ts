import { HttpError } from 'qv/api/http-error';
import { parseJsonBody } from 'qv/utils/json-body';

/** The body of a server's error answer. */
export interface ErrorBody {
  error: string;
  error_description: string;
  /** Why a grant was refused. Version 2 calls it `reason`. */
  error_reason: string;
  reason: string;
  message: string;
  /** Whose documents have to leave the device. */
  user_uid: string;
  account_uid: string;
}

/** A server's request to sign in at `openWindow`; in the browser host that page calls the global `callback`. */
export interface SignInInstruction {
  openWindow: string;
  callback: string;
}

/** A server's request to authenticate in the system browser. A link back into the app ends it. */
export interface AuthWorkflow {
  location: string;
  auth_workflow_uid: string;
  realm?: string;
}

/** The description with which version 1 marks a blocked device. */
export const INVALID_DEVICE = 'Invalid Device';

/** A failure that has a meaning in the server API, told by its `code`. */
export class APIError {
  static readonly ACCESS_DENIED = 'access_denied';
  static readonly INVALID_ACCOUNT = 'invalid_account';
  static readonly DEVICE_WIPE = 'device_wipe';
  static readonly DEVICE_LOCKED = 'device_locked';
  static readonly DEVICE_BLOCKED = 'device_blocked';
  static readonly INVALID_CLIENT = 'invalid_client';
  static readonly INVALID_PORTAL_SESSION = 'invalid_portal_session';
  static readonly INVALID_TOKEN = 'invalid_token';
  static readonly INVALID_GRANT = 'invalid_grant';
  /** The answer was a page that the user has to see. */
  static readonly WEB_VIEW = 'WEB_VIEW';
  /** The server is still working on the request; ask again later. */
  static readonly JOB = 'job';
  static readonly REPORT_RECALLED = 'report_recalled';
  static readonly AUTH_SSO = 'AUTH_SSO';
  static readonly AUTH_WORKFLOW = 'AUTH_WORKFLOW';

  description?: string;
  /** The page to show, or the workflow to run. */
  context?: string | Partial<AuthWorkflow>;
  /** The address whose loading shows that the sign-in is over. */
  origin?: string;
  /** The server's instruction, or the fields of the download that was interrupted. */
  data?: object;

  constructor(
    public code?: string,
    details: Pick<APIError, 'context' | 'origin' | 'data'> = {},
  ) {
    Object.assign(this, details);
  }

  /** Takes code and description from a JSON error body. Any other text gives the empty code. */
  parseJson(text: string | null | undefined): void {
    if (!text) return;
    const { error, error_description, error_reason } = parseJsonBody<ErrorBody>(text) ?? { error: '' };
    this.code = error;
    this.description = error_description;
    if (error !== APIError.INVALID_GRANT) return;
    if (error_description === 'device is locked' || error_reason === 'disabled') this.code = APIError.DEVICE_LOCKED;
    else if (error_description === INVALID_DEVICE || error_reason === 'revoked') this.code = APIError.DEVICE_BLOCKED;
  }

  /** Failures are logged, and the log can be mailed, so both printed forms leave out addresses and fields. */
  toString(): string {
    return `API error ${this.code}`;
  }

  toJSON(): string {
    return this.toString();
  }
}

/** The JSON body of a server's refusal, if the failure is one. */
export function errorBodyOf(failure: unknown): Partial<ErrorBody> | undefined {
  return failure instanceof HttpError ? parseJsonBody<ErrorBody>(failure.getResponseText()) : undefined;
}

/** The API error that a refused request's body states. Any other failure gives one without a code. */
export function apiErrorIn(failure: unknown): APIError {
  const error = new APIError();
  if (failure instanceof HttpError) error.parseJson(failure.getResponseText());
  return error;
}

/** Whether a server refused a document because it has been recalled. */
export function isRecall(failure: unknown): boolean {
  return apiErrorIn(failure).code === APIError.REPORT_RECALLED;
}
