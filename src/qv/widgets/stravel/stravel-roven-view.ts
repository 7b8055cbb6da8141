/*
 * Shows a title, a dashboard and an arrow for one node at a time. Setting the node writes the
 * title and passes the node to the RovenView, which the rovenView getter builds and adds on first
 * use. Until then the dashboard field is empty, and getRovenDetails reads that field directly so
 * that saving a bookmark does not build a dashboard. The way back is restore, which needs a node
 * to be set beforehand if it is to scroll.
 */
import { Graphics } from 'pixi.js-legacy';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import { setProperties } from 'platform/set-properties';
import type { RovenDetails } from 'qv/data/bookmarks/widget-bookmark';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import type { Renderer } from 'qv/display/renderer';
import { Alignment } from 'qv/layout/alignment';
import { skinned } from 'qv/styles/skin';
import { PixiLabel } from 'qv/ui/pixi-label';
import { PixiView } from 'qv/ui/pixi-view';
import { RovenView } from 'qv/veveravod/client/roven-view';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { keyLabel } from 'qv/widgets/stravel/key-label';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import { requireOptions } from 'qv/widgets/stravel/require-options';

export interface StravelRovenViewOptions {
  reportID: ReportId;
  document: DocumentRecord;
  widgetMetadata: WidgetMetadata;
  renderer: Renderer;
}

const COLORS = skinned(
  { background: 0xf4f4f4, titleBackground: 0xe5e5e9, title: 0x666666, arrow: 0x828299, arrowBorder: 0xffffff },
  { background: 0x1a1a1a, titleBackground: 0x2c2c33, title: 0xe1e1f2, arrow: 0x9da7b1, arrowBorder: 0x343434 },
);

const TITLE = { fontSize: '24px', maxFontSize: 24, minFontSize: 14, padding: 12 };
/** The arrow reaches no further than the margin beside a row's last figure. */
const ARROW = { reach: 8, halfHeight: 12, border: 1 };
const SIDE_MARGIN = 5;
const TOP_MARGIN = 10;

/** The side panel of a hierarchical grid: the dashboard of the node whose row its arrow points at. */
export class StravelRovenView extends PixiView {
  /** Whether the panel has been slid in. `visible` says whether the grid offers it at all. */
  isVisible = false;

  private readonly title = new PixiLabel();
  private readonly rovenArrow = new Graphics();
  private readonly topMargin = setProperties(new PixiView(), { height: TOP_MARGIN });
  private dashboard?: RovenView;
  private shownNode?: OrlaniDataNode;

  constructor(private readonly options: StravelRovenViewOptions) {
    // Checked ahead of super, so a missing option throws before any part of the view has been
    // built.
    requireOptions(options, 'reportID', 'document', 'widgetMetadata');
    super(options);
    const { title, rovenArrow, renderer } = this;
    this.backgroundColor = COLORS.background;
    title.style = { fontSize: TITLE.fontSize, fill: COLORS.title };
    title.paddingLeft = title.paddingRight = TITLE.padding;
    Object.assign(title, { renderer, width: '100%', height: StravelSizes.HEADER_HEIGHT, truncate: true });
    const { maxFontSize, minFontSize } = TITLE;
    Object.assign(title, { autoSize: true, maxFontSize, minFontSize });
    Object.assign(title, {
      hAlign: Alignment.CENTER,
      vAlign: Alignment.MIDDLE,
      backgroundColor: COLORS.titleBackground,
    });

    const { reach, halfHeight, border } = ARROW;
    rovenArrow.lineStyle(border, COLORS.arrowBorder).beginFill(COLORS.arrow);
    // Drawn around y = 0, from (0, -12) to the tip at (-8, 0) and on to (0, 12), so it sticks out
    // to the left of the panel and layout only has to move it down.
    rovenArrow.moveTo(0, -halfHeight).lineTo(-reach, 0).lineTo(0, halfHeight).endFill();
    this.addChild(title);
    this.addChild(rovenArrow);
  }

  /** Made on the first read. */
  get rovenView(): RovenView {
    if (this.dashboard) return this.dashboard;
    const { reportID, document, widgetMetadata, renderer } = this.options;
    this.dashboard = setProperties(new RovenView({ renderer }), {
      viewType: document.viewType,
      reportID,
      widgetMetadata,
      documentConfiguration: document.metadata.configuration,
      header: this.topMargin,
      left: SIDE_MARGIN,
      right: SIDE_MARGIN,
      top: StravelSizes.HEADER_HEIGHT,
      bottom: 0,
    });
    this.addChild(this.dashboard);
    return this.dashboard;
  }

  get currentNode(): OrlaniDataNode | null {
    return this.shownNode ?? null;
  }

  set node(node: OrlaniDataNode) {
    if (node === this.shownNode) return;
    this.shownNode = node;
    this.title.label = keyLabel(node, this.options.widgetMetadata, '\n');
    this.rovenView.node = node;
  }

  /** A copy of the dashboard's state, for a bookmark; empty if the panel has never been shown. */
  getRovenDetails(): RovenDetails {
    if (!this.dashboard) return {};
    const { blockStates, topBlockId: scrollObjectId, selectedBlockIndex } = this.dashboard;
    // The block at the top is saved as scrollObjectId, the name under which restore passes it to
    // scrollToBlock. Cloning detaches the bookmark from later changes in the dashboard.
    return structuredClone({ blockStates, scrollObjectId, selectedBlockIndex });
  }

  /** Takes a copy of a bookmark's state. */
  async restore({ blockStates, selectedBlockIndex, scrollObjectId }: RovenDetails): Promise<void> {
    if (blockStates) this.rovenView.blockStates = structuredClone({ ...blockStates });
    if (selectedBlockIndex !== undefined) this.rovenView.selectedBlockIndex = selectedBlockIndex;
    // Block states and selection have been handed over by now and need no node; scrolling does,
    // because the wait below is for that node's data.
    if (!scrollObjectId || !this.shownNode) return;
    // The engine answers in order, so after this the dashboard has its blocks.
    await this.shownNode.getRoven();
    // The panel may have been destroyed during the wait, which clears the field, so both calls are
    // optional. Layout comes first so that the scrolling finds the new blocks laid out.
    this.dashboard?.layout();
    this.dashboard?.scrollToBlock(scrollObjectId);
  }

  override layout(): void {
    super.layout();
    // Halfway between the header's lower edge and the panel's: a header of 40 in a height of 600
    // would give 320, the middle of the 560 below the header.
    if (!this.destroyed) this.rovenArrow.y = (this.pixelHeight + StravelSizes.HEADER_HEIGHT) / 2;
  }

  override destroy(): this {
    if (this.destroyed) return this;
    // The top margin is listed by itself because it is handed to the dashboard only as its header,
    // and there may be no dashboard. Clearing the field afterwards makes getRovenDetails return an
    // empty record.
    for (const part of [this.dashboard, this.topMargin, this.title, this.rovenArrow]) part?.destroy();
    this.dashboard = undefined;
    this.displayObject.removeFromParent();
    return super.destroy();
  }
}
