import { range } from 'es-toolkit';
import type { Rgba32 } from 'qv/chartkit/data/color-forms';
import type { Axis, AxisId } from 'qv/chartkit/view/dynamic/axes/Axis';
import { blend, type ChartState } from 'qv/chartkit/view/dynamic/transition/chart-state';
import type { TransitionManager } from 'qv/chartkit/view/dynamic/transition/TransitionManager';
import { LabelPool } from 'qv/chartkit/view/dynamic/utils/label-pool';
import { fillBox, paintOf } from 'qv/chartkit/view/dynamic/utils/paint';

/** A tick as it stands at the moment, in pixels from the plot frame's top or left. */
export interface PlacedTick {
  /** Its rank in the scale. */
  tick: number;
  position: number;
}

/** How far rounding may push a tick out of the plot frame. */
const EDGE_TOLERANCE = 0.01;

/** Draws the line, the grid and the labels of one axis. */
export abstract class AxisPlot {
  protected readonly _labels: LabelPool;

  constructor(protected readonly _transMan: TransitionManager) {
    this._labels = new LabelPool(_transMan._labelOverlay);
  }

  abstract draw(): void;

  clear(): void {
    this._labels.clear();
  }

  destroy(): void {
    this._labels.destroy();
  }

  /** The ticks that lie within the plot frame. If they `glide`, each comes from where the tick of its rank stood. */
  protected placeTicks(axisOf: (state: ChartState) => Axis, glide: boolean): PlacedTick[] {
    const { morph, to } = this._transMan;
    const axis = axisOf(to);
    return Array.from({ length: axis.tickCount }, (_, tick) => {
      const positionIn = (state: ChartState) => axisOf(state).positionOf(axisOf(state).tickValue(tick));
      return { tick, position: glide ? blend(morph, positionIn) : positionIn(to) };
    }).filter(({ position }) => position >= -EDGE_TOLERANCE && position <= axis.size + EDGE_TOLERANCE);
  }

  /** What a scale says, also at the ticks that have yet to glide into the plot frame. */
  protected textsOf(axis: Axis, dimension: AxisId, series?: number): string[] {
    const { data } = this._transMan.to;
    return range(axis.tickCount).map((tick) => data.formatTick(axis.tickValue(tick), axis, dimension, series));
  }

  /** A line across the plot frame, `position` below its top. */
  protected drawHorizontalLine(position: number, color?: Rgba32, thickness = 0): void {
    const { _dynamicChart, _plotX, _plotY, _plotWidth } = this._transMan;
    const line = { x: _plotX, y: _plotY + position, width: _plotWidth, height: thickness };
    fillBox(_dynamicChart, line, paintOf(color));
  }

  protected drawVerticalLine(position: number, color?: Rgba32, thickness = 0): void {
    const { _dynamicChart, _plotX, _plotY, _plotHeight } = this._transMan;
    const line = { x: _plotX + position, y: _plotY, width: thickness, height: _plotHeight };
    fillBox(_dynamicChart, line, paintOf(color));
  }
}
