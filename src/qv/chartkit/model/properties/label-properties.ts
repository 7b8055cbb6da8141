/*
 * Describes how the texts of an axis or a series look. Visibility and formatter are stored, and
 * setting either raises an appearance event that the label's holder relays. Fonts and colours are
 * looked up in the style sheet on each read, with constants to fall back on.
 */
import { setProperties } from 'platform/set-properties';
import { StyledProperties } from 'qv/chartkit/model/properties/styled-properties';
import { LabelPropertiesEvents } from 'qv/chartkit/view/events/label-properties-events';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import type { Scale } from 'qv/data/formatters/short-number';
import type { Optional } from 'qv/utils/optional';

const DEFAULT_SHADOW_COLOR = 'rgb(255,255,255)';

/** Writes the value of a scale's tick. */
export type TickLabelFunction = (value: number, scale: Scale) => string;

/** The settings of the texts of an axis or a series. */
export class LabelProperties extends StyledProperties {
  static readonly DEFAULT_FONT_FAMILY = 'Arial';
  static readonly DEFAULT_FONT_SIZE = 11;
  static readonly DEFAULT_FONT_COLOR = 'rgb(255,255,255)';

  title: Optional<string> = null;
  /** Takes the place of the formatter while it is set. */
  tickLabelFunction: TickLabelFunction | null = null;

  /**
   * Nothing here listens to the formatter, so a change made inside it goes unreported; assigning a
   * formatter raises the event.
   */
  private ownFormatter = setProperties(new NumberFormatter2(), { formatString: '##.##' });
  private visible = false;

  get formatter(): NumberFormatter2 {
    return this.ownFormatter;
  }

  set formatter(value: Optional<NumberFormatter2>) {
    if (value == null) return;
    this.ownFormatter = value;
    this.trigger(LabelPropertiesEvents.APPEARANCE_UPDATED);
  }

  get isVisible(): boolean {
    return this.visible;
  }

  set isVisible(value: Optional<boolean>) {
    if (value == null) return;
    this.visible = value;
    this.trigger(LabelPropertiesEvents.APPEARANCE_UPDATED);
  }

  get fontFamily(): string {
    return this.readStyle('', 'font-family') ?? LabelProperties.DEFAULT_FONT_FAMILY;
  }

  /** In pixels. */
  get fontSize(): number {
    // `parseInt` drops the unit, so '12px' gives 12. A missing rule becomes '' and then NaN, which
    // is falsy like 0 and yields the default of 11.
    return Number.parseInt(this.readStyle('', 'font-size') ?? '', 10) || LabelProperties.DEFAULT_FONT_SIZE;
  }

  get fontColor(): string {
    return this.readStyle('', 'color') ?? LabelProperties.DEFAULT_FONT_COLOR;
  }

  get shadowColor(): string {
    // Comes from the rule's `background-color`, whereas the text colour comes from `color`.
    return this.readColor('', DEFAULT_SHADOW_COLOR);
  }
}
