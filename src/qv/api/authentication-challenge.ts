import type { AuthWorkflow, SignInInstruction } from 'qv/api/api-error';
import type { RequestFields } from 'qv/api/network-operation';
import type { ProtectionSpace } from 'qv/api/protection-space';
import { EventSource, type EventType } from 'qv/events/event-source';
import type { Thenable } from 'qv/execution/thenable';

/** Something that can meet a challenge. It returns nothing for one that it cannot meet. */
export interface ChallengeHandler {
  handleChallenge(challenge: AuthenticationChallenge): Thenable | undefined;
}

type ChallengeFields = Pick<AuthenticationChallenge, 'sender' | 'error' | 'context' | 'origin' | 'data'>;

/** Something that has to happen before a request can go on: a sign-in, a token renewal, a portal session. */
export class AuthenticationChallenge extends EventSource {
  static readonly EVENT_CANCEL: EventType = 'cancel';

  /** The facade, or an API object. */
  sender?: ChallengeHandler;
  /** What the request failed with. */
  error?: unknown;
  /** The page to open, or further fields for a version-2 sign-in. */
  context?: string | RequestFields | null;
  /** The address whose loading completes the page. */
  origin?: string | null;
  data?: Partial<SignInInstruction & AuthWorkflow>;

  constructor(
    public protectionSpace: ProtectionSpace,
    fields: ChallengeFields = {},
  ) {
    super();
    Object.assign(this, fields);
  }

  cancel(): void {
    this.trigger(AuthenticationChallenge.EVENT_CANCEL);
  }
}
