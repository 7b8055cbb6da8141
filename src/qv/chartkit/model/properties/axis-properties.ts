/*
 * Holds the settings that axes share: plain fields for units and label visibility, and accessors
 * for grid lines and ticks that raise an appearance event when set. The tick colour is not stored
 * but looked up in the style sheet on each read. A new selector or style manager can change that
 * colour, so both raise the same event.
 */
import { LabelledProperties } from 'qv/chartkit/model/properties/styled-properties';
import { AxisPropertiesEvents } from 'qv/chartkit/view/events/axis-properties-events';
import type { Optional } from 'qv/utils/optional';

/** Where the style sheet describes an axis' lines, below the axis' own selector. */
export const TICK_SELECTOR = ' .tick .x';
const DEFAULT_TICK_COLOR = 'rgb(210, 210, 210)';

/** The settings that every axis has. */
export class AxisProperties extends LabelledProperties {
  units: string | null = null;
  isLabelVisible = false;

  private gridLinesVisible = false;
  private ticksVisible = false;

  get isGridLineVisible(): boolean {
    return this.gridLinesVisible;
  }

  set isGridLineVisible(value: Optional<boolean>) {
    // Null and undefined leave the setting alone, while false is a real value and goes through.
    if (value == null) return;
    this.gridLinesVisible = value;
    this.trigger(AxisPropertiesEvents.APPEARANCE_UPDATED);
  }

  get isTicksVisible(): boolean {
    return this.ticksVisible;
  }

  set isTicksVisible(value: Optional<boolean>) {
    if (value == null) return;
    this.ticksVisible = value;
    this.trigger(AxisPropertiesEvents.APPEARANCE_UPDATED);
  }

  get tickColor(): string {
    return this.readColor(TICK_SELECTOR, DEFAULT_TICK_COLOR);
  }

  protected override onSelectorSet(): void {
    this.trigger(AxisPropertiesEvents.APPEARANCE_UPDATED);
  }

  protected override onStyleManagerSet(): void {
    this.trigger(AxisPropertiesEvents.APPEARANCE_UPDATED);
  }
}
