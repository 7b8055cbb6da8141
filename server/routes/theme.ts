/*
 * Serves the theme archive and the logo at fixed addresses and decides which accounts have a
 * theme. The download and both versions' user records share `hasTheme`, so the link to the archive
 * and the archive itself come and go together.
 */
import { authorize } from '../access';
import type { Account } from '../directory';
import { type Call, type Reply, refuse } from '../http';
import type { Route, Site } from '../site';
import { logo, themeArchive } from '../theme';

export const THEME_UID = 'harbor';
export const THEME_PATH = '/api/themes/harbor.zip';
export const LOGO_PATH = '/api/themes/harbor.png';

/** Whether the account's theme is on offer. */
export function hasTheme(site: Site, account: Account): boolean {
  return account.themed === true && site.switches.theme !== 'none';
}

function downloadTheme(call: Call, site: Site): Reply {
  const { user } = authorize(call, site);
  if (!user.accounts.some((account) => hasTheme(site, account))) refuse(404, 'not_found', 'No such theme.');
  // A "corrupt" theme gets this far because `hasTheme` turns down only "none".
  const body = themeArchive(site.switches.theme === 'corrupt');
  return { status: 200, headers: { 'Content-Type': 'application/zip' }, body };
}

/** The theme's files, to which the profiles of both API versions link. */
export const THEME_ROUTES: Route[] = [
  { methods: ['GET'], path: THEME_PATH, answer: downloadTheme },
  {
    methods: ['GET'],
    path: LOGO_PATH,
    answer: () => ({ status: 200, headers: { 'Content-Type': 'image/png' }, body: logo() }),
  },
];
