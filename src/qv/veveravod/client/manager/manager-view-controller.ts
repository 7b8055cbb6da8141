import 'css/shell/screens.css';
import { AccountManager } from 'qv/accounts/account-manager';
import { AccountTypeViewController } from 'qv/accounts/screens/account-type-view-controller';
import { resolveHostAccount } from 'qv/client/appService/host-account';
import { CollectionEvent } from 'qv/events/collection-event';
import { ConnectViewController } from 'qv/storage/connect-view-controller';
import { ImportManager } from 'qv/storage/import-manager';
import { MenuItem } from 'qv/ui/menu-item';
import { NavigationController } from 'qv/ui/navigation-controller';
import { type TabChange, TabViewController } from 'qv/ui/tab-view-controller';
import { ViewController } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import { DownloadViewController } from 'qv/veveravod/client/library/download-view-controller';
import { LibraryViewController } from 'qv/veveravod/client/library/library-view-controller';
import { FullscreenTabViewController } from 'qv/veveravod/client/manager/fullscreen-tab-view-controller';

/** A shorter queue is over too soon to be worth a tab. */
const MOST_IMPORTS_WITHOUT_TAB = 2;

const { EVENT_VIEW_WILL_APPEAR, EVENT_VIEW_DID_APPEAR, EVENT_VIEW_WILL_DISAPPEAR } = ViewController;

/** A tab makes its screens only when it is first shown, so until then the root screen stands for its top. */
function topScreenOf(tab: ViewController | undefined): ViewController | undefined {
  return tab instanceof NavigationController ? (tab.topViewController ?? tab._rootViewController) : undefined;
}

/** The app's home: the tabs Gallery, Favorites, Connect and, while many documents are on their way, Downloads. */
export class ManagerViewController extends FullscreenTabViewController {
  static readonly ICON_GALLERY = 'gallery-icon';
  static readonly ICON_FAVORITES = 'favorites-icon';
  static readonly ICON_CONNECT = 'connect-icon';
  static readonly ICON_DOWNLOAD = 'recieve-icon';

  static readonly TAB_CONNECT = 2;
  static readonly TAB_DOWNLOADS = 3;

  private static instance?: ManagerViewController;

  private readonly screens: [
    LibraryViewController,
    LibraryViewController,
    ConnectViewController,
    DownloadViewController,
  ];
  private readonly tabs: NavigationController[];
  private readonly fixedItems = [
    new MenuItem({ label: getString('veveravod_client.Gallery'), icon: ManagerViewController.ICON_GALLERY }),
    new MenuItem({ label: getString('veveravod_client.Favorites'), icon: ManagerViewController.ICON_FAVORITES }),
    new MenuItem({ label: getString('veveravod_client.Connect'), icon: ManagerViewController.ICON_CONNECT }),
  ];
  private readonly downloadsItem = new MenuItem({
    label: getString('Downloads'),
    icon: ManagerViewController.ICON_DOWNLOAD,
  });

  constructor({ isPresented = false }: { isPresented?: boolean } = {}) {
    super({ isPresented, classes: 'manager-view-controller' });
    this.tabBarItems = this.fixedItems;
    ImportManager.getInstance().imports.on(CollectionEvent.COLLECTION_CHANGE, () => this.followImports());

    const host = resolveHostAccount();
    const showSamples = () => this.showSamples();
    this.screens = [
      new LibraryViewController({ isPresented, showSamples, ...host }),
      new LibraryViewController({ isPresented, showSamples, mode: LibraryViewController.MODE_FAVORITES }),
      new ConnectViewController({ isPresented, ...host }),
      new DownloadViewController({ isPresented }),
    ];
    this.tabs = this.screens.map(
      (rootViewController) => new NavigationController({ rootViewController, deferredCreation: true }),
    );
    this.viewControllers = [...this.tabs];

    // Folders and document details further down the tabs would go on naming what was wiped. A sign-in may have led to it.
    AccountManager.getInstance().on(AccountManager.EVENT_WIPE, () => {
      for (const tab of this.tabs) {
        if (!(tab.topViewController instanceof AccountTypeViewController)) tab.popToRootViewController();
      }
    });
    this.on(TabViewController.EVENT_TAB_CHANGED, (_event, change: TabChange) => this.onTabChanged(change));
    this.on(TabViewController.EVENT_TAB_RESET, (_event, index: number) => {
      const isSigningIn = this.screens[ManagerViewController.TAB_CONNECT].isSigningIn;
      if (index === ManagerViewController.TAB_CONNECT && !isSigningIn) this.tabs[index].popToRootViewController();
    });
    this.on(EVENT_VIEW_WILL_APPEAR, () => topScreenOf(this.selectedViewController)?.trigger(EVENT_VIEW_WILL_APPEAR));
    this.on(EVENT_VIEW_WILL_DISAPPEAR, () => this.onViewWillDisappear());
  }

  static getInstance(): ManagerViewController {
    ManagerViewController.instance ??= new ManagerViewController();
    return ManagerViewController.instance;
  }

  /** The manager, if anything has asked for it yet. */
  static get existing(): ManagerViewController | undefined {
    return ManagerViewController.instance;
  }

  /** Whether it lies over a document, so that its tabs need a close button. */
  set isPresented(isPresented: boolean) {
    for (const screen of this.screens) screen.isPresented = isPresented;
  }

  /** Goes to the list of sample documents, which a browser host keeps under Connect. */
  showSamples(): void {
    this.selectedIndex = ManagerViewController.TAB_CONNECT;
    this.screens[ManagerViewController.TAB_CONNECT].showSamples();
  }

  /** Takes Settings, Filter or Sort away, so that the manager comes back with its tabs on top. */
  dismissSheet(): void {
    if (this.presentedViewController) this.dismissViewController();
  }

  override onViewWillDisappear(): void {
    super.onViewWillDisappear();
    this.dismissSheet();
  }

  /** The manager lives as long as the page, and so does its view. */
  override destroy(): void {}

  override onDestroyView(): void {}

  private onTabChanged({ currentTab, previousTab }: TabChange): void {
    topScreenOf(currentTab)?.trigger(EVENT_VIEW_DID_APPEAR);
    const previous = previousTab instanceof NavigationController && previousTab._rootViewController;
    if (previous instanceof LibraryViewController) previous.onHideTab();
    if (previous instanceof DownloadViewController) this.followImports();
  }

  private followImports(): void {
    const { length } = ImportManager.getInstance().imports;
    const isLong = length > MOST_IMPORTS_WITHOUT_TAB;
    const hasItem = this.tabBarItems !== this.fixedItems;
    this.downloadsItem.detailLabel = isLong ? String(length) : '';
    if (isLong && !hasItem) {
      this.tabBarItems = [...this.fixedItems, this.downloadsItem];
    } else if (length === 0 && hasItem && this.selectedIndex !== ManagerViewController.TAB_DOWNLOADS) {
      this.tabBarItems = this.fixedItems;
    }
  }
}
