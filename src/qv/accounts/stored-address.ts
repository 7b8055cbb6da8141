import { AccountManager } from 'qv/accounts/account-manager';
import { isSameServer } from 'qv/api/same-server';
import { resolveAddress, withoutTrailingSlash } from 'qv/utils/addresses';

/**
 * The one spelling of a server's address under which its users and their documents are stored. A server with users keeps
 * theirs, which a hosting page may have spelled in its own way.
 */
export function storedAddress(serverURL: string): string {
  const users = AccountManager.getInstance().users.toArray();
  const neighbour = users.find((user) => user.serverURL && isSameServer(user, { serverURL }));
  if (neighbour) return neighbour.serverURL;
  const address = resolveAddress(serverURL);
  return address ? withoutTrailingSlash(address.origin + address.pathname) : serverURL;
}
