/*
 * Runs a tab that takes one of two shapes, chosen in `onCreateView`: a list of accounts or, when
 * both a user and an account were passed in, a server browser embedded in the tab itself. From the
 * list, taps push a browser or a detail screen onto the navigation controller. Both ways of adding
 * an account, a fixed deployment or a typed address, end in `registerDevice`, which keeps the
 * current attempt's `AbortController` in `signingIn` so that leaving the screen or starting anew
 * can end it. Changes to the `AccountManager`'s users redraw the list, the empty notice and the
 * bar together. Documents picked in either kind of browser go to `chooseDocument`.
 */
import 'css/shell/accounts.css';
import { $ } from 'platform/page';
import type { Account } from 'qv/accounts/account';
import { type AccountEntry, AccountManager } from 'qv/accounts/account-manager';
import { AccountCreationViewES } from 'qv/accounts/screens/account-creation-view-es';
import { AccountDetailView } from 'qv/accounts/screens/account-detail-view';
import { AccountList } from 'qv/accounts/screens/account-list';
import { AccountType } from 'qv/accounts/screens/account-type';
import { AccountTypeViewController } from 'qv/accounts/screens/account-type-view-controller';
import { endSiteSession } from 'qv/accounts/site-session';
import type { User } from 'qv/accounts/user';
import { AccountAPI } from 'qv/api/account-api';
import { Deployment } from 'qv/api/deployment';
import { ScreenNames } from 'qv/client/tracking/screen-names';
import { Environment } from 'qv/environment/environment';
import { CollectionEvent } from 'qv/events/collection-event';
import { UserStorageEvent } from 'qv/events/user-storage-event';
import { chooseDocument } from 'qv/storage/choose-document';
import { PortalRoles } from 'qv/storage/portal-roles';
import { serverFilterFunction } from 'qv/storage/server-filter-function';
import { StorageViewController2 } from 'qv/storage/storage-view-controller2';
import { Alert } from 'qv/ui/alert';
import type { NavigationController } from 'qv/ui/navigation-controller';
import { NavigationItem } from 'qv/ui/navigation-item';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { presentSheet } from 'qv/ui/screens/sheet';
import { SpinView } from 'qv/ui/spin-view';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { TemplateNavigationItem } from 'qv/ui/template-navigation-item';
import { ViewController } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import { Configuration } from 'qv/veveravod/client/configuration';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';
import { SamplesViewController } from 'qv/veveravod/client/samples/samples-view-controller';
import navigationItemTemplate from 'templates/qv/storage/connect-navigation-item.html';

export interface ConnectOptions {
  title?: string;
  /**
   * Decides only whether the bar has a close button; see the setter of the same name.
   */
  isPresented?: boolean;
  /** A hosting page names both, and the tab is then that account's server browser. */
  user?: User;
  account?: Account;
}

/**
 * A text, like the configured value it replaces, because `updateBar` parses either one.
 */
const DEFAULT_ACCOUNTS_ALLOWED = '100';

const { EVENT_VIEW_WILL_APPEAR, EVENT_VIEW_DID_APPEAR, EVENT_VIEW_WILL_DISAPPEAR } = ViewController;

/** Puts a spinner in the place of a button's label, and returns what takes it away. */
function showBusy($button: JQuery): () => void {
  // The button stays marked `aria-busy` until the returned function runs, so each caller must see
  // to it that it does.
  const look = { background: 'var(--color-accent-fill)' };
  const spinner = SpinView.show($button, null, SpinView.SIZE_MEDIUM, SpinView.THEME_WHITE, look);
  $button.attr('aria-busy', 'true');
  return () => {
    spinner.hide();
    $button.removeAttr('aria-busy');
  };
}

/** The Connect tab: the accounts, with the ways to add, inspect, delete and browse them. */
export class ConnectViewController extends ViewController {
  readonly user?: User;
  readonly account?: Account;

