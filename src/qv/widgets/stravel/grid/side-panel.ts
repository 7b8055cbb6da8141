import { Easing, Tween } from '@tweenjs/tween.js';
import { clamp } from 'es-toolkit';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { startTween } from 'platform/tweens';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { isPhone } from 'qv/data/device/form-factor';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { Orientation } from 'qv/layout/orientation';
import { Styles } from 'qv/styles/styles';
import { getString } from 'qv/utils/localization-string-handler';
import { Grid, place, type RowDetails, whenLoaded } from 'qv/widgets/stravel/grid/grid';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { StravelRovenView, type StravelRovenViewOptions } from 'qv/widgets/stravel/stravel-roven-view';

const GRIP_WIDTH = 60;

/**
 * Slides a grid's dashboard panel in and out, and keeps it on the node at its arrow. On a tablet the panel stands
 * beside the rows, on an upright phone it covers them, and a phone on its side has none.
 */
export class SidePanel {
  readonly view: StravelRovenView;

  private readonly grip = document.createElement('div');
  /** How far the panel is in, from 0 to 1. */
  private readonly slide = { share: 0 };
  private tween?: Tween<typeof this.slide>;
  /** The row whose node the panel has, or is waiting for. */
  private row?: RowDetails | null;

  constructor(
    private readonly grid: Grid,
    private readonly host: HTMLElement,
    options: StravelRovenViewOptions,
  ) {
    this.view = setProperties(new StravelRovenView(options), { name: 'panel' });
    options.renderer.addChild(this.view.displayObject);
    $(this.grip)
      .attr({ class: 'stravel-grip', role: 'button', tabindex: 0, 'aria-label': getString('Details') })
      .appendTo(host);
    this.grip.addEventListener('pointerdown', (event) => this.onGripPress(event));
    this.grip.addEventListener('pointermove', (event) => this.onGripMove(event));
    this.grip.addEventListener('lostpointercapture', () => this.toggle());
    this.grip.addEventListener('keydown', ({ key }) => ['Enter', ' '].includes(key) && this.toggle());
    grid.on(Grid.EVENT_MOVE, this.onGridMove, this);
  }

  get isShown(): boolean {
    return this.view.isVisible;
  }

  /** Whether the rows are laid out around the arrow. */
  get usesArrow(): boolean {
    return this.isAvailable && (this.isShown || isPhone());
  }

  toggle(row?: RowDetails | null): void {
    if (this.isShown) this.hide();
    else this.show(row);
  }

  /** Slides the panel in, and the row to its arrow. */
  show(row?: RowDetails | null): void {
    if (!this.isAvailable) return;
    const { grid } = this;
    const target = row ?? grid.rowAtArrow;
    grid.arrange({ hasSpacer: true });
    this.view.isVisible = true;
    this.showRow(target);
    if (target) this.scrollTo(target.index * StravelStyles.ROW_HEIGHT);
    this.slideTo(1);
  }

  hide(): void {
    const { grid } = this;
    this.view.isVisible = false;
    grid.arrange({ rightInset: 0 });
    // The blank room around the rows leaves the screen before it is taken away.
    const { spacerHeight } = grid;
    const end = Math.max(0, grid.rowCount * StravelStyles.ROW_HEIGHT - grid.rowsHeight);
    this.scrollTo(clamp(grid.scrollView.verticalScrollPosition, spacerHeight, spacerHeight + end));
    this.slideTo(0);
  }

  /** Makes room for the panel or takes it back, and leaves the rows alone: for a caller who will place them itself. */
  setShown(isShown: boolean): void {
    this.view.isVisible = isShown;
    this.arrangeGrid();
    this.slideTo(Number(isShown));
  }

  /** Follows a change of the grid's size or rows. */
  layout(): void {
    if (!this.isAvailable) {
      this.tween?.stop();
      this.view.isVisible = false;
      this.slide.share = 0;
    }
    this.arrangeGrid();
    this.placeParts();
  }

  /** Shows the node at the arrow. */
  updateRovenView(): void {
    this.showRow(this.grid.rowAtArrow);
  }

  destroy(): void {
    this.tween?.stop();
    this.row = null;
    this.grip.remove();
    this.view.destroy();
  }

  private get isAvailable(): boolean {
    return this.grid.rowCount > 0 && !(isPhone() && Orientation.getCurrent() === Orientation.LANDSCAPE);
  }

  private get width(): number {
    return Math.min(StravelSizes.ROVEN_WIDTH, this.grid.frame.width);
  }

  /** The rows give way only to a panel that has arrived. */
  private arrangeGrid(): void {
    const isIn = this.isShown && this.slide.share === 1;
    this.grid.arrange({ hasSpacer: this.usesArrow, rightInset: isIn && !isPhone() ? this.width : 0 });
  }

  private placeParts(): void {
    const { view, width, isAvailable } = this;
    const { frame, scrollView } = this.grid;
    const x = Math.round(frame.width - width * this.slide.share);
    place(view, x, 0, width, frame.height);
    view.visible = isAvailable;
    this.grip.style.left = `${x - GRIP_WIDTH / 2}px`;
    this.grip.hidden = !isAvailable;
    this.grip.ariaExpanded = String(this.isShown);
    BackButtonController2.sharedInstence().toggle(this.isShown, () => this.hide(), this.grip);

    const covers = this.isShown && isPhone();
    this.host.classList.toggle('state-covered', covers);
    if (scrollView.scrollingEnabled === covers) scrollView.scrollingEnabled = !covers;
  }

  private slideTo(share: number): void {
    this.tween?.stop();
    const tween = new Tween(this.slide).to({ share }, Styles.TRANSITION_DURATION).easing(Easing.Quintic.Out);
    this.tween = startTween(tween.onUpdate(() => this.placeParts()).onComplete(() => this.onSlideEnd()));
  }

  private onSlideEnd(): void {
    const { scrollView } = this.grid;
    if (!scrollView.isSmoothScrolling) this.layout();
  }

  /** Scrolls along with a slide. The panel settles when both have ended. */
  private scrollTo(y: number): void {
    const { scrollView } = this.grid;
    if (y === scrollView.verticalScrollPosition) return;
    scrollView.scrollTo(scrollView.horizontalScrollPosition, y, Styles.TRANSITION_DURATION).done(() => {
      if (!this.tween?.isPlaying()) this.layout();
    });
  }

  private onGridMove(): void {
    if (this.isShown && !this.tween?.isPlaying() && !this.grid.scrollView.isSmoothScrolling) this.updateRovenView();
  }

  private showRow(row: RowDetails | null): void {
    this.row = row;
    const show = (node: OrlaniDataNode) => {
      if (this.row === row) this.view.node = node;
    };
    if (row) whenLoaded(row, show);
  }

  /** However far the grip is dragged, letting go of it toggles the panel. */
  private onGripPress(event: PointerEvent): void {
    if (!event.isPrimary || event.button !== 0) return;
    event.preventDefault();
    this.grip.setPointerCapture(event.pointerId);
    this.tween?.stop();
    this.grid.scrollView.stopScrolling();
    if (this.isShown) this.grid.arrange({ rightInset: 0 });
    this.updateRovenView();
  }

  private onGripMove({ pointerId, pageX: x, pageY: y }: PointerEvent): void {
    if (!this.grip.hasPointerCapture(pointerId)) return;
    this.slide.share = clamp((this.grid.frame.width - this.grid.fromPage({ x, y }).x) / this.width, 0, 1);
    this.placeParts();
  }
}
