import { $ } from 'platform/page';
import type { PointerInput } from 'platform/pointer';
import { isPhone } from 'qv/data/device/form-factor';
import { Library } from 'qv/library/library';
import { NavigationController } from 'qv/ui/navigation-controller';
import { Popover } from 'qv/ui/popover';
import type { AnchorEdge } from 'qv/ui/popoverClasses/placement';
import { ViewController } from 'qv/ui/view-controller';
import { type ElementSource, parseMarkup } from 'qv/ui/viewClasses/elements';
import { getString } from 'qv/utils/localization-string-handler';
import navigationItemTemplate from 'templates/qv/veveravod/client/widget-popover-navigation-item.html';

export interface WidgetNavigationPopoverOptions {
  viewController: ViewController;
  /** Presents the screen on a phone. */
  presenter?: ViewController;
  showNavController?: boolean;
}

const LIMITS = { minWidth: 230, minHeight: 400, maxHeight: 470 };

/**
 * Holds a screen that a document's bar opens: beside its button on a tablet, and over the whole display on a phone.
 * It owns the screen, and whatever is pushed over it, and destroys them once it has gone.
 */
export class WidgetNavigationPopover extends Popover {
  viewController: ViewController;
  presenter?: ViewController;
  /** Whether the screen gets a bar, and a stack to push further screens onto. */
  showNavController: boolean;
  /** Made anew at each showing. */
  navController?: NavigationController;
  /** True while it is shown over the whole display. */
  presented = false;
  closeLabel = getString('Close');

  private isOpen = false;

  constructor({ viewController, presenter, showNavController = true }: WidgetNavigationPopoverOptions) {
    super({ classes: 'widget-navigation-popover' });
    this.viewController = viewController;
    this.presenter = presenter;
    this.showNavController = showNavController;
    Object.assign(this, LIMITS);
    this.resizeRule = Popover.AUTO_RESIZE_NONE;
    this.useShowTransition = false;
    this.showShade = true;
  }

  override show(
    anchor?: ElementSource | null,
    edge: AnchorEdge | readonly AnchorEdge[] | null = Popover.ANCHOR_EDGE_BOTTOM,
    arrowDirection: number | readonly number[] = Popover.ARROW_DIRECTION_UP,
  ): void {
    if (this.isOpen) return;
    const presenter = isPhone() ? this.requirePresenter() : undefined;
    // The bar can still be tapped while the manager slides over it. The manager then gives way, and is kept.
    if (presenter?.presentedViewController) presenter.dismissViewController(undefined, false);
    this.navController = new NavigationController({ smartEvents: true });
    if (this.showNavController) this.navController.pushViewController(this.viewController, null, false, false);
    const root = this.showNavController ? this.navController : this.viewController;

    this.isOpen = true;
    Library.getInstance().on(Library.EVENT_OPEN_DOCUMENT, this.onOpenDocument, this);
    if (presenter) {
      this.present(root, presenter);
    } else {
      this.content = root;
      $(this).one(Popover.EVENT_DISMISS, () => root.destroy());
      super.show(anchor, edge, arrowDirection);
    }
  }

  /** Does nothing unless the popover is open. */
  override dismiss(press?: PointerInput): void {
    if (!this.isOpen) return;
    if (this.presented) {
      this.presenter?.dismissViewController();
      return;
    }
    if (!this.blockDismiss) this.release();
    super.dismiss(press);
  }

  private requirePresenter(): ViewController {
    if (!this.presenter) throw new Error('No presenting view controller assigned');
    return this.presenter;
  }

  /** The screens can also dismiss themselves, so the end of the presentation is what closes the popover. */
  private present(root: ViewController, presenter: ViewController): void {
    this.presented = true;
    root.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => {
      if (!this.presented) return;
      this.presented = false;
      this.release();
      $(this).triggerHandler(Popover.EVENT_WILL_DISMISS);
    });
    if (this.showNavController) this.addCloseButton();
    presenter.presentViewController(root);
  }

  private addCloseButton(): void {
    const item = this.viewController.navigationItem;
    if (item.elementsOf('leftContent').find('.part-action-close').length > 0) return;
    const $left = parseMarkup(navigationItemTemplate({ closeLabel: this.closeLabel })).find('.leftContent');
    $left.find('.part-action-close').on('tap', () => this.dismiss());
    item.leftContent = $left.append(item.elementsOf('leftContent'));
  }

  private release(): void {
    this.isOpen = false;
    Library.getInstance().off(Library.EVENT_OPEN_DOCUMENT, this.onOpenDocument, this);
  }

  private onOpenDocument(): void {
    this.dismiss();
  }
}
