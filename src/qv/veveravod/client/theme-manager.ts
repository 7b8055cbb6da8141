import { delay } from 'es-toolkit';
import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import type { Account } from 'qv/accounts/account';
import { THEME_LOCATIONS_KEY, ThemeFolder, themeKey } from 'qv/accounts/theme-store';
import type { User } from 'qv/accounts/user';
import type { ThemeAPI } from 'qv/api/theme-api';
import type { ArrayList } from 'qv/collections/array-list';
import { Environment } from 'qv/environment/environment';
import { EventSource, type EventType } from 'qv/events/event-source';
import { Theme } from 'qv/styles/theme';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';

const PARSE_RETRIES = 3;
const PARSE_RETRY_MS = 100;
const CONSTRUCTION_KEY = Symbol('getInstance');

const logger = getLogger('qv.veveravod.client.ThemeManager');

/** An account that has a theme, and a user who may download it. */
interface ThemeOwner {
  user: User;
  account: Account;
  uid: string;
}

/**
 * Holds the current theme and keeps the themes on the device in step with the accounts. Whatever goes wrong with an
 * account's theme, the default theme takes its place.
 */
export class ThemeManager extends EventSource {
  static readonly DARK_THEME = 'black';
  static readonly LIGHT_THEME = 'white';
  static readonly ORLANI_THEME_URLS = THEME_LOCATIONS_KEY;
  static readonly NEW_THEME_DOWNLOADED: EventType<[account: Account]> = 'NEW_THEME_DOWNLOADED';

  private static instance?: ThemeManager;

  /** Handed over by the start-up, since the server API depends on this class. */
  themeAPI?: Pick<typeof ThemeAPI, 'download'>;

  private current?: Theme;
  private defaultTheme?: Promise<Theme>;
  private readonly downloads = new Map<string, Promise<Theme>>();
  /** The refreshes so far, which run one after the other. */
  private refreshed: Promise<void> = Promise.resolve();

  /** Use `getInstance`. */
  constructor(key?: symbol) {
    super();
    if (key !== CONSTRUCTION_KEY)
      throw new Error('This class cannot be instantiated manually.  Use static getInstance()');
  }

  static getInstance(): ThemeManager {
    ThemeManager.instance ??= new ThemeManager(CONSTRUCTION_KEY);
    return ThemeManager.instance;
  }

  static isLightTheme(): boolean {
    return ThemeManager.getInstance().theme?.skin === ThemeManager.LIGHT_THEME;
  }

  /** Absent until the start-up has set one. Setting it puts its skin, or the developer's, on the page. */
  get theme(): Theme | undefined {
    return this.current;
  }

  set theme(theme: Theme | undefined) {
    if (theme) applySkin(theme);
    this.current = theme;
  }

  /** A server's theme, once any download of it has ended; without arguments, the default theme. */
  async getTheme(serverURL?: string | null, uid?: string | null): Promise<Theme> {
    logger.debug(`Load theme for: ${serverURL}: ${uid}`);
    if (!serverURL || serverURL.startsWith('/') || !uid || typeof uid !== 'string') return this.getDefaultTheme();
    await this.refreshed;
    return this.downloads.get(themeKey(serverURL, uid)) ?? this.load(new ThemeFolder(serverURL, uid));
  }

  /** A theme's logo as a data URL. Rejects when it has none, as the default theme has not. */
  async getThemeImage(theme = this.current): Promise<string> {
    if (!theme?.serverURL || !theme.uid) throw new Error('The default theme has no logo');
    return new ThemeFolder(theme.serverURL, theme.uid).readLogo();
  }

  /** Downloads the themes that the users' accounts lack, and removes those that no account needs. */
  refresh(users: ArrayList<User>): void {
    this.refreshed = this.refreshed
      .then(() => this.reconcile(users))
      .catch((error) => logger.error('Failed to refresh themes', error));
  }

  private getDefaultTheme(): Promise<Theme> {
    this.defaultTheme ??= fetchDefaultTheme().catch((error) => {
      this.defaultTheme = undefined;
      throw error;
    });
    return this.defaultTheme;
  }

