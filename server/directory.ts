import { createHash, timingSafeEqual } from 'node:crypto';

/** An organization as its members see it. */
export interface Account {
  uid: string;
  title: string;
  /** The uid of a portal that it may not use. */
  barredFrom?: string;
  /** Whether it has a theme of its own. */
  themed?: boolean;
}

export interface User {
  /** Also the name to sign in with. */
  uid: string;
  givenName: string;
  familyName: string;
  email: string;
  accounts: Account[];
}

const HARBOR: Account = { uid: 'harbor', title: 'Harbor Trading', themed: true };
const JUNIPER: Account = { uid: 'juniper', title: 'Juniper Labs', barredFrom: 'pharma' };

/** The people who can sign in. They share one password, and each has an organization of their own. */
export class Directory {
  readonly accounts = [HARBOR, JUNIPER];
  readonly users: User[] = [
    { uid: 'alex', givenName: 'Alex', familyName: 'Morgan', email: 'alex@harbor.example', accounts: [HARBOR] },
    { uid: 'sam', givenName: 'Sam', familyName: 'Okafor', email: 'sam@juniper.example', accounts: [JUNIPER] },
  ];

  constructor(readonly password: string) {}

  /** The user with that name or e-mail address, if the password is right. */
  verify(name: string, password: string): User | undefined {
    if (!sameSecret(password, this.password)) return undefined;
    return this.users.find(({ uid, email }) => [uid, email].includes(name.trim().toLowerCase()));
  }
}

/** Compares two secrets in a time that says nothing about either. */
export function sameSecret(given: string, expected: string): boolean {
  const digest = (text: string) => createHash('sha256').update(text).digest();
  return timingSafeEqual(digest(given), digest(expected));
}
