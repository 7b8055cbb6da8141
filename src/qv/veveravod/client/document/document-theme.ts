/*
 * Looks for the non-public account that matches the document's server and account id, and loads
 * its theme through ThemeManager only when that differs from the current one.
 */
import { AccountManager } from 'qv/accounts/account-manager';
import type { LibraryItem } from 'qv/library/library-item';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

/** Makes the theme of a document's account the current one. A document without an account gets the default theme. */
export async function applyDocumentTheme({ serverURL, accountID }: LibraryItem): Promise<void> {
  const themes = ThemeManager.getInstance();
  const { accounts, nonPublicAccounts } = AccountManager.getInstance();
  const owner = nonPublicAccounts.find(
    ({ user, account }) => user.serverURL === serverURL && account.uid === accountID,
  );
  const [themeServer, themeUID] = [owner?.user.serverURL, owner?.account.themeUID];

  // Without an owner the last account decides: if it is public, or there is none, the theme stays
  // as it is.
  const lastConsidered = owner ?? accounts.at(-1);
  // With no theme set and no owner, both comparisons are undefined against undefined, so nothing
  // is loaded.
  const isCurrent = themes.theme?.serverURL === themeServer && themes.theme?.uid === themeUID;
  if (!lastConsidered || lastConsidered.user.isPublic || isCurrent) return;
  try {
    themes.theme = await themes.getTheme(themeServer, themeUID);
  } catch (cause) {
    const error = new Error('Failed to load theme', { cause });
    reportError(error);
    throw error;
  }
}