  private async load(folder: ThemeFolder): Promise<Theme> {
    try {
      if (!(await folder.holdsTheme())) throw new Error('The theme is not on the device');
      const theme = await folder.read();
      if (theme) return theme;
      logger.warn(`Failed to parse theme for: ${folder.key}`);
      logger.info('Cleanup corrupt theme so that it will be redownloaded from the Orlani Server');
      await folder.clear();
    } catch (reason) {
      logger.warn(`Failed to load theme for: ${folder.key}`, reason);
    }
    return this.getDefaultTheme();
  }

  private async reconcile(users: ArrayList<User>): Promise<void> {
    const stored = await ThemeFolder.list();
    const missing = themeOwners(users);
    for (const folder of stored) {
      const isNeeded = missing.has(folder.key);
      // An unpacking that was cut short leaves a folder without the theme.
      if (isNeeded && (await folder.holdsTheme())) missing.delete(folder.key);
      // The browser host sees one account at a time, so it cannot know that the others' themes are unused.
      if (isNeeded || Environment.isChrome()) continue;
      logger.info(`Old theme being removed for ${folder.key}`);
      await folder.remove();
    }
    for (const [key, owner] of missing) {
      if (this.downloads.has(key) || !owner.account.themeDownloadURI) continue;
      const download = this.add(owner);
      const forget = () => this.downloads.delete(key);
      this.downloads.set(key, download);
      download.then(forget, forget);
    }
  }

  private async add({ user, account, uid }: ThemeOwner): Promise<Theme> {
    const folder = new ThemeFolder(user.serverURL, uid);
    const label = `${account.organization?.title ?? ''}: ${uid}`;
    logger.info(`New theme being added for: ${label}`);
    try {
      if (!this.themeAPI) throw new Error('The theme manager was given no server API');
      const archive = await this.themeAPI.download(user, account);
      logger.debug(`Theme downloaded for: ${label}`);
      await folder.unpack(archive, label);
      const theme = await readUnpacked(folder);
      if (!theme) return this.getDefaultTheme();
      logger.debug(`Theme validated for: ${folder.key}`);
      this.trigger(ThemeManager.NEW_THEME_DOWNLOADED, account);
      return theme;
    } catch (reason) {
      logger.warn(`Failed to download theme for: ${label}`, reason);
      return this.getDefaultTheme();
    }
  }
}

function applySkin(theme: Theme): void {
  const override = DeveloperOptions.getInstance().theme;
  if (override) {
    theme.originalSkin ??= theme.skin;
    theme.skin = override;
  } else if (theme.originalSkin) {
    theme.skin = theme.originalSkin;
    delete theme.originalSkin;
  }
  const isDark = theme.skin === ThemeManager.DARK_THEME;
  if (!isDark) theme.skin = ThemeManager.LIGHT_THEME;
  document.body.classList.toggle('qv-theme-dark', isDark);
  document.body.classList.toggle('qv-theme-light', !isDark);
}

async function fetchDefaultTheme(): Promise<Theme> {
  logger.debug('Loading default theme');
  const file = Environment.isHostedOnES ? 'themes/defaultESWebTheme.json' : 'themes/defaultTheme.json';
  const theme = new Theme();
  theme.readExternal(await $.getJSON(file));
  return theme;
}

/** The first owner of each theme that the users' accounts name, by `themeKey`. */
function themeOwners(users: ArrayList<User>): Map<string, ThemeOwner> {
  const owners = new Map<string, ThemeOwner>();
  for (const user of users.toArray()) {
    for (const account of user.accounts?.toArray() ?? []) {
      const uid = account.themeUID;
      const key = themeKey(user.serverURL, uid);
      if (uid && typeof uid === 'string' && !owners.has(key)) owners.set(key, { user, account, uid });
    }
  }
  return owners;
}

/** Some devices report an archive as unpacked before its files are whole, hence the retries. */
async function readUnpacked(folder: ThemeFolder): Promise<Theme | undefined> {
  for (let retry = 0; retry <= PARSE_RETRIES; retry++) {
    if (retry > 0) {
      await delay(PARSE_RETRY_MS);
      logger.debug(`Retry parse theme for: ${folder.key}...`);
    }
    const theme = await folder.read();
    if (theme) return theme;
    logger.warn(`Failed to parse theme for: ${folder.key}`);
  }
  logger.error(`Theme could not be parsed for: ${folder.key} after ${PARSE_RETRIES} attempts`);
  await folder.clear();
  return undefined;
}
