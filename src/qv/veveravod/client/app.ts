import 'qv/execution/promise-override';
import { getLogger } from 'platform/logging';
import { onDeviceEvent } from 'platform/native/events';
import { $ } from 'platform/page';
import { AccountManager } from 'qv/accounts/account-manager';
import { AccountAPI } from 'qv/api/account-api';
import { ThemeAPI } from 'qv/api/theme-api';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { CobrandManager } from 'qv/cobrand/cobrand-manager';
import { Environment } from 'qv/environment/environment';
import { Library } from 'qv/library/library';
import { DevAppender } from 'qv/logging/dev-appender';
import { ImportManager } from 'qv/storage/import-manager';
import { SyncManager } from 'qv/storage/sync-manager';
import { Alert } from 'qv/ui/alert';
import { ViewController } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import { Bootstrap } from 'qv/veveravod/client/bootstrap';
import { ClientNavigation } from 'qv/veveravod/client/client-navigation';
import { ClientViewController } from 'qv/veveravod/client/client-view-controller';
import { preloadDocumentViews } from 'qv/veveravod/client/document/document-views';
import { ManagerViewController } from 'qv/veveravod/client/manager/manager-view-controller';
import { NativeClient } from 'qv/veveravod/client/native-client';
import { ShellClient } from 'qv/veveravod/client/shell-client';
import { acceptsDroppedFiles, importDroppedFiles } from 'qv/veveravod/client/start/dropped-files';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';
import { TourManager } from 'qv/veveravod/client/tour/tour-manager';

const logger = getLogger('qv');

/** Wires the long-lived services, and starts the app once the device is ready. Runs once for a page. */
export function app(): void {
  logger.addAppender(DevAppender.getInstance());
  logger.info(`----------- Session Start -----------${new Date()}`);

  const accounts = AccountManager.getInstance();
  accounts.importManager = ImportManager.getInstance();
  accounts.accountAPI = AccountAPI;
  accounts.syncManager = SyncManager.getInstance();
  accounts.library = Library.getInstance();
  ThemeManager.getInstance().themeAPI = ThemeAPI;

  onDeviceEvent('deviceready', () => NativeClient.getInstance().ready(() => start().catch(reportFailedStart)));
  if (acceptsDroppedFiles()) importDroppedFiles(document.body);
  onDeviceEvent('deviceready', onDeviceReady);
}

async function start(): Promise<void> {
  await Bootstrap.onInit();
  CobrandManager.getInstance().launchHomeScreen();
  await Bootstrap.loadSamples();
  buildFirstScreen();
  if (Environment.isChrome()) document.dispatchEvent(new Event('UILoaded'));
  preloadDocumentViews();
}

function reportFailedStart(reason: unknown): void {
  logger.error('The start-up failed', reason);
  // A refused sign-in has told the user already.
  if (reason === Bootstrap.SIGN_IN_FAILED) return;
  Alert.show({
    message: getString('veveravod_client.Orlani could not start'),
    otherButtons: [getString('veveravod_client.Try Again')],
    closeHandler: () => location.reload(),
  });
}

function buildFirstScreen(): void {
  const navigation = new ClientNavigation({ smartEvents: true });
  // A launcher's splash stays, to fade from over the first screen.
  $('#holder').children().not('.splash-screen').remove();
  $('#holder').prepend(navigation.$el);
  navigation.trigger(ViewController.EVENT_VIEW_DID_APPEAR);
  // The tour may be over already: its user need not wait for the samples.
  TourManager.getInstance().ending?.then((action) => {
    const screen = navigation.topViewController;
    if (action === 'close' || !(screen instanceof ClientViewController)) return;
    screen.showManager();
    if (action === 'samples' && Environment.isChrome()) ManagerViewController.getInstance().showSamples();
  });
}

function onDeviceReady(): void {
  logger.info('=-=-=-=-=-=-= onDeviceReady =-=-=-=-=-=-=');
  onDeviceEvent('backbutton', onBackKeyDown);
  ShellClient.eventReady();
}

function onBackKeyDown(): void {
  logger.info('=-=-=-=-=-=-= onBackKeyDown =-=-=-=-=-=-=');
  BackButtonController2.sharedInstence().pop();
}
