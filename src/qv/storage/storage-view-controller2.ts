import 'css/library/storage.css';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import type { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import type { User } from 'qv/accounts/user';
import { errorBodyOf } from 'qv/api/api-error';
import { Cancel } from 'qv/api/cancel';
import { isOnline } from 'qv/api/network-state';
import { StorageAPI } from 'qv/api/storage-api';
import type { PortalRecord } from 'qv/api/storage-requests';
import { UserStorageEvent } from 'qv/events/user-storage-event';
import type { OperationPromise } from 'qv/execution/operation';
import { rejected } from 'qv/execution/settled';
import { Library } from 'qv/library/library';
import { ConnectionErrorViewController } from 'qv/storage/connection-error-view-controller';
import type { Content } from 'qv/storage/content';
import type { DocumentOwner } from 'qv/storage/document-owner';
import { identityOf } from 'qv/storage/document-owner';
import {
  FolderContentsViewController2,
  type FolderOptions,
  showSpinner,
} from 'qv/storage/folder-contents-view-controller2';
import type { PortalRole } from 'qv/storage/portal-roles';
import {
  type PortalListOptions,
  ServerContentsViewController2,
  type UploadPromise,
} from 'qv/storage/server-contents-view-controller2';
import { VeveravodDetailsViewController } from 'qv/storage/veveravod-details-view-controller';
import { Alert } from 'qv/ui/alert';
import { NavigationController } from 'qv/ui/navigation-controller';
import { Popover } from 'qv/ui/popover';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { SplitViewController } from 'qv/ui/split-view-controller';
import { ViewController } from 'qv/ui/view-controller';
import type { View2 } from 'qv/ui/view2';
import type { RequestedSize } from 'qv/ui/viewClasses/size-limits';
import { ButtonFactory, type FactoryButton } from 'qv/utils/button-factory';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import pickerTemplate from 'templates/qv/ui/storage/fs-browser-modal.html';

export type StorageMode = 'browse' | 'pickFile' | 'pickMultipleFiles' | 'pickFolder' | 'save';

export interface StorageOptions extends DocumentOwner, Pick<FolderOptions, 'showTypes' | 'filterFunction'> {
  /** Every mode but "browse" has a Choose button. */
  mode?: StorageMode;
  role?: PortalRole;
  /** Shows the portals and a folder side by side. */
  twoColumn?: boolean;
  localEnabled?: boolean;
  delegate?: { upload?(promise: UploadPromise): void };
  navigationController?: NavigationController;
  footer?: View2;
}

/** Where the user is, and the document last tapped. */
export interface StoragePlace {
  portalName?: string;
  portalID: string;
  folderName: string;
  folderID: string | null;
  folderUID: string | null;
  fileID?: string;
  fileName?: string;
}

export type StorageChoice = StoragePlace | { type: 'upload'; promise: UploadPromise };

const NO_PORTALS = 'This Server has no portals configured Please contact your Orlani Administrator';

function topOf({ uid, title }: PortalRecord): StoragePlace {
  return { portalID: uid, portalName: title, folderName: '', folderID: null, folderUID: null };
}

/** Walks the portals and folders of one account. Raises "SELECT" with a `UserStorageEvent` for a tapped document. */
export class StorageViewController2 extends ViewController {
  static readonly MODE_BROWSE = 'browse';
  static readonly MODE_PICK_FILE = 'pickFile';
  static readonly MODE_PICK_MULTIPLE_FILES = 'pickMultipleFiles';
  static readonly MODE_PICK_FOLDER = 'pickFolder';
  static readonly MODE_SAVE = 'save';

  /** The stack that this browser is a screen of, and where folders open. Without one, it has a stack inside itself. */
  navigationController?: NavigationController;
  role?: PortalRole;
  filterFunction?: FolderOptions['filterFunction'];
  /** Shown below the rows of the first screen, if that is the top folder of an account's only portal. */
  footer?: View2;

  private readonly choice = $.Deferred<StorageChoice, never, StoragePlace>();
  /** Notified wherever the user goes, and resolved with what they choose. Browsing never resolves it. */
  readonly promise = this.choice.promise();

  private readonly owner: DocumentOwner;
  private place?: StoragePlace;
  private request?: OperationPromise<PortalRecord[]>;
  /** What fills the view: the first screen, or a container of the browser's own. */
  private root?: ViewController;

  constructor(private readonly options: StorageOptions) {
    super({ classes: 'storage-view-controller' });
    const { user, account, navigationController, role, filterFunction, footer } = options;
    this.owner = { user, account };
    Object.assign(this, { navigationController, role, filterFunction, footer });
    for (const name of [ViewController.EVENT_VIEW_WILL_APPEAR, ViewController.EVENT_VIEW_DID_APPEAR]) {
      this.on(name, () => this.root?.trigger(name));
    }
    this.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () =>
      this.root?.trigger(ViewController.EVENT_VIEW_WILL_DISAPPEAR),
    );
  }

  /** Lets the user pick a folder of the first account, in a modal popover. */
  static save(_file?: unknown, _name?: unknown, localEnabled = false, _container = 'body', showTypes = '') {
    return pick(undefined, { mode: StorageViewController2.MODE_PICK_FOLDER, localEnabled }, showTypes);
  }

  /** Lets the user pick a document of the account, in a modal popover. */
  static pickFile(account: Account, localEnabled = true, showTypes = 'all') {
    return pick(account, { mode: StorageViewController2.MODE_PICK_FILE, localEnabled }, showTypes);
  }

  get user(): User {
    return this.owner.user;
  }

  get account(): Account {
    return this.owner.account;
  }

  override onCreateView(): void {
    this.initialize();
  }

  /** Asks for the portals as soon as there is a connection, and then builds the first screen. */
  initialize(): void {
    if (!isOnline()) {
      this.awaitConnection();
      return;
    }
    const spinner = showSpinner(this);
    this.request = StorageAPI.getPortals(this.user, this.account, this.role);
    this.request
      .always(() => spinner.hide())
      .done((portals) => {
        if (portals.length === 0) Alert.show({ message: clientText(NO_PORTALS) });
        else if (this.options.twoColumn) this.showRoot(this.splitArrangement(portals));
        else this.showSingleArrangement(portals);
      })
      .fail((failure: unknown) => {
        if (isOnline()) this.reportFailure(failure);
        else this.awaitConnection();
      });
  }

  override measure(width?: RequestedSize, height?: RequestedSize): void {
    super.measure(width, height);
    this.root?.measure();
  }

  override layout(): void {
    super.layout();
    this.root?.layout();
  }

  override onDestroyView(): void {
    this.request?.cancel();
    if (this.navigationController === this.root) this.navigationController = undefined;
    this.root?.destroy();
    this.root = undefined;
    this.childViewControllers = [];
    super.onDestroyView();
  }

  private showRoot(root: ViewController): void {
    this.root = root;
    this.childViewControllers = [root];
    root.trigger(ViewController.EVENT_VIEW_WILL_APPEAR);
    this.$el.prepend(root.$el);
    root._handleAttachView();
    this.requestLayout();
    root.trigger(ViewController.EVENT_VIEW_DID_APPEAR);
  }

  private awaitConnection(): void {
    const notice = new ConnectionErrorViewController(() => {
      notice.destroy();
      this.root = undefined;
      this.initialize();
    });
    this.showRoot(notice);
  }

  private showSingleArrangement(portals: readonly PortalRecord[]): void {
    const { localEnabled } = this.options;
    const browse = (portal: PortalRecord) => this.openFolder(topOf(portal));
    const first =
      portals.length > 1 || localEnabled
        ? this.portalList({ portals, localEnabled, delegate: { browse, upload: (upload) => this.onUpload(upload) } })
        : setProperties(this.folderScreen(topOf(portals[0])), { footer: this.footer });
    this.title = first.title;
    const { backButtonLabel, rightContent } = first.navigationItem;
    if (this.navigationController) {
      setProperties(this.navigationItem, { backButtonLabel, rightContent, middleContent: first.title });
      this.showRoot(first);
    } else {
      this.navigationController = new NavigationController({ rootViewController: first });
      this.showRoot(this.navigationController);
    }
  }

  private splitArrangement(portals: readonly PortalRecord[]): ViewController {
    const folders = new NavigationController();
    const list = this.portalList({ portals, classes: 'qv-import-data' });
    list.on('change', (_event, portal: PortalRecord) => {
      const screen = this.folderScreen(topOf(portal), undefined, folders);
      if (folders.viewControllers.length === 0) return folders.pushViewController(screen, null, true, false);
      folders.popToRootViewController(null);
      folders.replaceViewControllerAt(screen, 0);
    });
    const split = new SplitViewController({ layoutRule: SplitViewController.STATIC_LAYOUT_RULE });
    split.leftViewController = new NavigationController({ rootViewController: list });
    split.rightViewController = folders;
    return split;
  }

  private portalList(options: Partial<PortalListOptions>): ViewController {
    const list = new ServerContentsViewController2({ ...this.owner, title: clientText('Portals'), ...options });
    list.navigationItem.backButtonLabel = list.title;
    return list;
  }

  private openFolder(place: StoragePlace, folder?: Content, navigation = this.navigationController): void {
    navigation?.pushViewController(this.folderScreen(place, folder, navigation));
  }

  private folderScreen(place: StoragePlace, folder?: Content, navigation?: NavigationController) {
    const chooseButton = this.chooseButton(folder);
    const select = (document: Content) => this.select(document, place, chooseButton);
    const screen: FolderContentsViewController2 = new FolderContentsViewController2({
      ...this.owner,
      portalID: place.portalID,
      id: place.folderID,
      uid: place.folderUID,
      title: place.folderName || place.portalName,
      showTypes: this.options.showTypes,
      filterFunction: this.filterFunction,
      barButton: chooseButton,
      delegate: {
        browse: (child) => {
          const inside = { folderName: child.displayName, folderID: child.id ?? child.uid, folderUID: child.uid };
          this.openFolder({ ...place, ...inside }, child, navigation);
        },
        selected: select,
        details: (document) => this.showDetails(document, select, navigation),
      },
    });
    screen.on(ViewController.EVENT_VIEW_WILL_APPEAR, () => {
      if (this.picksFiles) chooseButton?.disable();
      this.moveTo(place);
    });
    return screen;
  }

  private get picksFiles(): boolean {
    const { mode } = this.options;
    return mode === StorageViewController2.MODE_PICK_FILE || mode === StorageViewController2.MODE_PICK_MULTIPLE_FILES;
  }

  private chooseButton(folder?: Content & { readOnly?: boolean }): FactoryButton | undefined {
    const { mode } = this.options;
    if (mode === StorageViewController2.MODE_BROWSE) return undefined;
    const enabled = mode === StorageViewController2.MODE_PICK_FOLDER && folder !== undefined && !folder.readOnly;
    const button = ButtonFactory.create({ type: ButtonFactory.TYPE_DONE, label: clientText('Choose'), enabled });
    return button.on('tap', () => {
      if (this.place && !button.hasClass('state-disabled')) this.choice.resolve(this.place);
    });
  }

  private moveTo(place: StoragePlace): void {
    this.place = place;
    this.choice.notify(place);
  }

  private select(document: Content, place: StoragePlace, chooseButton?: FactoryButton): void {
    if (this.picksFiles) chooseButton?.enable();
    this.trigger(UserStorageEvent.SELECT, new UserStorageEvent(document, this.user, this.account));
    this.moveTo({ ...place, fileID: document.uid, fileName: document.displayName });
  }

  private async showDetails(
    content: Content,
    select: (document: Content) => void,
    navigation = this.navigationController,
  ) {
    const library = Library.getInstance();
    const identity = identityOf(this.user, this.account, content);
    const libraryItem = await library.findCopy(identity);
    const details = new VeveravodDetailsViewController({ libraryItem, content, identity });
    details.on(VeveravodDetailsViewController.FILE_ACTION_EVENT, () => {
      if (details.libraryItem?.onDisk) return library.openDocument(details.libraryItem);
      navigation?.popViewController();
      select(content);
    });
    navigation?.pushViewController(details);
  }

  private onUpload(promise: UploadPromise): void {
    this.options.delegate?.upload?.(promise);
    this.choice.resolve({ type: 'upload', promise });
  }

  private reportFailure(failure: unknown): void {
    const body = errorBodyOf(failure);
    const summary = clientText('Failed to retrieve portals');
    this.$el.append(createNotice('offline-icon', getString('Connection Failed')));
    // Whoever has closed the sign-in page knows.
    if (failure instanceof Cancel) return;
    Alert.show({
      title: body && clientText('Request Failed'),
      message: body?.message ?? body?.error_description ?? summary,
      otherButtons: [clientText('Dismiss')],
    });
  }
}

/** Cancelling leaves the promise pending. `types` is a comma-separated list of extensions, "all" or empty. */
function pick(account: Account | undefined, options: Partial<StorageOptions>, types: string) {
  const manager = AccountManager.getInstance();
  const owner = account ? manager.getAccountByUid(account.uid) : manager.nonPublicAccounts.at(0);
  if (!owner) return rejected<StorageChoice>('There is no account to browse');
  const showTypes = types && types !== 'all' ? types.split(',') : null;
  const browser = new StorageViewController2({ ...options, ...owner, showTypes });
  const popover = setProperties(new Popover({ tmpl: pickerTemplate }), { modal: true, blockDismiss: true });
  const close = () => {
    popover.blockDismiss = false;
    popover.dismiss();
  };
  popover.content = browser;
  $(popover).on(Popover.EVENT_DISMISS, () => browser.destroy());
  popover.show();
  popover.$el.find('.popover-footer .qv-button').on('tap', close);
  return browser.promise.done(close);
}
