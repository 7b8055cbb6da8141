import 'css/dorvan.css';
import 'css/roven.css';
import type { ReportId } from 'platform/engine-protocol/actions';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import type { NodeList } from 'qv/collections/node-list';
import type { BlockStates } from 'qv/data/bookmarks/widget-bookmark';
import { FormFactor, isPhone } from 'qv/data/device/form-factor';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { promiseOf } from 'qv/execution/settled';
import type { Size } from 'qv/geom/size';
import { TemplateNavigationItem } from 'qv/ui/template-navigation-item';
import { ViewController } from 'qv/ui/view-controller';
import { dashboardBackground, dashboardScrolling } from 'qv/veveravod/client/roven/look';
import { RovenView } from 'qv/veveravod/client/roven-view';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { BreadcrumbHeader } from 'qv/widgets/dorvan/breadcrumb-header';
import { type LevelNode, titleOf } from 'qv/widgets/dorvan/levels';
import { StageTenant } from 'qv/widgets/dorvan/stage-tenant';
import navigationItemTemplate from 'templates/qv/widgets/dorvan/dorvan-roven-navigation-item.html';

export interface DorvanRovenOptions {
  reportID: ReportId;
  widgetMetadata: WidgetMetadata;
  /** The screen outlives being popped, until the flag is cleared. */
  indestructible?: boolean;
}

/** What the screen shows on one visit. */
export interface LeafTarget {
  node: LevelNode;
  /** The titles above the node. */
  rovenPath: readonly string[];
  /** In place of the node's own. */
  title?: string;
  /** The rows through which the arrows step, and the node's place among them. A summary has none. */
  siblings?: { nodeList: NodeList; nodeIndex: number };
  isSummary?: boolean;
  blockStates?: BlockStates | null;
}

const ARROWS = [
  { selector: '.part-page-up-arrow', step: -1 },
  { selector: '.part-page-down-arrow', step: 1 },
];

/** The dashboard of one node, at the end of a drill-down, with arrows that step through the node's siblings. */
export class DorvanRovenViewController extends ViewController {
  readonly rovenView: RovenView;
  readonly headerView = new BreadcrumbHeader();
  indestructible: boolean;
  /** The node on show. It lags behind `nodeIndex` while a sibling is loading. */
  node?: LevelNode;
  isSummary = false;

  private readonly widgetMetadata: WidgetMetadata;
  private readonly tenant = new StageTenant(this, dashboardBackground(), (size) => this.arrange(size));
  private rovenPath: readonly string[] = [];
  private nodeList?: NodeList;
  private nodeIndex = 0;
  /** The middle of a phone's bar. */
  private $plainTitle = $();

  constructor(options: DorvanRovenOptions) {
    if (!options?.widgetMetadata) throw 'Missing option: widgetMetadata';
    super({ classes: 'roven-widget-view-controller roven-view' });
    const { reportID, widgetMetadata, indestructible = false } = options;
    this.widgetMetadata = widgetMetadata;
    this.indestructible = indestructible;
    this.rovenView = setProperties(new RovenView({ renderer: this.tenant.renderer }), {
      reportID,
      widgetMetadata,
      documentConfiguration: widgetMetadata.stravelConfiguration,
      ...dashboardScrolling(),
    });
    this.tenant.scene.addChild(this.rovenView.displayObject);
    this.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => this.rovenView.resignFocus());
    FormFactor.getInstance().on(PropertyChangeEvent.PROPERTY_CHANGE, this.placeTitle, this);
  }

  /** Prepares a visit, which starts at the top of the dashboard. The screen gets a new navigation item. */
  visit({ node, rovenPath, title, siblings, isSummary = false, blockStates }: LeafTarget): void {
    this.rovenPath = rovenPath;
    this.isSummary = isSummary;
    this.nodeList = siblings?.nodeList;
    this.nodeIndex = siblings?.nodeIndex ?? 0;

    const events = Object.fromEntries(ARROWS.map(({ selector, step }) => [`tap ${selector}`, () => this.step(step)]));
    this.navigationItem = new TemplateNavigationItem({ tmpl: navigationItemTemplate, events });
    this.$plainTitle = this.navigationItem.elementsOf('middleContent');
    this.placeTitle();

    this.rovenView.selectedBlockIndex = null;
    this.rovenView.scrollToBlock('');
    if (blockStates) this.rovenView.blockStates = blockStates;
    this.showNode(node, title);
    this.updateArrows();
  }

  override layout(): void {
    super.layout();
    this.tenant.fit();
  }

  override destroy(): void {
    if (this.indestructible) {
      // A container that is removed would take the element's handlers along.
      this._$el?.detach();
      return;
    }
    FormFactor.getInstance().off(PropertyChangeEvent.PROPERTY_CHANGE, this.placeTitle, this);
    this.tenant.moveOut();
    this.rovenView.destroy();
    this.headerView.destroy();
    super.destroy();
  }

  private arrange(size: Size): void {
    setProperties(this.rovenView, size).layout();
    this.headerView.invalidateLayout();
  }

  private placeTitle(): void {
    this.navigationItem.middleContent = isPhone() ? this.$plainTitle : this.headerView.$el;
    this.headerView.invalidateLayout();
  }

  private showNode(node: LevelNode, title = titleOf(node, this.widgetMetadata)): void {
    this.node = this.rovenView.node = node;
    this.title = title;
    this.$plainTitle.find('.navigation-bar-title').text(title);
    this.headerView.show(this.rovenPath, title);
  }

  private canStep(step: number): boolean {
    const index = this.nodeIndex + step;
    return index >= 0 && index < (this.nodeList?.length ?? 0);
  }

  private step(step: number): void {
    const { nodeList } = this;
    if (!nodeList || !this.canStep(step)) return;
    const index = this.nodeIndex + step;
    this.nodeIndex = index;
    this.updateArrows();
    promiseOf(nodeList.getItemAt(index)).done((sibling) => {
      // The user may have stepped on, or left, before it arrives.
      if (nodeList === this.nodeList && index === this.nodeIndex) this.showNode(sibling);
    });
  }

  private updateArrows(): void {
    for (const { selector, step } of ARROWS) {
      const isDisabled = !this.canStep(step);
      const $arrow = this.navigationItem.elementsOf('rightContent').find(selector);
      $arrow.toggleClass('state-disabled', isDisabled).attr('aria-disabled', String(isDisabled));
    }
  }
}