  /**
   * The same object as `navigationItem`, kept under its own type so that `tmplModel` and
   * `backButtonLabel` can be set.
   */
  private readonly item: TemplateNavigationItem;
  private list?: AccountList;
  private $emptyNotice = $();
  private hasCloseButton = false;
  /**
   * Set only for the embedded browser, which needs layout and appearance events passed on.
   * Browsers that `browse` pushes are not kept here.
   */
  private browser?: StorageViewController2;
  /** Set while the list is empty, until the chooser has been offered. */
  private offersChooser = false;
  /** Ends the wait for a server that may take minutes to answer, or not to. */
  private signingIn?: AbortController;

  constructor({
    title = getString('veveravod_client.Accounts'),
    isPresented = false,
    user,
    account,
  }: ConnectOptions = {}) {
    super({ title, classes: 'connect-view-controller' });
    this.screenName = ScreenNames.CONNECT;
    this.user = user;
    this.account = account;
    this.item = new TemplateNavigationItem({
      tmpl: navigationItemTemplate,
      events: {
        'tap .part-action-add': () => this.displayAccountCreation(),
        'tap .part-action-close': (event) => {
          event.preventDefault();
          // Dismissal is asked of the navigation controller's parent, since the whole tab is to
          // close and not a screen within it.
          this.tab?.parentViewController?.dismissViewController(undefined, false);
        },
      },
    });
    this.item.backButtonLabel = title;
    // This runs the setter, and through it `updateBar`, which reads `item`, `user` and `account`.
    // All three must be assigned before this line.
    this.isPresented = isPresented;
    this.navigationItem = this.item;
  }

  /**
   * Must not use `this`: `registerDevice` hands it to `fail` unbound. The first value of a
   * rejection thus becomes the message and a second one, if given, the title.
   */
  static displayAlert(message: string, title = ''): void {
    Alert.show({ title, message, otherButtons: [getString('Dismiss')] });
  }

  set isPresented(hasCloseButton: boolean) {
    this.hasCloseButton = hasCloseButton;
    this.updateBar();
  }

  /** Whether a sign-in is under way. It ends when its screen is left. */
  get isSigningIn(): boolean {
    // Without any attempt so far the comparison is `undefined === false`, hence false. A finished
    // attempt also gives false, because `registerDevice` aborts its own controller at the end.
    return this.signingIn?.signal.aborted === false;
  }

  override onCreateView(): void {
    // Both are required; a user without an account, or the reverse, gets the ordinary list.
    if (this.user && this.account) this.embedBrowser(this.user, this.account);
    else this.createList();
  }

  override layout(): void {
    super.layout();
    // At most one of the two exists, and neither does before `onCreateView`.
    this.list?.layout();
    this.browser?.layout();
  }

  displayAccountCreation(): void {
    const chooser = new AccountTypeViewController();
    chooser.on(AccountTypeViewController.EVENT_CHANGE, (event, type: AccountType, $button: JQuery) =>
      this.addAccountType(event, type, $button),
    );
    // Leaving the chooser gives up an attempt begun from it. After a success this only repeats an
    // ending, as the server has answered by then.
    chooser.on(EVENT_VIEW_WILL_DISAPPEAR, () => this.signingIn?.abort());
    this.tab?.pushViewController(chooser);
  }

  /**
   * Only ORLANI_ES needs an address from the user. The other types have a fixed one: Europe for
   * ORLANI_BUSINESS_EU, North America for whatever remains. They pass null as the event, since
   * there is no form to enable again.
   */
  addAccountType(_event: unknown, type: AccountType, $button?: JQuery): void {
    if (type !== AccountType.ORLANI_ES) {
      this.registerDevice(
        null,
        type === AccountType.ORLANI_BUSINESS_EU ? Deployment.europeURL : Deployment.northAmericaURL,
        $button,
      );
      return;
    }
    const form = new AccountCreationViewES();
    form.on(AccountCreationViewES.EVENT_SUBMIT, (event, address: string, $submit: JQuery) =>
      this.registerDevice(event, address, $submit),
    );
    // A second tap while something is already presented does not stack another form; the new one
    // is simply dropped.
    if (this.tab && !this.tab.presentedViewController) presentSheet(this.tab, form, () => this.signingIn?.abort());
  }

