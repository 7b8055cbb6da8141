import type { ReportId } from 'platform/engine-protocol/actions';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { resolved } from 'qv/execution/settled';
import { NavigationController } from 'qv/ui/navigation-controller';
import { SlideTransition } from 'qv/ui/transitions/slide-transition';
import { ViewController } from 'qv/ui/view-controller';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { BreadcrumbHeader } from 'qv/widgets/dorvan/breadcrumb-header';
import {
  type DorvanListOptions,
  DorvanListViewController,
  type RowTap,
} from 'qv/widgets/dorvan/dorvan-list-view-controller';
import { DorvanRovenViewController, type LeafTarget } from 'qv/widgets/dorvan/dorvan-roven-view-controller';
import { type LevelNode, titleOf } from 'qv/widgets/dorvan/levels';

export interface DrillPathOptions {
  reportID: ReportId;
  widgetMetadata: WidgetMetadata;
  /** The title of the top list. */
  title: string;
  presenter: DorvanListOptions['presenter'];
  /** Called when another screen is on top, or the leaf screen shows another node. */
  onChange(): void;
}

/** Resolves when the screen has next arrived on top. */
export function nextAppearance(screen: ViewController): JQuery.Promise<void> {
  const appeared = $.Deferred<void>();
  $(screen).one(ViewController.EVENT_VIEW_DID_APPEAR, () => void appeared.resolve());
  return appeared.promise();
}

/**
 * The screens of a drill-down: the top list, one list for each step down, and perhaps the leaf screen. It answers at
 * once for the path that was last asked for, while its navigation controller may still be sliding there.
 */
export class DrillPath {
  readonly navigation = new NavigationController({ classes: 'dorvan-navigation-contoller' });
  /** The top level first. */
  readonly lists: DorvanListViewController[] = [];

  private leafScreen?: DorvanRovenViewController;
  private isAtLeaf = false;

  constructor(private readonly options: DrillPathOptions) {
    this.navigation.pushViewController(this.addList({ title: options.title }), null, false, false);
  }

  /** The list on top, or the one under the leaf screen. */
  get currentList(): DorvanListViewController {
    return this.lists[this.lists.length - 1];
  }

  /** The leaf screen while it is on top. */
  get leaf(): DorvanRovenViewController | undefined {
    return this.isAtLeaf ? this.leafScreen : undefined;
  }

  get isAtRoot(): boolean {
    return this.lists.length === 1 && !this.isAtLeaf;
  }

  get breadcrumbs(): string[] {
    return this.lists.map(({ title = '' }) => title);
  }

  /** Opens the list of a node's children or, with `leaves`, of all its leaves. It keeps the current list's group. */
  pushList(node: LevelNode, { leaves = false, immediate = false } = {}): void {
    const title = leaves ? getString('All') : titleOf(node, this.options.widgetMetadata);
    this.push(this.addList({ title, node, leaves, swipeID: this.currentList.swipeID }), immediate);
  }

  /** `nodeIndex` is the node's row in the current list. Without one the arrows lead nowhere. */
  pushLeaf({
    nodeIndex,
    ...target
  }: Partial<LeafTarget> & { node: LevelNode; nodeIndex?: number }): DorvanRovenViewController {
    const { nodeList } = this.currentList;
    const siblings = nodeList && nodeIndex !== undefined ? { nodeList, nodeIndex } : undefined;
    this.leafScreen ??= this.createLeafScreen();
    this.leafScreen.visit({ rovenPath: this.breadcrumbs, siblings, ...target });
    this.isAtLeaf = true;
    this.push(this.leafScreen);
    return this.leafScreen;
  }

  /**
   * Drops every screen above the top list, which takes over the group on show. Resolves when they have all left the
   * navigation controller, so that the leaf screen is free for another visit.
   */
  popToRoot(transition: SlideTransition | null): JQuery.Promise<void> {
    const [root] = this.lists;
    if (!this.isAtRoot) {
      root.swipeID = this.currentList.swipeID;
      this.isAtLeaf = false;
      this.lists.length = 1;
      this.navigation.popToRootViewController(transition);
      this.options.onChange();
    }
    return this.navigation.topViewController === root ? resolved(undefined) : nextAppearance(root);
  }

  destroy(): void {
    this.navigation.destroy();
    if (this.leafScreen) setProperties(this.leafScreen, { indestructible: false }).destroy();
    // A list whose push was still waiting is unknown to the navigation controller.
    for (const list of this.lists) list.destroy();
  }

  private addList(
    place: Omit<DorvanListOptions, 'reportID' | 'widgetMetadata' | 'presenter'>,
  ): DorvanListViewController {
    const { reportID, widgetMetadata, presenter } = this.options;
    const list = new DorvanListViewController({ reportID, widgetMetadata, presenter, ...place });
    this.lists.push(list);
    return list.on(DorvanListViewController.CELL_TAPPED, (_event, ...tap: RowTap) => {
      // A row may be tapped twice, or answer late, or belong to a list that is still sliding back in.
      const isOnTop = list === this.currentList && !this.isAtLeaf && list === this.navigation.topViewController;
      if (isOnTop) this.openRow(...tap);
    });
  }

  private createLeafScreen(): DorvanRovenViewController {
    const { reportID, widgetMetadata, onChange } = this.options;
    const screen = new DorvanRovenViewController({ reportID, widgetMetadata, indestructible: true });
    screen.headerView.on(BreadcrumbHeader.EVENT_LABEL_CHANGE, () => this.isAtLeaf && onChange());
    return screen;
  }

  private openRow(...[[nodeIndex], node, isAll, isSummary]: RowTap): void {
    const levelCount = this.options.widgetMetadata.stravelConfiguration.hierarchy.length;
    if (isAll) this.pushList(node, { leaves: true });
    else if (isSummary) this.pushLeaf({ node, isSummary, title: clientText('Summary') });
    else if (node.count && this.lists.length < levelCount) this.pushList(node);
    else this.pushLeaf({ node, nodeIndex });
  }

  private push(screen: ViewController, immediate = false): void {
    screen.navigationItem.backButtonAction = () => this._backButtonAction();
    this.navigation.pushViewController(screen, new SlideTransition(), immediate);
    this.options.onChange();
  }

  /** For the bar's button and the device's alike. The list that comes back takes over the group on show. */
  private _backButtonAction(): void {
    // The screens may still be waiting to leave for the root.
    if (this.isAtRoot) return;
    const { swipeID } = this.currentList;
    if (this.isAtLeaf) this.isAtLeaf = false;
    else this.lists.pop();
    this.currentList.swipeID = swipeID;
    this.navigation.popViewController();
    this.options.onChange();
  }
}
