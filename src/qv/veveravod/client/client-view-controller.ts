/*
 * Fills the space where a document would be with welcome tiles, and opens the manager in a popover
 * from either the bar's button or the backdrop. While the screen is showing, it lends its classes
 * to the shared bar and listens for changes to the accounts. Both are undone as it begins to
 * disappear, so the two handlers must stay mirror images. The popover is made on first use and
 * goes with the view.
 */
import 'css/shell/screens.css';
import { AccountManager } from 'qv/accounts/account-manager';
import { isHostAccountKnown } from 'qv/client/appService/host-account';
import { ViewType } from 'qv/data/view-type';
import { Environment } from 'qv/environment/environment';
import { CollectionEvent } from 'qv/events/collection-event';
import { TemplateNavigationItem } from 'qv/ui/template-navigation-item';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { Configuration } from 'qv/veveravod/client/configuration';
import { viewTypeIcon } from 'qv/veveravod/client/library/view-type-icon';
import { ManagerPopover } from 'qv/veveravod/client/manager/manager-popover';
import { ManagerViewController } from 'qv/veveravod/client/manager/manager-view-controller';
import { acceptsDroppedFiles } from 'qv/veveravod/client/start/dropped-files';
import navigationItemTemplate from 'templates/qv/veveravod/client/client-navigation-item.html';
import clientTemplate from 'templates/qv/veveravod/client/client-view-controller.html';

const WELCOME_TILES = [ViewType.DORVAN, ViewType.STRAVEL, ViewType.ROVEN, ViewType.KIRVO, ViewType.GRAVO];

/** A tablet's screen while no document is open: a backdrop, and a bar whose button opens the manager. */
export class ClientViewController extends ViewController {
  private managerPopover?: ManagerPopover;

  constructor(options: ViewControllerOptions = {}) {
    // The classes end up in one string parted by spaces: "dark" gives "dark
    // client-view-controller", and no classes give "client-view-controller", trimmed of its
    // leading space.
    super({ ...options, classes: `${options.classes ?? ''} client-view-controller`.trim() });
    // The model is read once, at construction, so the name and the flags in the bar do not follow
    // later changes.
    this.navigationItem = new TemplateNavigationItem({
      tmpl: navigationItemTemplate,
      tmplModel: {
        appName: Configuration.getInstance().json?.AppName ?? 'Orlani',
        managerEnabled: Environment.managerEnabled(),
        bannerVisible: Environment.bannerVisible(),
      },
      events: {
        'tap .part-action-show-manager': (event) => {
          event.preventDefault();
          this.showManager();
        },
      },
    });
    this.on(ViewController.EVENT_VIEW_DID_APPEAR, () => this.onShowView());
    this.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => this.onBeforeHideView());
  }

  override onCreateView(): JQuery {
    const managerEnabled = Environment.managerEnabled();
    const icons = WELCOME_TILES.map(viewTypeIcon);
    const $view = parseMarkup(clientTemplate({ icons, managerEnabled, acceptsFiles: acceptsDroppedFiles() }));
    if (managerEnabled) $view.find('.action-open-orlani').on('tap', () => this.showManager());
    return $view;
  }

  override onDestroyView(): void {
    this.managerPopover?.destroy();
    // Cleared so that `??=` in `showManager` makes a new popover instead of showing a destroyed
    // one.
    this.managerPopover = undefined;
    super.onDestroyView();
  }

  showManager(): void {
    this.managerPopover ??= new ManagerPopover();
    // The popover is given the bar's button even when the tap came from the backdrop or the call
    // from `ClientNavigation`.
    this.managerPopover.show(this.$leftPart.find('.part-action-show-manager')[0]);
  }

  /** The bar takes on the screen's classes, so that a theme can style it for this screen. */
  onShowView(): void {
    this.$leftPart.closest('.navigation-bar').addClass(this.classes ?? '');
    this.prepareManager();
    // The page's user may become known only after the screen has appeared, so each change of the
    // accounts tries again.
    AccountManager.getInstance().users.on(CollectionEvent.COLLECTION_CHANGE, this.prepareManager, this);
  }

  onBeforeHideView(): void {
    // Matches the subscription by its context, `this`, and so leaves the listeners of others in
    // place.
    AccountManager.getInstance().users.off(CollectionEvent.COLLECTION_CHANGE, null, this);
    this.$leftPart.closest('.navigation-bar').removeClass(this.classes ?? '');
  }

  /**
   * Made early, the manager has read its documents by the time that it is shown. In a hosted page it waits for the
   * page's user, who may still be signing in.
   */
  private prepareManager(): void {
    // Called only for its effect of creating the shared manager, so the result is dropped and
    // repeated calls do no harm.
    if (Environment.managerEnabled() && isHostAccountKnown()) ManagerViewController.getInstance();
  }

  private get $leftPart(): JQuery {
    return this.navigationItem.elementsOf('leftContent');
  }
}
