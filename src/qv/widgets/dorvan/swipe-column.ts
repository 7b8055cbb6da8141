import { Easing, Tween } from '@tweenjs/tween.js';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { DataRecord, NodeReference } from 'platform/engine-protocol/data';
import { setProperties } from 'platform/set-properties';
import { startTween } from 'platform/tweens';
import type { MicroChartGenerator } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { OrlaniData } from 'qv/data/orlani-data';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import type { Size } from 'qv/geom/size';
import { PkData } from 'qv/pelisk/pk-data';
import { type ColumnContext, ListColumn } from 'qv/widgets/dorvan/list-column';
import type { RowMetrics } from 'qv/widgets/dorvan/row-metrics';
import { SwipeHolder } from 'qv/widgets/dorvan/swipe-holder';
import { painterFor, type SwipePainter } from 'qv/widgets/dorvan/swipe-painters';
import type { Side } from 'qv/widgets/dorvan/swipe-side';

const SLIDE_MS = 300;

/** The values of one swipe group: the right half of a split list, or a layer over the whole of a stacked one. */
export class SwipeColumn extends ListColumn<SwipeHolder> {
  private readonly painter: SwipePainter;
  private listWidth = 0;
  private summary?: DataRecord;
  private slide?: Tween<{ x: number; alpha: number }>;
  private isDestroyed = false;

  constructor(
    context: ColumnContext,
    readonly dataObject: DataObjectRecord,
    private readonly generator: MicroChartGenerator | undefined,
    hasSummary: boolean,
  ) {
    super(context);
    this.painter = painterFor({ ...context, dataObject, generator });
    if (hasSummary) this.summaryCell = new SwipeHolder(this.painter.create(true));
  }

  /** The series of a chart that stands out, and whose values the labels show. */
  get selectedSeriesIndex(): number {
    return this.generator?.selectedSeriesIndex ?? 0;
  }

  set selectedSeriesIndex(index: number) {
    if (this.generator) this.generator.selectedSeriesIndex = index;
    this.refill();
  }

  /** Asks for what depends on the listed node. The engine answers in order, so ask before the rows are read. */
  load(node: NodeReference | undefined, rows: 'children' | 'leaves'): void {
    const { reportID } = this.context;
    const { generator, summaryCell } = this;
    const { id } = this.dataObject;
    if (generator && this.painter.sharesRange) {
      OrlaniData.stats(reportID, node, [id], rows).done((stats) => {
        const range = stats?.[id];
        if (!range) return;
        // The length of a bar means nothing unless it starts at zero.
        generator.minimum = Math.min(range.min, 0);
        generator.maximum = Math.max(range.max, 0);
        this.refill();
      });
    }
    if (summaryCell) {
      OrlaniData.node(reportID, node, [id]).done(({ data }) => {
        this.summary = data?.[id];
        this.fillSummary();
      });
    }
  }

  /** Takes the size of the whole list. */
  override fit({ width, height }: Size, metrics: RowMetrics): void {
    this.listWidth = width;
    this.painter.restyle?.(metrics.style);
    super.fit({ width: metrics.style === 'STACKED' ? width : Math.ceil(width / 2), height }, metrics);
    if (!this.slide?.isPlaying()) this.scene.x = this.restingX;
  }

  /** Follows the list's rows again, sliding in from a side if there is one. */
  enter(side?: Side): void {
    this.slide?.stop();
    setProperties(this.collectionView, { watch: true, blockRender: false }).invalidateRenderers();
    setProperties(this.scene, { x: side ? this.offstageX(side) : this.restingX, alpha: side ? 0 : 1 });
    if (side) this.slideTo({ x: this.restingX, alpha: 1 }, () => this.scene.position.set(this.restingX, 0));
    this.context.renderer.invalidate();
  }

  /** Keeps its cells as they are, since the rows no longer bring this group's data, and leaves the scene. */
  leave(side?: Side): void {
    this.slide?.stop();
    setProperties(this.collectionView, { watch: false, blockRender: true });
    if (side) this.slideTo({ x: this.offstageX(side), alpha: 0 }, () => this.scene.removeFromParent());
    else this.scene.removeFromParent();
  }

  override destroy(): void {
    this.isDestroyed = true;
    this.slide?.stop();
    super.destroy();
  }

  protected createCell(): SwipeHolder {
    return new SwipeHolder(this.painter.create(false));
  }

  protected fill(cell: SwipeHolder, node: OrlaniDataNode): void {
    this.paint(cell, node.data[this.dataObject.id]);
  }

  private get restingX(): number {
    return this.listWidth - this.collectionView.pixelWidth;
  }

  private offstageX(side: Side): number {
    return side > 0 ? this.listWidth : -this.collectionView.pixelWidth;
  }

  /** It fades on the way, because in a split list it passes over the titles. */
  private slideTo(end: { x: number; alpha: number }, done: () => void): void {
    const { scene } = this;
    const tween = new Tween({ x: scene.x, alpha: scene.alpha })
      .to(end, SLIDE_MS)
      .easing(Easing.Cubic.Out)
      .onUpdate((values) => {
        Object.assign(scene, values);
        this.context.renderer.invalidate();
      })
      .onComplete(done);
    this.slide = startTween(tween);
  }

  private refill(): void {
    this.collectionView.invalidateRenderers();
    this.fillSummary();
  }

  private fillSummary(): void {
    if (this.summaryCell && !this.isDestroyed) this.paint(this.summaryCell, this.summary);
  }

  private paint({ swipeObject }: SwipeHolder, record: DataRecord | undefined): void {
    swipeObject.visible = record !== undefined;
    if (record) this.painter.fill(swipeObject, new PkData(record));
  }
}
