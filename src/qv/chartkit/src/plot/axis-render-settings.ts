/*
 * Holds the default look of a chart axis as plain, changeable records. Both text records come from
 * one helper, and the constructor then overwrites what differs from axis to axis.
 */
import type { Rgb24 } from 'qv/chartkit/data/color-forms';
import { TQFontAlignment } from 'qv/chartkit/data/tq-font-alignment';

export const WHITE: Rgb24 = 0xffffff;
export const GREY: Rgb24 = 0x808080;
export const SHADOW: Rgb24 = 0x333333;

/**
 * Each call returns a new object, so a change to one label's font or shadow leaves the others
 * alone.
 */
function textSettings(alignment: TQFontAlignment, fontSize: number, offsetFromAxis: number) {
  return {
    alignment,
    fontColor: WHITE,
    fontSize,
    hidden: false,
    offsetFromAxis,
    shadowEnabled: false,
    shadowColor: SHADOW,
    shadowOffsetX: 1,
    shadowOffsetY: 1,
    shadowRadius: 1,
  };
}

/** How one axis is rendered: its lines, its tick labels and its title. */
export class AxisRenderSettings {
  readonly gridLines = {
    axisColor: GREY,
    axisThickness: 1,
    axisHidden: false,
    color: GREY,
    hidden: false,
    thickness: 1,
  };
  readonly tickLabels = textSettings(TQFontAlignment.CENTER, 9, 2);
  readonly titleLabel = textSettings(TQFontAlignment.CENTER, 11, NaN);
  createFormattedStringCallback: ((value: number) => string) | null = null;
  createTitleStringCallback: (() => string) | null = null;

  constructor(tickAlignment: TQFontAlignment, { hideGrid = false } = {}) {
    // `readonly` fixes the record, not its fields, so they can still be set here and later.
    this.tickLabels.alignment = tickAlignment;
    this.gridLines.hidden = hideGrid;
  }
}