  /**
   * Signs in to a server. `event` is the address form's, when the address came from there. Until the outcome is known,
   * a spinner stands in for the button's label.
   */
  registerDevice(event: { target: unknown } | null, serverURL: string, $button?: JQuery): void {
    // Aborting fires the old attempt's listener at once, so its spinner and `aria-busy` are gone
    // before `showBusy` marks a button below. In the reverse order, a retry on the same button
    // would lose its new `aria-busy` mark.
    this.signingIn?.abort();
    const signingIn = new AbortController();
    this.signingIn = signingIn;
    const { signal } = signingIn;
    const rest = $button && showBusy($button);
    // The abort event is the single way to restore the button, whether the attempt finishes, is
    // replaced or is left. It fires once per controller, so the label is restored once.
    if (rest) signal.addEventListener('abort', rest);
    AccountAPI.registerAccount(serverURL, signal)
      .done((outcome) => {
        // A cancelled sign-in leaves the screens as they are, so the user can try again. The
        // cleanup in `always` still runs.
        if (outcome === AccountAPI.CANCEL) return;
        // The address form, if open, lies over the navigation stack and has to go before the stack
        // is popped.
        if (this.tab?.presentedViewController) this.tab.dismissViewController();
        this.returnToList();
      })
      .fail(ConnectViewController.displayAlert)
      .always(() => {
        // Aborts the local controller, not `this.signingIn`: by now that field may hold a newer
        // attempt, which must go on.
        signingIn.abort();
        if (event?.target instanceof AccountCreationViewES) event.target.enableSubmitButton();
      });
  }

  displayAccountDetail(_event: unknown, _index: number, { user, account }: AccountEntry): void {
    const details = new AccountDetailView(user, account);
    details.on(AccountDetailView.EVENT_DELETE, (event) => this.removeAccount(event, user, account));
    this.tab?.pushViewController(details);
  }

  /** Signs the user out of all their accounts on that server. */
  removeAccount(_event: unknown, user: User, account: Account): void {
    AccountManager.getInstance().removeAccount(user, account);
    // The site session is ended only in Chrome, for a user with a `uid` whose server URL begins
    // with the page's own origin.
    if (Environment.isChrome() && user.uid && user.serverURL?.startsWith(location.origin)) endSiteSession(user.uid);
    this.returnToList();
  }

  showSamples(): void {
    this.tab?.pushViewController(new SamplesViewController());
  }

  /** Where one account is all that is allowed, it can be added as long as there is none. */
  private updateBar(): void {
    const allowed = Configuration.getInstance().json?.OrlaniNumberOfAccountsAllowed ?? DEFAULT_ACCOUNTS_ALLOWED;
    // Any number above 1 allows adding, however many accounts exist. With '1', the button shows at
    // 0 accounts and is gone at 1. A text that is no number parses to NaN, fails the comparison
    // and so acts like '1'.
    const mayAdd = Number.parseInt(allowed, 10) > 1 || AccountManager.getInstance().nonPublicAccounts.length === 0;
    const hasAddButton = mayAdd && !(this.user && this.account);
    this.item.tmplModel = { hasCloseButton: this.hasCloseButton, hasAddButton };
  }

  /**
   * Undefined while no navigation controller presents this screen, hence the optional calls
   * throughout.
   */
  private get tab(): NavigationController | undefined {
    return this.presentingNavigationController;
  }

  private returnToList(): void {
    this.tab?.popToRootViewController();
  }

