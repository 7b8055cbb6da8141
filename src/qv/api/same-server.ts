import { URL } from 'qv/api/url';

/** False only if both name a server, and not the same one. Links and pages spell an address in different ways. */
export function isSameServer(first: { serverURL?: string }, second: { serverURL?: string }): boolean {
  const keyOf = (address: string) => new URL(address).key.replace(/\/$/, '');
  return !first.serverURL || !second.serverURL || keyOf(first.serverURL) === keyOf(second.serverURL);
}
