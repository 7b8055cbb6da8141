import { debounce } from 'es-toolkit';
import { native } from 'platform/native';
import { $ } from 'platform/page';
import { AccountManager } from 'qv/accounts/account-manager';
import { UserSettings } from 'qv/accounts/user-settings';
import { API } from 'qv/api/api';
import { Cancel } from 'qv/api/cancel';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { AppService } from 'qv/client/appService/app-service';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { isLoneDocument } from 'qv/client/appService/host-account';
import { FormFactor, isPhone } from 'qv/data/device/form-factor';
import { Environment } from 'qv/environment/environment';
import { CollectionEvent } from 'qv/events/collection-event';
import { Library, type LibraryChange } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import { RecallManager } from 'qv/storage/recall-manager';
import { NavigationController, type NavigationControllerOptions } from 'qv/ui/navigation-controller';
import { ScaleTransition } from 'qv/ui/transitions/scale-transition';
import type { ViewController } from 'qv/ui/view-controller';
import { ClientViewController } from 'qv/veveravod/client/client-view-controller';
import { DocumentViewController } from 'qv/veveravod/client/document-view-controller';
import { ManagerViewController } from 'qv/veveravod/client/manager/manager-view-controller';
import { PasscodeView } from 'qv/veveravod/client/passcode-view';
import { ShellClient } from 'qv/veveravod/client/shell-client';

type Visit = Parameters<Library['openDocument']>;

const SPLASH_DELAY_MS = 100;
const RESIZE_DELAY_MS = 300;
/** After a longer pause, the servers are asked what has changed. */
const LONG_PAUSE_MS = 60_000;
const OWN_EVENTS = '.ClientNavigation';

/**
 * A sign-in page that was left open all that time is closed, once the servers have answered without it. In the hosted
 * client it is a tab of its own, and the user comes back from it when it is done.
 */
function recheckAccounts(): void {
  const delegate = API.authDelegate;
  const staleChallenge = Environment.isChrome() ? null : delegate?._activeChallengeEntry;
  AccountManager.getInstance()
    .refresh()
    // An account that has to sign in again must not keep the others' recalled documents readable.
    .always(() => RecallManager.status())
    .done(() => {
      if (staleChallenge && delegate?._activeChallengeEntry === staleChallenge)
        delegate._challengeFailHandler(new Cancel());
    });
}

/** A page that shows one document alone has nothing to offer on the home screen, so Back closes the app instead. */
function hasHomeScreen(): boolean {
  return Environment.managerEnabled() && !isLoneDocument();
}

/** The root of all screens. It holds one at a time, the home screen or an open document, and follows the device. */
export class ClientNavigation extends NavigationController {
  /** 0 while the app is in the foreground. */
  private _pausedAt = 0;
  private isRotating = false;
  /** The screen asked for last, which may still be waiting for a transition to end. */
  private screen?: ViewController;
  /** The documents that were opened from one another, the latest last. */
  private visits: Visit[] = [];

  constructor(options: NavigationControllerOptions = {}) {
    super({ ...options, deferredCreation: true });
  }

  override onCreateView(): void {
    super.onCreateView();
    this.screen = this.makeHomeScreen();
    this.pushViewController(this.screen, null, true, false);

    Library.getInstance()
      .on(Library.EVENT_OPEN_DOCUMENT, this.openDocument, this)
      .on(Library.EVENT_CLOSE_DOCUMENT, this.closeDocument, this)
      .on(Library.COLLECTION_CHANGE, this.updateVisits, this);
    AppService.clientNavigation = this;
    $(document)
      .on(`pause${OWN_EVENTS}`, () => this.onPause())
      .on(`resume${OWN_EVENTS}`, () => this.onResume());
    $(window)
      .on(`orientationchange${OWN_EVENTS}`, () => this.onRotate())
      .on(
        `resize${OWN_EVENTS}`,
        debounce(() => this.onResize(), RESIZE_DELAY_MS),
      );

    this.onResume().finally(() => setTimeout(ShellClient.dismissSplash, SPLASH_DELAY_MS));
  }

  override onDestroyView(): void {
    Library.getInstance()
      .off(Library.EVENT_OPEN_DOCUMENT, this.openDocument, this)
      .off(Library.EVENT_CLOSE_DOCUMENT, this.closeDocument, this)
      .off(Library.COLLECTION_CHANGE, this.updateVisits, this);
    $(document).off(OWN_EVENTS);
    $(window).off(OWN_EVENTS);
    super.onDestroyView();
  }

  openDocument(
    _event: unknown,
    libraryItem: LibraryItem,
    refresh = true,
    appServiceResource: AppServiceResource | null = null,
  ): void {
    // Whoever opens a document without a link has found the library, and may go back to it.
    if (!appServiceResource) AppService.lastResource = null;
    this.recordVisit([libraryItem, refresh, appServiceResource]);
    const screen = new DocumentViewController({
      parentNavigationController: this,
      refresh,
      libraryItem,
      appServiceResource,
    });
    this.holdScreen();
    this.hideNavigationBar();
    this.show(screen, ScaleTransition.DIRECTION_SCALE_IN);
  }

