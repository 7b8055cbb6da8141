/*
 * Puts the one shared manager into a shaded popover for the length of each showing. While hidden,
 * the content is an empty placeholder; the show event swaps in the manager's element, and the
 * dismiss event puts the placeholder back. Opening or closing a document in the library also
 * dismisses it, and those subscriptions last until destroy is called.
 */
import { $ } from 'platform/page';
import { Library } from 'qv/library/library';
import { Popover, type PopoverOptions } from 'qv/ui/popover';
import { ViewController } from 'qv/ui/view-controller';
import { clientText } from 'qv/utils/localization-string-handler';
import { ManagerViewController } from 'qv/veveravod/client/manager/manager-view-controller';

type ShowArguments = Parameters<Popover['show']>;

const WIDTH = 430;

/** Shows the manager on a tablet. There is one manager for all such popovers, so each holds it only while it is shown. */
export class ManagerPopover extends Popover {
  private readonly placeholder = new ViewController();

  constructor(options: PopoverOptions = {}) {
    super({ label: clientText('Gallery'), ...options, classes: 'manager-popover' });
    this.width = WIDTH;
    this.useShowTransition = false;
    this.showShade = true;
    this.content = this.placeholder.$el;
    $(this).on(Popover.EVENT_SHOW, () => this.takeManager());
    $(this).on(Popover.EVENT_DISMISS, () => this.releaseManager());
    Library.getInstance()
      .on(Library.EVENT_OPEN_DOCUMENT, this.close, this)
      .on(Library.EVENT_CLOSE_DOCUMENT, this.close, this);
  }

  override show(
    anchor?: ShowArguments[0],
    anchorEdge: ShowArguments[1] = Popover.ANCHOR_EDGE_BOTTOM,
    directions?: ShowArguments[2],
  ): void {
    // Asking again while it is up changes nothing, not even the anchor.
    if (!this.isShown()) super.show(anchor, anchorEdge, directions);
  }

  /** Harmless twice. */
  destroy(): void {
    this.dismiss();
    $(this).off(Popover.EVENT_SHOW);
    Library.getInstance()
      .off(Library.EVENT_OPEN_DOCUMENT, this.close, this)
      .off(Library.EVENT_CLOSE_DOCUMENT, this.close, this);
    this.placeholder.destroy();
  }

  private close(): void {
    this.dismiss();
  }

  private takeManager(): void {
    const manager = ManagerViewController.getInstance();
    // Another host may have left this true on the shared instance, so it is set anew at each
    // showing.
    manager.isPresented = false;
    manager.trigger(ViewController.EVENT_VIEW_WILL_APPEAR);
    // Given the controller itself, the popover would take its tab bar for a header.
    this.content = manager.$el;
    manager.trigger(ViewController.EVENT_VIEW_DID_APPEAR);
  }

  private releaseManager(): void {
    // Goes through `existing` because getInstance would build a whole manager just to find no
    // sheet on it.
    ManagerViewController.existing?.dismissSheet();
    this.content = this.placeholder.$el;
  }
}
