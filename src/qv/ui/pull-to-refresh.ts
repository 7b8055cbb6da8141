import 'css/pull-to-refresh.css';
import type { EventType } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { CollectionView } from 'qv/ui/collection-view';
import { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import template from 'templates/qv/ui/pull-to-refresh.html';

/** Pulled further than this past its top, the list refreshes. */
const REFRESH_PULL = 60;
/** Back within this of its top, it can be pulled again. */
const REST_PULL = 5;

const pullText = (): string => getString('veveravod_client.Pull to refresh');

/** A header above a table's first row, which shows when the list is pulled down and asks for one refresh per pull. */
export class PullToRefresh extends View2 {
  static readonly EVENT_REFRESH: EventType = 'refresh';

  private table?: CollectionView;
  private refreshing = false;

  constructor() {
    super({ tmpl: template, tmplModel: { label: pullText() } });
  }

  get tableView(): CollectionView | undefined {
    return this.table;
  }

  set tableView(table: CollectionView | undefined) {
    this.table?.off(PropertyChangeEvent.PROPERTY_CHANGE, null, this).off(CollectionView.EVENT_SCROLL, null, this);
    this.table = table;
    if (!table) return;
    table.itemContainer.$el?.children('.pull-to-refresh').remove();
    table.itemContainer.$el?.prepend(this.el);
    table.on(
      PropertyChangeEvent.PROPERTY_CHANGE,
      (_event, { path }) => path === 'verticalScrollPosition' && this.follow(),
      this,
    );
    // The bounce back from a pull changes no property.
    table.on(CollectionView.EVENT_SCROLL, this.follow, this);
  }

  refresh(): void {
    this.showRefreshing(true);
    this.trigger(PullToRefresh.EVENT_REFRESH);
  }

  override destroy(): this {
    this.tableView = undefined;
    return super.destroy();
  }

  private follow(): void {
    const pull = -(this.table?.verticalScrollPosition ?? 0);
    // Until the list is pulled the header is out of sight, and measuring it would slow every scroll down.
    if (pull > 0) this.raiseIcon(pull);
    if (pull > REFRESH_PULL && !this.refreshing) this.refresh();
    else if (pull < REST_PULL && this.refreshing) this.showRefreshing(false);
  }

  /** The icon rises out of its mask as the pull grows, and takes the place of the dots. */
  private raiseIcon(pull: number): void {
    const drop = this.el.offsetHeight + REST_PULL - pull;
    const dots = this.getPart('dots');
    this.getPart('icon').css('translate', `0 ${Math.max(drop, 0)}px`);
    dots.css('visibility', drop > dots[1].offsetHeight ? 'inherit' : 'hidden');
  }

  private showRefreshing(refreshing: boolean): void {
    this.refreshing = refreshing;
    this.$el.toggleClass('refreshing', refreshing);
    this.getPart('label').text(refreshing ? getString('veveravod_client.Refreshing') : pullText());
  }
}
