import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { API } from 'qv/api/api';
import type { AuthenticationChallenge, ChallengeHandler } from 'qv/api/authentication-challenge';
import { ArrayList } from 'qv/collections/array-list';
import { rejected } from 'qv/execution/settled';
import { observe, type Thenable } from 'qv/execution/thenable';

const logger = getLogger('qv.api.AuthenticationDelegate');

interface ChallengeEntry {
  challenge: AuthenticationChallenge;
  /** Shared by every request that waits for this protection space. */
  outcome: JQuery.Deferred<unknown>;
}

/** Queues challenges, so that one sign-in page is open at a time and all requests of a user wait for the same one. */
export class AuthenticationDelegate {
  readonly _challenges = new ArrayList<ChallengeEntry>();
  _activeChallengeEntry: ChallengeEntry | null = null;

  /** A request may fail before there are texts to ask the user with. No challenge is answered until they are loaded. */
  constructor(private readonly texts?: Thenable) {}

  /** Settles with the challenge, or with the queued one for the same protection space. */
  handleChallenge(challenge: AuthenticationChallenge): JQuery.Promise<unknown> {
    logger.debug('handleChallenge for protection');
    const { protectionSpace } = challenge;
    let entry = this._challenges.toArray().find((queued) => queued.challenge.protectionSpace.equals(protectionSpace));
    if (!entry) {
      entry = { challenge, outcome: $.Deferred() };
      this._challenges.addItem(entry);
      this.answerNext();
    }
    return entry.outcome.promise();
  }

  /** The active challenge has been met outside its page. */
  challengeDone(): void {
    if (this._activeChallengeEntry) this.succeed(this._activeChallengeEntry);
  }

  /** Fails the active challenge. */
  _challengeFailHandler(error?: unknown): void {
    if (this._activeChallengeEntry) this.fail(this._activeChallengeEntry, error);
  }

  private answerNext(): void {
    const entry = this._challenges.getItemAt(0);
    if (this._activeChallengeEntry || !entry) return;
    logger.debug('handleChallengeNow');
    this._activeChallengeEntry = entry;
    observe(this.answer(entry.challenge), {
      resolved: (value) => this.succeed(entry, value),
      rejected: (error) => this.fail(entry, error),
    });
  }

  private async answer(challenge: AuthenticationChallenge): Promise<unknown> {
    await this.texts;
    return handlerOf(challenge)?.handleChallenge(challenge) ?? rejected();
  }

  private succeed(entry: ChallengeEntry, value?: unknown): void {
    this.finish(entry, 'Auth Challenge handled', () => entry.outcome.resolve(value));
  }

  private fail(entry: ChallengeEntry, error: unknown): void {
    this.finish(entry, 'Auth Challenge failed', () => entry.outcome.reject(error));
  }

  private finish(entry: ChallengeEntry, message: string, settle: () => void): void {
    // A page may still answer after its challenge has been ended from outside.
    if (entry !== this._activeChallengeEntry) return;
    logger.debug(message);
    this._challenges.removeItemAt(0);
    this._activeChallengeEntry = null;
    settle();
    this.answerNext();
  }
}

function handlerOf({ sender, protectionSpace: { user } }: AuthenticationChallenge): ChallengeHandler | undefined {
  return sender === API ? API : user && API.apiForAccount(user);
}
