/*
 * Adds value axes, category axes, period shading and the baseline setting to the general chart
 * settings. Events of the axes held here and affinity changes of the series are raised again on
 * this object, so a listener can subscribe to the chart settings alone. Replacing a list of axes
 * drops the subscriptions to the old ones before it wires up the new ones.
 */
import type { TQOrientation } from 'qv/chartkit/data/tq-orientation';
import { ChartProperties } from 'qv/chartkit/model/properties/chart-properties';
import type { LinearAxisProperties } from 'qv/chartkit/model/properties/linear-axis-properties';
import { Selectors } from 'qv/chartkit/model/properties/selectors';
import { AxisPropertiesEvents } from 'qv/chartkit/view/events/axis-properties-events';
import { ChartPropertiesEvents } from 'qv/chartkit/view/events/chart-properties-events';
import { LabelPropertiesEvents } from 'qv/chartkit/view/events/label-properties-events';
import { SeriesPropertiesEvents } from 'qv/chartkit/view/events/series-properties-events';
import type { Optional } from 'qv/utils/optional';

const DEFAULT_PERIOD_COLOR = 'rgb(255,255,255)';
const VALUE_AXIS_EVENTS = Object.values(AxisPropertiesEvents);
/**
 * Label changes are relayed for category axes only; a changed label of a value axis raises no
 * event here.
 */
const CATEGORY_AXIS_EVENTS = [...VALUE_AXIS_EVENTS, LabelPropertiesEvents.APPEARANCE_UPDATED];

/** The settings of a chart with axes, which is every chart but a pie. */
export class CartesianChartProperties extends ChartProperties {
  static readonly Orientation = { UP: 0, DOWN: 1, LEFT: 2, RIGHT: 3 } as const;

  orientation: TQOrientation | null = null;

  private shadingSize: number | null = null;
  private shadingOffset: number | null = null;
  private includesZero = false;
  private valueAxes: LinearAxisProperties[] = [];
  private categoryAxes: LinearAxisProperties[] = [];

  /** How many values make one shaded period; null for no shading. */
  get periodShadingSize(): number | null {
    return this.shadingSize;
  }

  /**
   * Null is stored rather than ignored, because it is the value that turns the shading off.
   */
  set periodShadingSize(size: number | null) {
    this.shadingSize = size;
    this.trigger(ChartPropertiesEvents.ADORNMENT_CHANGED);
  }

  /** How many values come before the first full period. */
  get periodShadingOffset(): number | null {
    return this.shadingOffset;
  }

  set periodShadingOffset(offset: number | null) {
    this.shadingOffset = offset;
    this.trigger(ChartPropertiesEvents.ADORNMENT_CHANGED);
  }

  /** Whether the value axis includes zero, from the next commit on. */
  get baseline(): boolean {
    return this.includesZero;
  }

  set baseline(value: Optional<boolean>) {
    if (value == null) return;
    this.includesZero = value;
    this.trigger(ChartPropertiesEvents.BASELINE_CHANGED);
  }

  get oddPeriodShadingColor(): string {
    // With the selector '.chart' this reads the `background-color` of '.chart .periods .period-1'.
    return this.readColor(' .periods .period-1', DEFAULT_PERIOD_COLOR);
  }

  get evenPeriodShadingColor(): string {
    return this.readColor(' .periods .period-2', DEFAULT_PERIOD_COLOR);
  }

  /** The primary and the secondary value axis. */
  get valueAxisProperties(): LinearAxisProperties[] {
    return this.valueAxes;
  }

  set valueAxisProperties(axes: Optional<LinearAxisProperties[]>) {
    // Null or undefined keeps the present axes, but an empty array is truthy and removes them.
    if (axes) this.valueAxes = this.replaceAxes(this.valueAxes, axes, Selectors.Y_LABEL, VALUE_AXIS_EVENTS);
  }

  get categoryAxisProperties(): LinearAxisProperties[] {
    return this.categoryAxes;
  }

  set categoryAxisProperties(axes: Optional<LinearAxisProperties[]>) {
    if (axes) this.categoryAxes = this.replaceAxes(this.categoryAxes, axes, Selectors.X_LABEL, CATEGORY_AXIS_EVENTS);
  }

  /**
   * Fills in the empty hook of the base class, which subscribes it to each series it adopts.
   */
  override onSeriesAffinityChanged(): void {
    this.trigger(SeriesPropertiesEvents.AFFINITY_CHANGED);
  }

  private replaceAxes(
    old: LinearAxisProperties[],
    axes: LinearAxisProperties[],
    labelSelector: string,
    events: string[],
  ) {
    // Has to run before the loop below: an axis that is in both lists would otherwise lose the
    // relay it had just been given.
    for (const axis of old) this.stopListening(axis, ...events);
    for (const axis of axes) {
      this.relay(axis, ...events);
      // A label that the axis brings along is kept. A default one gets the style manager the chart
      // has at this moment, and a manager set later is not handed on to it.
      axis.labelProperties ??= this.createLabel(labelSelector);
    }
    // The caller's array itself is kept, so an axis pushed into it later would be listed but not
    // relayed.
    return axes;
  }
}
