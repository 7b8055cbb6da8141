import { clamp } from 'es-toolkit';
import { Graphics } from 'pixi.js-legacy';
import { MicroChartCell } from 'qv/chartkit/view/layers/plot/micro-chart-cell';
import type { MicroChartGenerator } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { FormFactor, type FormFactorName } from 'qv/data/device/form-factor';
import type { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { LabelType } from 'qv/veveravod/configuration/label-type';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';

/** Where the value ends, as a share of the cell's width. */
const LABEL_END = 0.15;

/** A bar on a background with a rule below it and, on tablets, its value. Its fields take effect with the next data. */
export class MicroChartLabelCell extends MicroChartCell {
  backgroundColor = 0xffffff;
  borderColor = StravelStyles.ROW_LINE;
  borderOpacity = StravelStyles.ROW_LINE_OPACITY;
  formFactor?: FormFactorName;
  /** The range of the bar. */
  min = Number.NaN;
  max = Number.NaN;

  private readonly background = this.addChildAt(new Graphics(), 0);

  set numberFormatter(formatter: NumberFormatter2) {
    if (!this.configuration) return;
    this.configuration.labelFormatter = formatter;
    this.configuration.labelType = LabelType.FULL_VALUE;
  }

  protected override draw(generator: MicroChartGenerator): void {
    const { background, width, height } = this;
    background.clear().beginFill(this.backgroundColor).drawRect(0, 0, width, height).endFill();
    background
      .beginFill(this.borderColor, this.borderOpacity)
      .drawRect(0, height - 1, width, 1)
      .endFill();
    generator.minimum = this.min;
    generator.maximum = this.max;
    super.draw(generator);
  }

  protected override layout(generator: MicroChartGenerator): void {
    super.layout(generator);
    const isTablet = this.formFactor === FormFactor.TABLET;
    const { gap, paddingLeft, labelFormatter } = generator;
    const edge = LABEL_END * this.width;
    const end = Math.max(edge, paddingLeft - gap);
    const label = this.placeLabel(this.leftLabel, 'right', { edge, start: gap, end }, isTablet);
    this.leftLabel = label;
    if (!label || !isTablet) return;
    // The rows of a column share their range, so their values end at one edge, however long some are.
    const widths = [this.min, this.max].map((value) => label.lineWidth(labelFormatter?.format(value) ?? '') ?? 0);
    label.place.edge = clamp(gap + Math.max(...widths), edge, end);
  }
}
