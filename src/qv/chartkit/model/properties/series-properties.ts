/*
 * Holds what can be set for one series and reports changes as events, to which the chart
 * properties subscribe when they adopt the series. Selection takes two steps: `isSelected`
 * announces the change, and the chart then clears the other series through `setSelected`, which
 * stays silent so that no further round starts. The palette is handed in by the chart, while the
 * alert and target colours are read from the style sheet on each access.
 */
import type { TQChartType } from 'qv/chartkit/data/tq-chart-type';
import type { TQSeriesPalette } from 'qv/chartkit/data/tq-series-palette';
import { LabelledProperties } from 'qv/chartkit/model/properties/styled-properties';
import { SeriesPropertiesEvents } from 'qv/chartkit/view/events/series-properties-events';
import type { ChartColorRgba } from 'qv/chartkit/view/utils/chart-color-rgba';
import type { AlertLevel } from 'qv/data/alert-type';
import type { Optional } from 'qv/utils/optional';

const DEFAULT_TARGET_COLOR = 'rgb(0, 0, 0)';

/** The settings of one series. The model makes new ones for every data set. */
export class SeriesProperties extends LabelledProperties {
  /**
   * Each default serves both the start and the end colour of its level, so without style rules the
   * two are equal.
   */
  static readonly DEFAULT_POSITIVE_COLOR = 'rgb(69, 196, 0)';
  static readonly DEFAULT_NEGATIVE_COLOR = 'rgb(255, 54, 0)';
  static readonly DEFAULT_FAIR_COLOR = 'rgb(235, 176, 0)';
  static readonly DEFAULT_NEUTRAL_COLOR = 'rgb(174, 174, 174)';

  type: TQChartType | null = null;
  title: string | null = null;
  /** The series' place, kept by the chart properties; -1 until it has one. */
  index = -1;
  isVisible: boolean | null = null;
  /** Gives a compare bar its alert level. Without it, the level follows from the target and `isUpGood`. */
  alertFunction: (() => Optional<AlertLevel>) | null = null;

  private selected = false;
  private standardDevOn = false;
  private axisAffinity = 0;
  private upGood = true;
  private ownPalette: TQSeriesPalette<ChartColorRgba> | null = null;

  get isSelected(): boolean {
    return this.selected;
  }

  set isSelected(value: Optional<boolean>) {
    // An unchanged value is dropped here, so selecting a series twice raises one event. If series
    // 0 is selected and series 2 is set to true, the event carries 2 and the chart then deselects
    // series 0.
    if (value == null || value === this.selected) return;
    this.selected = value;
    this.trigger(SeriesPropertiesEvents.SELECTION_CHANGED, this.index);
  }

  /** Like `isSelected`, without the event. */
  setSelected(value: boolean): void {
    this.selected = value;
  }

  get isStandardDevOn(): boolean {
    return this.standardDevOn;
  }

  set isStandardDevOn(value: Optional<boolean>) {
    if (value == null) return;
    this.standardDevOn = value;
    this.trigger(SeriesPropertiesEvents.STANDARD_DEV_CHANGED);
  }

  get affinity(): number {
    return this.axisAffinity;
  }

  set affinity(value: Optional<number>) {
    // The loose comparison stops null and undefined but lets 0, the initial affinity, through.
    if (value == null) return;
    this.axisAffinity = value;
    this.trigger(SeriesPropertiesEvents.AFFINITY_CHANGED);
  }

  get isUpGood(): boolean {
    return this.upGood;
  }

  set isUpGood(value: Optional<boolean>) {
    if (value == null) return;
    this.upGood = value;
    this.trigger(SeriesPropertiesEvents.UP_IS_SETTING_CHANGED);
  }

  get palette(): TQSeriesPalette<ChartColorRgba> | null {
    return this.ownPalette;
  }

  set palette(value: Optional<TQSeriesPalette<ChartColorRgba>>) {
    // When the chart's palette list is too short for this series, undefined arrives and is
    // ignored, so the old colours stay.
    if (value == null) return;
    this.ownPalette = value;
    // The index goes along with the event, so it has to be set before the palette, as the chart
    // does when it adopts a series.
    this.trigger(SeriesPropertiesEvents.PALETTE_CHANGED, this.index, value);
  }

  get positiveStartColor(): string {
    // With the selector '.chart .line' this reads the rule for '.chart .line .positive .start'.
    // The getters below differ only in suffix and fallback.
    return this.readColor(' .positive .start', SeriesProperties.DEFAULT_POSITIVE_COLOR);
  }

  get positiveEndColor(): string {
    return this.readColor(' .positive .end', SeriesProperties.DEFAULT_POSITIVE_COLOR);
  }

  get fairStartColor(): string {
    return this.readColor(' .fair .start', SeriesProperties.DEFAULT_FAIR_COLOR);
  }

  get fairEndColor(): string {
    return this.readColor(' .fair .end', SeriesProperties.DEFAULT_FAIR_COLOR);
  }

  get negativeStartColor(): string {
    return this.readColor(' .negative .start', SeriesProperties.DEFAULT_NEGATIVE_COLOR);
  }

  get negativeEndColor(): string {
    return this.readColor(' .negative .end', SeriesProperties.DEFAULT_NEGATIVE_COLOR);
  }

  get neutralStartColor(): string {
    return this.readColor(' .neutral .start', SeriesProperties.DEFAULT_NEUTRAL_COLOR);
  }

  get neutralEndColor(): string {
    return this.readColor(' .neutral .end', SeriesProperties.DEFAULT_NEUTRAL_COLOR);
  }

  get targetColor(): string {
    return this.readColor(' .target', DEFAULT_TARGET_COLOR);
  }

  /**
   * The colours above depend on the selector, so replacing it can change them all. A selector
   * passed to the constructor is stored directly and raises no event.
   */
  protected override onSelectorSet(): void {
    this.trigger(SeriesPropertiesEvents.APPEARANCE_CHANGED);
  }
}
