import { randomBytes } from 'node:crypto';

/** Unguessable texts that stand for a value for some time: tokens, codes, cookies, invitations, task ids. */
export class Tickets<T> {
  private readonly issued = new Map<string, { value: T; expiresAt: number }>();

  constructor(readonly lifetimeMs = Number.POSITIVE_INFINITY) {}

  issue(value: T): string {
    const ticket = randomBytes(18).toString('hex');
    this.issued.set(ticket, { value, expiresAt: Date.now() + this.lifetimeMs });
    return ticket;
  }

  /** What the ticket stands for, unless it is unknown or has expired. */
  check(ticket: string | null | undefined): T | undefined {
    const entry = this.issued.get(ticket ?? '');
    return entry && Date.now() < entry.expiresAt ? entry.value : undefined;
  }

  /** Like `check`, and the ticket is used up. */
  redeem(ticket: string | null | undefined): T | undefined {
    const value = this.check(ticket);
    this.issued.delete(ticket ?? '');
    return value;
  }

  revokeAll(): void {
    this.issued.clear();
  }
}
