/*
 * Exercises themes from download to removal, with a test server, stored theme folders and a disk
 * that can be made to fail. A change of users starts the download of an account's theme,
 * getTheme() returns it or the default, and the folder goes when the account does. The default is
 * compared by identity with toBe(), so a fallback is told apart from an equal copy. Tests
 * therefore fetch it first and keep it.
 */
import { setProperties } from 'platform/set-properties';
import { AccountManager } from 'qv/accounts/account-manager';
import { ThemeFolder } from 'qv/accounts/theme-store';
import { Theme } from 'qv/styles/theme';
import { FileUtil } from 'qv/utils/file-util';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import { signInAs, useAccounts } from 'support/accounts';
import { withFailingDisk } from 'support/failing-disk';
import { useQuota } from 'support/quota';
import { countRequests, startServer } from 'support/server';
import { expect, onTestFinished, test, vi } from 'vitest';

useAccounts();

const themes = ThemeManager.getInstance();

test('a palette is found by its id, its successor or the default', async () => {
  const theme: Theme = setProperties(new Theme(), await themes.getTheme(), { chartPaletteUpgradeMap: { old: '2' } });
  // No id gives "Neutral", "old" is mapped to palette 2, and an unknown id gives the default.
  // "constructor" is a name that plain objects inherit, so a lookup that does not ask for own
  // entries would find a function there.
  const names = [undefined, 'old', 'unknown', 'constructor'].map((id) => theme.getChartPaletteById(id)?.name);
  expect(names).toEqual(['Neutral', 'Berry Bright', 'Orlani', 'Orlani']);
});

test("the developer's skin gives way to the theme's own, however often it was applied", async () => {
  const theme = await themes.getTheme();
  const options = DeveloperOptions.getInstance();
  options.theme = ThemeManager.DARK_THEME;
  // The theme is applied twice under the developer's skin. If the skin were then remembered as the
  // theme's own, it would stay after the option is cleared.
  themes.theme = theme;
  themes.theme = theme;
  expect(document.body.className).toBe('qv-theme-dark');
  options.theme = null;
  themes.theme = theme;
  expect([document.body.className, ThemeManager.isLightTheme()]).toEqual(['qv-theme-light', true]);
});

test.each([1, 2] as const)("version %i: an account's theme is downloaded once, and leaves with it", async (version) => {
  const server = await startServer();
  const announced = vi.fn();
  themes.on(ThemeManager.NEW_THEME_DOWNLOADED, announced);
  onTestFinished(() => void themes.off(ThemeManager.NEW_THEME_DOWNLOADED));
  const { user, account } = await signInAs(server, version);
  AccountManager.getInstance().userChange();

  const theme = await themes.getTheme(user.serverURL, account.themeUID);
  expect(theme).toMatchObject({ uid: 'harbor', palette: { dataColor: '#14A39A' } });
  // decode() rejects if the data is not a usable image, so this checks more than that some address
  // came back.
  const logo = setProperties(new Image(), { src: await themes.getThemeImage(theme) });
  await logo.decode();
  expect(announced).toHaveBeenCalledExactlyOnceWith(expect.anything(), account);

  // The change of users is announced again, but the stored theme has to serve, so the server still
  // sees one request.
  AccountManager.getInstance().userChange();
  expect(await themes.getTheme(user.serverURL, account.themeUID)).toEqual(theme);
  expect(await countRequests(server, /themes/)).toBe(1);

  // The path is kept from before the removal. The same theme must get a different folder
  // afterwards, so that nothing still using the old path can meet the new one.
  const { path } = new ThemeFolder(user.serverURL, 'harbor');
  AccountManager.getInstance().removeAccount(user);
  expect(await themes.getTheme(user.serverURL, 'other')).toBe(await themes.getTheme());
  expect(await ThemeFolder.list()).toEqual([]);
  expect(new ThemeFolder(user.serverURL, 'harbor').path).not.toBe(path);
});

test('a corrupt theme, downloaded or stored, is removed and the default stands in', async () => {
  const server = await startServer();
  await server.set({ theme: 'corrupt' });
  const { user } = await signInAs(server);
  const fallback = await themes.getTheme();
  expect(await themes.getTheme(user.serverURL, 'harbor')).toBe(fallback);
  expect(await ThemeFolder.list()).toEqual([]);

  const file = await (await fetch('/themes/defaultTheme.json')).text();
  // Each text spoils one thing in a good theme: no content at all, a word, a number or nothing in
  // place of a colour, and an id that is no number. replace() changes only the first place it
  // finds.
  for (const unusable of [
    '{}',
    file.replace('#3d95ec', 'sky'),
    file.replace('"#3d95ec"', '7'),
    file.replace('#70728D', ''),
    file.replace('"4"', '"x"'),
  ]) {
    await FileUtil.write(`${new ThemeFolder(user.serverURL, 'harbor').path}/theme.json`, undefined, unusable);
    expect(await themes.getTheme(user.serverURL, 'harbor')).toBe(fallback);
    expect(await ThemeFolder.list()).toEqual([]);
  }
  // The default theme brings no logo, and asking for one is answered with a rejection.
  await expect(themes.getThemeImage(fallback)).rejects.toThrow('no logo');
});

test('a theme whose unpacking was cut short is fetched again', async () => {
  const server = await startServer();
  // The folder holds a logo but no theme.json, as when unpacking stops between two files. It must
  // not pass for a finished theme.
  await FileUtil.write(`${new ThemeFolder(server.url[2], 'harbor').path}/logo@2x.png`, undefined, 'logo');
  await signInAs(server);
  expect(await themes.getTheme(server.url[2], 'harbor')).toMatchObject({ uid: 'harbor' });
});

test('without room for a theme the default stands in, until there is room', async () => {
  const server = await startServer();
  const quota = useQuota();
  const { user } = await signInAs(server);
  const fallback = await themes.getTheme();
  const tryAgain = () => {
    AccountManager.getInstance().userChange();
    return themes.getTheme(user.serverURL, 'harbor');
  };
  expect(await themes.getTheme(user.serverURL, 'harbor')).toBe(fallback);
  // Storage has not been granted yet, so the download must not even begin.
  expect(await countRequests(server, /themes/)).toBe(0);

  quota.isGranted = true;
  let theme = fallback;
  // One more write is allowed in each round, so the disk fills up at every step of storing in
  // turn. After each failure the default has to stand in, and the first round that never meets a
  // full disk must give the real theme, in spite of what the earlier ones left behind.
  for (let allowed = 0; theme === fallback; allowed++) {
    const wasFull = await withFailingDisk('full', allowed, async () => {
      theme = await tryAgain();
    });
    expect(theme === fallback, `after ${allowed} writes`).toBe(wasFull);
  }
  // The logo is read last to show that the folder is complete and not just its theme.json.
  expect(await themes.getThemeImage(theme)).toMatch(/^data:/);
});
