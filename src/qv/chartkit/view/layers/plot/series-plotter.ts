import type { RgbChannels } from 'qv/chartkit/data/color-forms';
import type { SeriesProperties } from 'qv/chartkit/model/properties/series-properties';
import type { TQContext } from 'qv/chartkit/src/charts/tq-context';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';
import { ChartPlotter } from 'qv/chartkit/view/layers/plot/chart-plotter';
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import type { RecordKinds, RecordLists, Transition } from 'qv/chartkit/view/layers/record-pairing';

/** The opacity of a series that is not the selected one. */
const DIMMED = 1 / 3;
const UNPAINTED: RgbChannels = { r: 128, g: 128, b: 128 };

type SeriesList = readonly SeriesProperties[];
/** Numbers by series index. */
type PerSeries = readonly (readonly number[])[];

/** What a plot layer needs of the plotter of its series. */
export interface SeriesRenderer {
  render(canvas: Canvas2DContext, context: TQContext | null, series: SeriesList): void;
  renderTransition(canvas: Canvas2DContext, context: TQContext, transition: Transition, progress: number): void;
}

/** What one series is drawn on and from. */
export interface Scene {
  canvas: Canvas2DContext;
  area: PlotArea;
  context: TQContext;
  series: SeriesProperties;
  allSeries: SeriesList;
}

/** A record on its way to another. */
export interface Move<Record> {
  from: Record;
  to: Record;
  progress: number;
}

/** The series' own colour. */
export function colorOf(series: SeriesProperties): RgbChannels {
  return series.palette?.color ?? UNPAINTED;
}

/** Full for the selected series, dimmed for the others. */
export function opacityOf(series: SeriesProperties): number {
  return series.isSelected ? 1 : DIMMED;
}

/** Base of the plotters that draw one kind of plot record, at rest or as one frame of a transition. */
export abstract class SeriesPlotter<Kind extends keyof RecordKinds> extends ChartPlotter implements SeriesRenderer {
  protected abstract readonly kind: Kind;
  /** Whether the axis lines within the plot area make way for the series. */
  protected readonly clearsPlotArea: boolean = true;

  protected abstract drawSeries(scene: Scene, records: readonly RecordKinds[Kind][]): void;

  protected abstract drawMoves(scene: Scene, moves: readonly Move<RecordKinds[Kind]>[]): void;

  /** Draws the series in the order of the list. */
  render(canvas: Canvas2DContext, context: TQContext | null, allSeries: SeriesList): void {
    const area = this.plotArea;
    if (!area || !context || context.isCorrupt) return;
    if (this.clearsPlotArea) canvas.clearRect(area.x, area.y, area.width, area.height);
    const lists: { [K in keyof RecordKinds]: RecordLists<K> | null } = context;
    for (const series of allSeries) {
      const records = lists[this.kind]?.[series.index];
      if (records?.length) this.drawSeries({ canvas, area, context, series, allSeries }, records);
    }
  }

  renderTransition(canvas: Canvas2DContext, context: TQContext, { pairs, series }: Transition, progress: number): void {
    const { from, to } = pairs[this.kind];
    this.renderAnimationFrame(canvas, context, from, to, series, progress);
  }

  /** Draws a frame in which all records have come equally far. The lists of a series are equally long. */
  renderAnimationFrame(
    canvas: Canvas2DContext,
    context: TQContext,
    from: RecordLists<Kind>,
    to: RecordLists<Kind>,
    series: SeriesList,
    progress: number,
  ): void {
    const indices = from.map((records) => records.map((_, index) => index));
    const progresses = from.map((records) => records.map(() => progress));
    this.renderAnimationFrameAt(canvas, context, from, to, series, indices, progresses);
  }

  /** Draws a frame of the records at the given indices, each with a progress of its own. */
  renderAnimationFrameAt(
    canvas: Canvas2DContext,
    context: TQContext,
    from: RecordLists<Kind>,
    to: RecordLists<Kind>,
    allSeries: SeriesList,
    indices: PerSeries,
    progresses: PerSeries,
  ): void {
    const area = this.plotArea;
    if (!area) return;
    for (const series of allSeries) {
      const own = series.index;
      const moves = (indices[own] ?? [])
        .map((index, at) => ({ from: from[own][index], to: to[own]?.[index], progress: progresses[own][at] }))
        .filter((move) => move.from && move.to);
      if (moves.length > 0) this.drawMoves({ canvas, area, context, series, allSeries }, moves);
    }
  }
}