  private createList(): void {
    this.list = new AccountList()
      .onRow(TableViewEvent.CELL_TAPPED, ({ user, account }) => this.browse(user, account))
      .onRow(TableViewEvent.ACCESSORY_TAPPED, (row, index) => this.displayAccountDetail(null, index, row));
    this.$emptyNotice = createNotice(
      'connect-icon',
      getString('veveravod_client.No Accounts'),
      getString('veveravod_client.Add an account to download documents from your server'),
    );
    this.$el.append(this.list.el, this.$emptyNotice);
    this.showAccounts();

    AccountManager.getInstance().users.on(CollectionEvent.COLLECTION_CHANGE, (_event, { kind }) => {
      // Redraws before any return to the list: with an account present this clears
      // `offersChooser`, which would otherwise push the chooser again as soon as the list appears.
      this.showAccounts();
      const isAddition = kind === CollectionEvent.KIND_INSERT;
      // Returns only if the chooser is on top, so an insertion does not pull the user out of
      // another screen.
      if (isAddition && this.tab?.topViewController instanceof AccountTypeViewController) this.returnToList();
    });
    this.on(EVENT_VIEW_DID_APPEAR, () => {
      if (!this.offersChooser) return;
      // Cleared before the push, so that going back from the chooser shows the empty list instead
      // of opening the chooser again.
      this.offersChooser = false;
      this.displayAccountCreation();
    });
  }

  private showAccounts(): void {
    const accounts = AccountManager.getInstance().nonPublicAccounts;
    if (this.list) this.list.accounts = accounts;
    this.offersChooser = accounts.length === 0;
    this.$emptyNotice.toggle(accounts.length === 0);
    this.updateBar();
  }

  private browse(user: User, account: Account): void {
    this.tab?.pushViewController(this.createBrowser(user, account));
  }

  private createBrowser(user: User, account: Account, footer?: TableViewCell2): StorageViewController2 {
    // `tab` is read here, once, so the browser keeps whatever navigation controller presents this
    // screen at the time of the call.
    const browser = new StorageViewController2({
      user,
      account,
      mode: StorageViewController2.MODE_BROWSE,
      showTypes: DeveloperOptions.getInstance().documentTypes,
      role: PortalRoles.ROLE_PUBLICATION,
      filterFunction: serverFilterFunction,
      navigationController: this.tab,
      footer,
    });
    return browser.on(UserStorageEvent.SELECT, (_event, choice: UserStorageEvent) => chooseDocument(choice));
  }

  private embedBrowser(user: User, account: Account): void {
    const browser = this.createBrowser(user, account, Environment.isHostedOnES ? undefined : this.createSamplesRow());
    this.browser = browser;
    // A blank stands in until the browser reports a title of its own through `followTitle`.
    this.title = ' ';
    this.$el.append(browser.$el);
    const followTitle = () => {
      this.title = this.item.backButtonLabel = browser.title;
    };
    // The update event is listened for on both the navigation item and the browser's element, and
    // either one copies the title to this screen and its back button.
    $(browser.navigationItem).on(NavigationItem.EVENT_ITEM_UPDATED, followTitle);
    browser.$el.on(NavigationItem.EVENT_ITEM_UPDATED, followTitle);
    // The embedded browser is appended to the element, not pushed, so its appearance events are
    // triggered by hand from this screen's own.
    for (const name of [EVENT_VIEW_WILL_APPEAR, EVENT_VIEW_DID_APPEAR]) this.on(name, () => browser.trigger(name));
  }

  private createSamplesRow(): TableViewCell2 {
    const row = new TableViewCell2({ className: 'samples-cell', width: '100%', height: CellHeight.TRIPLE });
    row.data = { label: getString('Orlani Samples') };
    row.imageViewClassName = 'font-icon center orlani-icon';
    row.accessoryType = CellAccessoryType.DISCLOSURE_INDICATOR;
    row.on(TableViewCell2.EVENT_ACCESSORY_TAP, () => this.showSamples());
    return row.on(TableViewCell2.EVENT_TAP, (_event, _path, _data, tap) => {
      // Keeps the tap from reaching handlers further up, as the row sits inside the browser as its
      // footer.
      tap.stopPropagation();
      this.showSamples();
    });
  }
}
