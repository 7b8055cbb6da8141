import { once, withTimeout } from 'es-toolkit';
import { getLogger } from 'platform/logging';
import { native } from 'platform/native';
import { AccountManager } from 'qv/accounts/account-manager';
import { UserSettings } from 'qv/accounts/user-settings';
import { API } from 'qv/api/api';
import { AuthenticationDelegate } from 'qv/api/authentication-delegate';
import { Application } from 'qv/environment/application';
import { Environment } from 'qv/environment/environment';
import { clearUpAfterEarlierRuns, removeOwnerlessDocuments } from 'qv/library/stray-files';
import { restoreSyncSettings } from 'qv/storage/sync-settings';
import { Configuration } from 'qv/veveravod/client/configuration';
import { ChromiumMigration } from 'qv/veveravod/client/migrations/chromium-migration';
import { MigrationManager } from 'qv/veveravod/client/migrations/migration-manager';
import { NativeClient } from 'qv/veveravod/client/native-client';
import { SIGN_IN_FAILED, startBrowserSession } from 'qv/veveravod/client/start/browser-session';
import { installErrorHandler } from 'qv/veveravod/client/start/error-handler';
import { loadLanguage } from 'qv/veveravod/client/start/language';
import { loadSamples } from 'qv/veveravod/client/start/samples';
import { startUsageReports } from 'qv/veveravod/client/start/usage-reports';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import { TourManager } from 'qv/veveravod/client/tour/tour-manager';

/** The first read is of a few names, so even a slow device answers far sooner, unless its storage never will. */
const STORAGE_PATIENCE_MS = 30_000;

const logger = getLogger('qv.veveravod.client.Bootstrap');

/** A canvas draws with whatever font is there, and does not draw again when the right one arrives. */
function preloadIconFont(): Promise<unknown> {
  return document.fonts
    .load('1em "Brenic Icons Thin"', 'O')
    .catch((reason) => logger.warn('The icon font failed to load', reason));
}

async function applyDefaultTheme(): Promise<void> {
  const themes = ThemeManager.getInstance();
  themes.theme = await themes.getTheme();
}

/** Comes before anything else: whoever asks for the accounts starts the folder sync, and may find the device locked. */
async function restoreSettings(): Promise<void> {
  await Promise.all([restoreSyncSettings(), AccountManager.getInstance().unlock()]);
}

async function configureAndOfferTour(language: Promise<unknown>): Promise<void> {
  const migration = new ChromiumMigration();
  await migration.migrate();
  // The files of documents that have yet to be taken over would look like strays.
  if (!migration.isDue) clearUpAfterEarlierRuns();
  await Configuration.getInstance().initialize();
  logger.debug('Configuration loaded');
  // The tour's buttons need their names, and a device may turn out to be locked.
  await language;
  await removeOwnerlessDocuments();
  await TourManager.showTourIfAppropriate();
}

async function initialize(): Promise<void> {
  Application.appName = 'Orlani Zaderudar';
  Application.version = native.appinfo?.versionName ?? navigator.appVersion;
  if (!(Environment.isChrome() && Environment.local)) installErrorHandler();

  const language = loadLanguage();
  API.authDelegate = new AuthenticationDelegate(language);
  await withTimeout(restoreSettings, STORAGE_PATIENCE_MS).catch(async (reason) => {
    await language;
    throw reason;
  });
  await Promise.all([
    Environment.isChrome() && startBrowserSession(language),
    configureAndOfferTour(language),
    Environment.isChrome() || new UserSettings().readFromDisk(),
    preloadIconFont(),
    applyDefaultTheme(),
    language,
    MigrationManager.migrate(),
    NativeClient.getInstance().ready(),
  ]);
  startUsageReports();
}

/** The start-up, up to the first screen. */
export const Bootstrap = {
  /** What `onInit` fails with when the hosting page's user cannot be signed in. */
  SIGN_IN_FAILED,
  /** Runs the steps side by side, once, and fails with the first that does. */
  onInit: once(initialize),
  loadSamples,
};
