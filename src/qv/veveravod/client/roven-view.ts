import { clamp } from 'es-toolkit';
import type { DataRecord } from 'platform/engine-protocol/data';
import { MOUSE_IDENTIFIER, type ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import { FormFactor } from 'qv/data/device/form-factor';
import { ViewType } from 'qv/data/view-type';
import { resolved } from 'qv/execution/settled';
import { Orientation } from 'qv/layout/orientation';
import type { GestureRecord } from 'qv/ui/pixi-gr';
import type { PixiViewOptions } from 'qv/ui/pixi-view';
import { isSet } from 'qv/ui/viewClasses/validating-view';
import type { PixiBlockRenderer } from 'qv/veveravod/client/blocks/pixi-block-renderer';
import { DashboardView } from 'qv/veveravod/client/dashboard-view';
import { ARRANGEMENTS, type Arrangement, type RovenState } from 'qv/veveravod/client/roven/arrangements';
import { placeOf } from 'qv/veveravod/client/roven/grid-places';

const CORNER_RADIUS = 8;

/**
 * A node's dashboard, arranged for the device and the way it is held. A tap selects a block, and only the selected
 * block takes input; every other drag scrolls, and ends the selection.
 */
export class RovenView extends DashboardView {
  static readonly STATE_PHONE_PORTRAIT = 'phonePortrait';
  static readonly STATE_PHONE_LANDSCAPE = 'phoneLandscape';
  static readonly STATE_TABLET_PORTRAIT = 'tabletPortrait';
  static readonly STATE_TABLET_LANDSCAPE = 'tabletLandscape';
  static readonly STATE_STRAVEL = 'stravel';

  /** In a grid's side panel the blocks stand in one column, whatever the device. */
  viewType?: string;

  private readonly arrangements = new Map<RovenState, Arrangement>();
  private viewState?: RovenState;
  private selectedIndex?: number | null;
  private hovered?: PixiBlockRenderer;
  private press?: ScenePointerEvent;

  constructor(options: PixiViewOptions = {}) {
    super(options);
    this.handleDownEvent = (event) => {
      this.press = event;
    };
    this.handleMouseMoveEvent = (event) => this.hover(this.blockAt(this.indexAt(event)));
    this.on(RovenView.EVENT_SCROLL_STOP, (_event, { horizontalPageIndex }) => {
      if (this.viewState === RovenView.STATE_PHONE_LANDSCAPE) this.selectedBlockIndex = horizontalPageIndex;
    });
  }

  get selectedBlockIndex(): number | null | undefined {
    return this.selectedIndex;
  }

  set selectedBlockIndex(index: number | null | undefined) {
    if ((index ?? null) === (this.selectedIndex ?? null)) return;
    this.selectedIndex = index;
    for (const block of this.blocks) block.selected = block.path?.[0] === index;
    // On an upright phone, the selected block is larger than the others.
    if (this.viewState === RovenView.STATE_PHONE_PORTRAIT) this.layout();
  }

  /** The first block in view. */
  get topBlockIndex(): number {
    const [first] = this.layoutHandler?.getItemsInView(this.viewport.offsets(0, -this.headerHeight)) ?? [];
    return first?.path[0] ?? 0;
  }

  get topBlockId(): string | null {
    return this.items[this.topBlockIndex]?.id ?? null;
  }

  /** Brings a block to the view's corner at once, as far as the content allows. An unknown id means the first block. */
  scrollToBlock(id: string | null | undefined): JQuery.Promise<void> {
    const index = this.items.findIndex((item) => item.id === id);
    const bounds = typeof id === 'string' && this.boundsOf(Math.max(0, index));
    if (bounds) this.jumpTo(bounds.x, bounds.y);
    return resolved(undefined);
  }

  override layout(): void {
    if (this.destroyed) return;
    const state = this.chooseState();
    if (state === this.viewState) {
      this.fit();
      super.layout();
      return;
    }
    const focalIndex = this.selectedIndex ?? this.topBlockIndex;
    // The blocks are placed once, when the view has reached the focal one.
    this.blockRender = true;
    this.enter(state);
    super.layout();
    this.reveal(focalIndex);
    // The page in view takes input, as after a swipe.
    if (state === RovenView.STATE_PHONE_LANDSCAPE) this.selectedBlockIndex = focalIndex;
    this.blockRender = false;
    this.invalidateRenderers();
  }

  override handleTap(record: GestureRecord): void {
    const index = this.indexAt(this.press);
    if (index === undefined || index === this.selectedIndex) {
      super.handleTap(record);
      return;
    }
    this.selectKeeping(index, index);
    if (this.viewState === RovenView.STATE_PHONE_PORTRAIT) this.setScrollPosition(0, this.centredOn(index), true);
    else this._startAnimationIfOutOfBounds();
  }

  override handleDrag(record: GestureRecord): void {
    if (record.moveCount === 0 && this.press) this.startDrag(this.press);
    super.handleDrag(record);
  }

  /** A finger that rests on any other block may still go on to scroll. */
  override handleLongPress(record: GestureRecord): void {
    if (this.selectedBlockAt(this.press)) super.handleLongPress(record);
  }

  override handleMouseWheel(event: WheelEvent): boolean {
    const scrolled = super.handleMouseWheel(event);
    if (scrolled) this.selectedBlockIndex = null;
    return scrolled;
  }

  override destroy(): this {
    super.destroy();
    for (const { layout } of this.arrangements.values()) layout.destroy();
    this.arrangements.clear();
    this.hovered = this.press = undefined;
    return this;
  }

  protected override onItemsChange(): void {
    this.fit();
  }

  protected override fill(block: PixiBlockRenderer, index: number, data: DataRecord): void {
    super.fill(block, index, data);
    const isInGrid = this.viewState === RovenView.STATE_TABLET_LANDSCAPE;
    const { colSpan, rowSpan } = isInGrid ? placeOf(this.items[index]) : { colSpan: 1, rowSpan: 1 };
    const cornerRadius = this.arrangement?.isFullBleed ? 0 : CORNER_RADIUS;
    Object.assign(block, { colSpan, rowSpan, cornerRadius, selected: index === this.selectedIndex });
  }

  private get arrangement(): Arrangement | undefined {
    return this.viewState && this.arrangements.get(this.viewState);
  }

  private chooseState(): RovenState {
    if (this.viewType === ViewType.STRAVEL) return RovenView.STATE_STRAVEL;
    return `${FormFactor.getCurrent()}${Orientation.getCurrent() === Orientation.PORTRAIT ? 'Portrait' : 'Landscape'}`;
  }

  private enter(state: RovenState): void {
    const arrangement = this.arrangements.get(state) ?? ARRANGEMENTS[state](this);
    this.arrangements.set(state, arrangement);
    this.viewState = state;
    this._stopScroll();
    this.fit();
    this.layoutHandler = arrangement.layout;

    const { paging } = arrangement;
    if (!paging) return;
    this.horizontalPagingEnabled = paging.horizontal;
    this.verticalPagingEnabled = paging.vertical;
    this.enableHorizontalScrollBar = paging.horizontal && !paging.vertical;
    this.enableVerticalScrollBar = !this.enableHorizontalScrollBar;
  }

  private fit(): void {
    const { pixelWidth: width, pixelHeight: height, items, selectedIndex } = this;
    const configurationAt = (index: number) => this.configurationAt(index);
    this.arrangement?.fit?.({ width, height, items, selectedIndex, configurationAt });
  }

  /** Goes to the block's page, or where there are no pages, centres it. */
  private reveal(index: number): void {
    const { paging } = this.arrangement ?? {};
    const bounds = this.boundsOf(index);
    if (paging?.horizontal) this.jumpTo(bounds?.x ?? 0, bounds?.y ?? 0);
    else if (paging) this.jumpTo(0, index > 0 ? this.centredOn(index) : 0);
  }

  /** Scrolls at once to the position or, on an axis with pages, to the page that holds it. */
  private jumpTo(x: number, y: number): void {
    const { pixelWidth, pixelHeight, axisX, axisY } = this;
    const toPage = (position: number, size: number) => Math.floor((position + 1) / size) * size;
    // A movement that is still under way would lead back to where it was going.
    this._stopScroll();
    this.setScrollPosition(
      -clamp(axisX.pagingEnabled ? toPage(x, pixelWidth) : x, 0, axisX.limit),
      -clamp(axisY.pagingEnabled ? toPage(y, pixelHeight) : y, 0, axisY.limit),
    );
    // A resize goes back to the page that was last assigned.
    this.forgetPages();
    if (axisX.pagingEnabled) axisX.cachedPage = axisX.pageIndex;
    if (axisY.pagingEnabled) axisY.cachedPage = axisY.pageIndex;
  }

  /** The scroll position that brings a block as near to the middle as the content allows. */
  private centredOn(index: number): number {
    const { y = 0, height = 0 } = this.boundsOf(index) ?? {};
    return clamp(Math.round(y + this.headerHeight - (this.pixelHeight - Number(height)) / 2), 0, this.axisY.limit);
  }

  /** Changes the selection so that the block under the finger stays where it is, whichever block shrinks. */
  private selectKeeping(index: number | null, steadyIndex = 0): void {
    const before = this.boundsOf(steadyIndex)?.y ?? 0;
    this.selectedBlockIndex = index;
    this.verticalScrollPosition += (this.boundsOf(steadyIndex)?.y ?? 0) - before;
  }

  private startDrag(press: ScenePointerEvent): void {
    // After a long press the block has the pointer already.
    if (!this.takesInput) return;
    if (!this.selectedBlockAt(press)?.handlesEvent('drag', { originalEvent: press })) {
      this.selectKeeping(null, this.indexAt(press));
      return;
    }
    this._stopScroll();
    this._childrenInteraction(true);
    this._dispatchPixiEvent(press.withType(press.identifier === MOUSE_IDENTIFIER ? 'mousedown' : 'touchstart'));
    if (this._lastEvent) this._dispatchPixiEvent(this._lastEvent);
  }

  private hover(block: PixiBlockRenderer | undefined): void {
    if (block === this.hovered) return;
    this.hovered?.mouseOverOut();
    this.hovered = block;
    block?.mouseOverIn();
  }

  private boundsOf(index: number) {
    return index < this.items.length ? this.layoutHandler?.getBoundsForItem?.(index) : undefined;
  }

  private indexAt(event: ScenePointerEvent | undefined): number | undefined {
    if (!event) return undefined;
    const { x, y } = event.getLocalPosition(this.displayObject);
    const [left, top] = [this.horizontalScrollPosition, this.verticalScrollPosition - this.headerHeight];
    return y + top < 0 ? undefined : this.layoutHandler?.getItemAtPoint?.(x + left, y + top)?.path[0];
  }

  private blockAt(index: number | undefined): PixiBlockRenderer | undefined {
    return isSet(index) ? this.blocks.find((block) => block.visible && block.path?.[0] === index) : undefined;
  }

  private selectedBlockAt(event: ScenePointerEvent | undefined): PixiBlockRenderer | undefined {
    const block = this.blockAt(this.indexAt(event));
    return block?.selected ? block : undefined;
  }
}
