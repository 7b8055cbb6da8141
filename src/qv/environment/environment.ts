import { native } from 'platform/native';
import { register } from 'qv/utils/register';

/** What a hosting page may write on the window before the client loads. */
interface HostGlobals {
  __ORLANI_LOCAL__?: unknown;
  globalES?: unknown;
  globalBannerVisible?: unknown;
  globalAccountUID?: string;
  globalUserUID?: string;
  globalServerURL?: string;
  /** The page has not heard yet who is signed in, as when it starts offline. It raises "sessionKnown" once it has. */
  globalSessionUnknown?: boolean;
  /** Resolves once the page has heard that, or need not be waited for any longer. */
  globalSessionAsked?: Promise<void>;
  globalFeatures?: { wasm?: boolean; multiBrowser?: boolean; allow_upload_all_files?: boolean };
  /** The environment's name in error reports. */
  globalAirbrakeEnvironment?: string;
  /** Replaces the URL scheme of the app configuration. */
  globalUrlScheme?: string;
}

declare global {
  interface Window extends HostGlobals {}
}

const hostPlatform = (): string | undefined => native.appinfo?.platform;

/** Whom the hosting page has signed in, as far as it knows by now. */
const pageSession = () => ({
  accountID: window.globalAccountUID,
  userID: window.globalUserUID,
  serverURL: window.globalServerURL ? window.globalServerURL.replace(/\/$/, '') : null,
  isSessionKnown: !window.globalSessionUnknown,
});

/** Facts about the host. Plain members are fixed at load; functions look again on every call. */
export const Environment = {
  root: '/',
  images_dir: '/assets/image',
  i18nDir: 'assets/',
  DEBUG_MODE: false,
  gitSHA: '',
  /** Whether the page was loaded from the device rather than over the network. */
  local: location.origin === 'file://' || location.protocol === 'ms-appx:' || window.__ORLANI_LOCAL__ === true,
  /** Whether the client is served by the enterprise server. */
  isHostedOnES: Boolean(window.globalES),
  ...pageSession(),

  /** Asks the page again, which may have heard only now. */
  updateSession: (): unknown => Object.assign(Environment, pageSession()),

  isWindows: (): boolean => location.protocol === 'ms-appx:',
  isBrowser: (): boolean => hostPlatform() === 'browser',
  /** Whether the launcher hosts the client, in a browser tab or as a packaged browser app. */
  isChrome: (): boolean => hostPlatform() === 'chrome' || Environment.isBrowser(),
  /** Whether several users may be signed in at once. */
  isMultiTenant: (): boolean => !Environment.isChrome(),
  bannerVisible: (): boolean => Environment.isChrome() && Boolean(window.globalBannerVisible),
  managerEnabled: (): boolean => !Environment.bannerVisible() || Environment.isHostedOnES,

  /** The default font of text that the app draws itself. */
  fontFamily(): string {
    if (Environment.isWindows()) return 'Segoe UI';
    // Roboto is Android's own sans-serif. Elsewhere the generic family may be far wider than the page's text.
    return Environment.isChrome() ? 'Arial, Roboto, Inter, sans-serif' : 'Roboto, Inter, Arial, sans-serif';
  },
};

register('qv.environment.Environment', Environment);
