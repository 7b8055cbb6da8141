import { setProperties } from 'platform/set-properties';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { Alignment } from 'qv/layout/alignment';
import type { PixiView } from 'qv/ui/pixi-view';
import type { LevelStats } from 'qv/widgets/stravel/data/micro-chart-columns';
import { Grid, place } from 'qv/widgets/stravel/grid/grid';
import type { RenderQuality } from 'qv/widgets/stravel/grid/render-quality';
import { initialized } from 'qv/widgets/stravel/grid-pane';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import { StravelTextBox } from 'qv/widgets/stravel/pixi/stravel-text-box';
import { StravelNumericColumns } from 'qv/widgets/stravel/stravel-numeric-columns';
import { TriangleView } from 'qv/widgets/stravel/triangle-view';

const POPOVER_FONT_SIZE = '16px';
const POINTER = { width: 30, height: 10 };

function discard(view: PixiView | undefined): undefined {
  view?.displayObject.removeFromParent();
  view?.renderer?.invalidate();
  view?.destroy();
}

/** Singles out one column of a flat grid: its whole title across the header band and, for numbers, bars over the rows. */
export class ColumnFocus {
  /** The title of the column whose bars were shown last. */
  stravelNumericColumnSelected?: string;

  private popover?: StravelTextBox;
  private pointer?: TriangleView;
  /** From the key column's edge. */
  private pointerOffset = 0;
  /** The grid's sideways position when the popover appeared. */
  private shownAt = 0;
  private bars?: StravelNumericColumns;

  constructor(
    private readonly grid: Grid,
    private readonly quality: RenderQuality,
    private readonly currentStats: () => LevelStats | undefined,
  ) {
    grid.on(Grid.EVENT_MOVE, this.onMove, this);
  }

  get showsPopover(): boolean {
    return this.popover !== undefined;
  }

  get stravelNumericColumnsVisible(): boolean {
    return this.bars !== undefined;
  }

  /** With `x`, a triangle points down at that place of the canvas. */
  showPopover(title: string, x?: number): void {
    const { styles, frame, scrollView } = this.grid;
    this.hidePopover();
    this.shownAt = scrollView.horizontalScrollPosition;
    this.popover = this.add(new StravelTextBox({ label: title }), 'headerPopover');
    this.popover.style = { fontSize: POPOVER_FONT_SIZE, fill: styles.COLUMN_HEADER_FONT_COLOR };
    this.popover.backgroundColor = styles.COLUMN_HEADER_BACKGROUND;
    setProperties(this.popover, { hAlign: Alignment.CENTER, vAlign: Alignment.MIDDLE, wordWrap: true, truncate: true });
    if (x !== undefined) {
      this.pointer = setProperties(this.add(new TriangleView(), 'headerPointer'), {
        color: styles.COLUMN_HEADER_BACKGROUND,
      });
      this.pointerOffset = x - frame.keyWidth;
    }
    this.layout();
    BackButtonController2.sharedInstence().toggle(true, () => this.hideNumericColumns(), scrollView.el);
  }

  /** Does nothing for a title that no visible column has. */
  showNumericColumns(title: string): void {
    const { collection, options, rows } = this.grid;
    const { renderer, widgetMetadata, columns } = options;
    const column = columns.visibleColumnObjects.find((candidate) => candidate.title === title);
    if (!column || !this.isOnStage) return;
    discard(this.bars);
    this.stravelNumericColumnSelected = title;
    this.bars = new StravelNumericColumns({
      renderer,
      collection,
      widgetMetadata,
      column,
      currentStats: this.currentStats,
    });
    setProperties(this.bars, { name: 'numericColumns', blockRender: false });
    // Just above the rows, so that the header band covers the bars that scroll out.
    renderer.stage.addChildAt(this.bars.displayObject, renderer.stage.getChildIndex(rows.displayObject) + 1);
    this.quality.holdLow = true;
    this.showPopover(title);
  }

  /** Takes away the bars and the popover. */
  hideNumericColumns(): void {
    if (this.bars) this.quality.holdLow = false;
    this.bars = discard(this.bars);
    this.hidePopover();
  }

  destroy(): void {
    this.bars = discard(this.bars);
    this.hidePopover();
  }

  /** A grid still hears taps while it leaves, when the shared stage has been cleared for the next document. */
  private get isOnStage(): boolean {
    return this.grid.rows.displayObject.parent === this.grid.options.renderer.stage;
  }

  private hidePopover(): void {
    this.popover = discard(this.popover);
    this.pointer = discard(this.pointer);
    BackButtonController2.sharedInstence().remove(this.grid.scrollView.el);
  }

  private add<View extends PixiView>(view: View, name: string): View {
    const { renderer } = this.grid.options;
    renderer.addChild(Object.assign(initialized(view), { renderer, name }).displayObject);
    return view;
  }

  /** A title that stayed while its column scrolled away would head another column's values. */
  private onMove(): void {
    const travel = Math.abs(this.grid.scrollView.horizontalScrollPosition - this.shownAt);
    if (!this.bars && travel > POINTER.width) this.hidePopover();
    this.layout();
  }

  private layout(): void {
    const { popover, pointer, bars } = this;
    const { frame, rowsHeight, scrollView } = this.grid;
    const { keyWidth: left, width } = frame;
    const top = StravelSizes.HEADER_HEIGHT;
    if (popover) place(popover, left, 0, width - left, top);
    if (pointer) place(pointer, left + this.pointerOffset - POINTER.width / 2, top, POINTER.width, POINTER.height);
    if (bars) place(bars, left, top, width - left, rowsHeight);
    bars?.scrollTo(0, scrollView.verticalScrollPosition);
  }
}
