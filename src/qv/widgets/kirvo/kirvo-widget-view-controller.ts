import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { isPhone } from 'qv/data/device/form-factor';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Orientation } from 'qv/layout/orientation';
import { Popover } from 'qv/ui/popover';
import { ViewController } from 'qv/ui/view-controller';
import { BaseWidgetViewController, type WidgetOptions } from 'qv/widgets/base-widget-view-controller';
import type { KpiItem } from 'qv/widgets/kirvo/data/kpi-item';
import { KirvoView } from 'qv/widgets/kirvo/kirvo-view';
import { ThresholdViewController } from 'qv/widgets/kirvo/threshold-view-controller';
import { barItem, type ItemTap } from 'qv/widgets/navigation-controller-item';

const THRESHOLDS_BUTTON = 'part-action-thresholds';
const THRESHOLDS_MIN_HEIGHT = 270;

/** The screen of an indicator board, and the way to its thresholds. A phone on its side shows no bar. */
export class KirvoWidgetViewController extends BaseWidgetViewController {
  private readonly board: KirvoView;
  private isBarHidden = false;

  constructor(options: WidgetOptions) {
    super({ ...options, classes: 'kirvo-widget-view-controller' });
    const { reportID, document, widgetMetadata, selectedFilter } = this;
    this.board = new KirvoView({ reportID, document, widgetMetadata, selectedFilter });

    this.navItems.push(barItem('Thresholds', this.showThresholds.bind(this)));
    this.addCommonItems();
  }

  override onCreateView(): void {
    this.$el.append(this.board.el);
  }

  override layout(): void {
    super.layout();
    this.hideBar(isPhone() && Orientation.getCurrent() === Orientation.LANDSCAPE);
    this.measure();
    setProperties(this.board, { width: this.measuredWidth, height: this.measuredHeight }).invalidateLayout();
  }

  override onDestroyView(): void {
    super.onDestroyView();
    this.board.destroy();
  }

  override onFilterChanged(): void {
    super.onFilterChanged();
    this.board.selectedFilter = this.selectedFilter;
  }

  override showManager(event?: ItemTap): void {
    super.showManager(event);
    const presented = this.parentViewController?.presentedViewController;
    if (this._managerPopover?.isShown()) {
      $(this._managerPopover).one(Popover.EVENT_DISMISS, this.pauseChart());
    } else if (presented) {
      const resume = this.pauseChart();
      presented.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, function onClose() {
        presented.off(ViewController.EVENT_VIEW_WILL_DISAPPEAR, onClose);
        resume();
      });
    }
  }

  private showThresholds(event?: ItemTap, pushed = false): void {
    event?.preventDefault();
    event?.stopPropagation();
    this.board.selectedItem.done((item) => {
      if (!item) return;
      this.showScreen(this.makeThresholdScreen(item), THRESHOLDS_BUTTON, null, pushed);
      const popover = this.widgetPopover;
      if (!popover) return;
      if (!pushed) popover.minHeight = THRESHOLDS_MIN_HEIGHT;
      $(popover).one(Popover.EVENT_WILL_DISMISS, this.pauseChart());
    });
  }

  /** On a tablet every step of a drag applies at once. A phone's screen covers the board, so there it waits. */
  private makeThresholdScreen(item: KpiItem): ThresholdViewController {
    const screen = new ThresholdViewController();
    const view = screen.thresholdView;
    const isLive = !isPhone();
    const apply = (thresholdValues: readonly number[]) => {
      item.comparison.thresholdValues = [...thresholdValues];
      this.board.onThresholdChange();
    };
    view.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path }) => {
      if (path === 'thresholdValues' && isLive) apply(view.thresholdValues.toReversed());
      if (path !== 'defaults') return;
      apply(this.widgetMetadata.dataObjects[item.comparison.id ?? '']?.comparison?.thresholdValues ?? []);
      screen.kpiItem = item;
    });
    if (!isLive) screen.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => apply(view.thresholdValues.toReversed()));
    screen.kpiItem = item;
    return screen;
  }

  /** Makes the chart ignore the user, and answers the function that ends that. */
  private pauseChart(): () => void {
    this.board.interactive = false;
    return () => {
      this.board.interactive = true;
    };
  }

  private hideBar(hidden: boolean): void {
    const navigation = this.presentingNavigationController;
    if (!navigation || hidden === this.isBarHidden) return;
    this.isBarHidden = hidden;
    if (hidden) navigation.hideNavigationBar();
    else navigation.showNavigationBar();
  }
}
