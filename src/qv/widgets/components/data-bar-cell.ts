import { setProperties } from 'platform/set-properties';
import type { ChartValues } from 'qv/chartkit/data/chart-values';
import { Alignment } from 'qv/layout/alignment';
import { forSkin } from 'qv/styles/skin';
import { PixiLabel } from 'qv/ui/pixi-label';
import { PixiView, type PixiViewOptions } from 'qv/ui/pixi-view';
import type { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { valueText } from 'qv/widgets/components/value-text';

/** A view that draws series data. */
export type Bar = PixiView & { data?: ChartValues | null };

const TEXT_COLORS = { LIGHT: '#000000', DARK: '#FFFFFF' };
/** White text can be read only on a dimmed bar. */
const BAR_OPACITY = { LIGHT: 1, DARK: 0.7 };
const FONT_SIZE = '14pt';
const TEXT_INSET = 8;

/** A record's first value, written over a bar that the owner supplies. */
export class DataBarCell extends PixiView {
  private readonly text: PixiLabel;
  private _bar?: Bar;

  constructor(options: PixiViewOptions = {}) {
    super(options);
    this.text = setProperties(new PixiLabel(options), {
      style: { fontSize: FONT_SIZE, fill: forSkin(TEXT_COLORS) },
      vAlign: Alignment.MIDDLE,
      paddingLeft: TEXT_INSET,
      shrink: true,
    });
    this.addChild(this.text);
  }

  /** It is drawn beneath the text, and destroyed with the cell. */
  set bar(bar: Bar) {
    this._bar = bar;
    bar.displayObject.alpha = forSkin(BAR_OPACITY);
    this.addChildAt(bar, 0);
  }

  set data({ seriesData, fieldFormats }: Pick<DoChartData, 'seriesData' | 'fieldFormats'>) {
    const [value] = [seriesData[0]?.[0]].flat();
    this.text.label = valueText(value, fieldFormats[0]);
    if (this._bar) this._bar.data = seriesData;
    this.invalidateLayout();
  }

  override layout(): void {
    super.layout();
    for (const part of [this._bar, this.text]) {
      if (part) Object.assign(part, { width: this.pixelWidth, height: this.pixelHeight }).validate();
    }
  }

  override destroy(): this {
    this._bar?.destroy();
    this.text.destroy();
    return super.destroy();
  }
}