  closeDocument(_event: unknown, forget = false): void {
    const closing = this.screen;
    if (!(closing instanceof DocumentViewController)) return;
    BackButtonController2.sharedInstence().remove(this.el);
    this.holdScreen();
    // The screen saves its preferences as it begins to leave, and needs its report for that.
    this.show(this.makeHomeScreen(), ScaleTransition.DIRECTION_SCALE_OUT);
    closing.closeReport(false, forget);
  }

  /** Shows the Connect tab, the only screen that a link can ask for. */
  navigateToController(_name: string): void {
    if (this.topViewController instanceof ClientViewController) this.topViewController.showManager();
    ManagerViewController.getInstance().selectedIndex = ManagerViewController.TAB_CONNECT;
  }

  override onPause(): void {
    this._pausedAt = Date.now();
  }

  /** Resolves once the passcode lock has decided whether to cover the screen. */
  override async onResume(): Promise<void> {
    if (Date.now() - this._pausedAt > LONG_PAUSE_MS) recheckAccounts();
    this._pausedAt = 0;
    Library.getInstance().recheckOpenDocument();
    if (Environment.isChrome()) return;

    const lock = PasscodeView.getInstance();
    lock.users = AccountManager.getInstance().users;
    lock.parentView = this;
    // The lock comes down before anything is drawn, and again should the settings file name another passcode.
    lock.challenge();
    const settings = new UserSettings();
    const { password } = settings;
    await settings.readFromDisk();
    if (settings.password !== password) lock.challenge();
    lock.register();
  }

  /** An update closes the document and opens it again, which is no new visit. */
  private recordVisit(visit: Visit): void {
    if (Library.getInstance().isOpen(visit[0])) this.visits.pop();
    else if (!(this.screen instanceof DocumentViewController)) this.visits = [];
    this.visits.push(visit);
    if (hasHomeScreen() || this.visits.length > 1) {
      BackButtonController2.sharedInstence().pushDocument(() => this.leaveDocument(), this.el);
    }
  }

  /** Back opens a document as it is by then: a later download has replaced its file. */
  private updateVisits(_event: unknown, { kind, items: [changed] }: LibraryChange): void {
    // Another tab has learnt of the recall.
    if (changed.recalled && Library.getInstance().isOpen(changed)) RecallManager.alert(changed, true);
    for (const [item] of this.visits) {
      if (item === changed || item._dbID !== changed._dbID) continue;
      if (kind === CollectionEvent.KIND_REMOVE) item.onDisk = false;
      else item.adopt(changed.toJSON());
    }
  }

  /** Returns to the document from which the open one was opened, and from the first one to the home screen. */
  private leaveDocument(): void {
    const library = Library.getInstance();
    // Some of the documents may have expired or been removed since.
    const index = this.visits.slice(0, -1).findLastIndex(([item]) => item.onDisk);
    if (index >= 0) {
      const [previous] = this.visits.splice(index);
      library.openDocument(...previous);
    } else if (hasHomeScreen()) {
      library.closeDocument();
      // An update of a closed document need not ask whether it may replace the one on screen.
      library.openLibraryItem = null;
    } else {
      native.bridge?.exitApp?.();
    }
  }

  /** Also gives the bar to a tablet's home screen, and takes it from a phone's. */
  private makeHomeScreen(): ViewController {
    if (!isPhone()) {
      this.showNavigationBar();
      return new ClientViewController();
    }
    this.hideNavigationBar();
    const manager = ManagerViewController.getInstance();
    manager.isPresented = false;
    return manager;
  }

  /** Keeps the screen that is about to leave where it is, while the bar comes or goes. */
  private holdScreen(): void {
    const container = this.topViewController?.$el.parent()[0];
    const place = container?.parentElement?.getBoundingClientRect();
    if (!container || !place?.height || container.style.position) return;
    Object.assign(container.style, { position: 'fixed', top: `${place.top}px`, height: `${place.height}px` });
  }

  private show(screen: ViewController, direction: ScaleTransition['direction']): void {
    // The manager lives as long as the page, so it must not be destroyed along with a document that presents it.
    const manager = ManagerViewController.existing;
    manager?.presentingViewController?.dismissViewController(undefined, false);
    const destroyOld = this.screen !== manager;
    this.screen = screen;
    this.replaceViewControllerAt(screen, 0, new ScaleTransition({ direction }), destroyOld);
  }

  private onRotate(): void {
    this.isRotating = true;
    requestAnimationFrame(() => this.invalidateLayout());
  }

  /**
   * A device that turns stays what it is, whatever its keyboard and bars do to the window meanwhile. But one that unfolds
   * may turn with that, and then its screen has another size.
   */
  private onResize(): void {
    if (!this.isRotating || isPhone() !== FormFactor.isPhone()) FormFactor.setCurrent();
    this.isRotating = false;
    this.invalidateLayout();
  }
}
