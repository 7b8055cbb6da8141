import { requirePlugin } from 'platform/native';
import type { BrowserPage } from 'platform/native/in-app-browser';
import { AccountManager } from 'qv/accounts/account-manager';
import { confirmDeletion } from 'qv/accounts/confirm-deletion';
import { AccountAPI } from 'qv/api/account-api';
import { Configuration } from 'qv/veveravod/client/configuration';

const API_SCHEME = 'orlani-api://';
const CLOSE = 'view/close';
const REMOVE_ACCOUNT = 'actionsheet/show';
/** Gives a closing window the time to go. */
const REOPEN_DELAY_MS = 100;

/** Shows a white-label build's own pages, and does what they ask by going to "orlani-api" addresses. */
export class CobrandManager {
  static readonly ASSETS_PATH = 'login/en.lproj/WhiteLabel';

  private static instance?: CobrandManager;

  private page?: BrowserPage;

  static getInstance(): CobrandManager {
    CobrandManager.instance ??= new CobrandManager();
    return CobrandManager.instance;
  }

  /** Does nothing unless this is a white-label build and nobody is signed in. */
  launchHomeScreen(): void {
    const isWhiteLabel = Configuration.getInstance().json?.OrlaniEnableSimplifiedManager;
    if (!isWhiteLabel || AccountManager.getInstance().users.length > 0) return;
    this.open('home.html', (request) => {
      this.page?.close();
      if (request === CLOSE) this.returnHome();
      else this.signIn();
    });
  }

  launchAccountScreen(): void {
    this.open('account.html', (request) => {
      if (request !== REMOVE_ACCOUNT && request !== CLOSE) return;
      this.page?.close();
      if (request === REMOVE_ACCOUNT) this.removeAccount();
    });
  }

  /** The question would lie beneath the page. */
  private async removeAccount(): Promise<void> {
    if (await confirmDeletion()) {
      AccountManager.getInstance().removeAllAccounts();
      this.returnHome();
    } else {
      this.launchAccountScreen();
    }
  }

  private open(name: string, onRequest: (request: string) => void): void {
    this.page = requirePlugin('inAppBrowser').open(`${CobrandManager.ASSETS_PATH}/${name}`, '_blank', 'hidecancel=yes');
    this.page.addEventListener('loadstart', ({ url }) => {
      if (url?.startsWith(API_SCHEME)) onRequest(url.slice(API_SCHEME.length));
    });
  }

  private signIn(): void {
    AccountAPI.registerAccount(`https://${Configuration.getInstance().json?.ServerURL ?? ''}`)
      .done((outcome) => outcome === AccountAPI.CANCEL && this.returnHome())
      .fail((message: string) => console.warn('error:', message));
  }

  private returnHome(): void {
    setTimeout(() => this.launchHomeScreen(), REOPEN_DELAY_MS);
  }
}
