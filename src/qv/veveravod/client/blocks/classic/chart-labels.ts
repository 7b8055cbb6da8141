import 'css/classic/chart-block.css';
import { fitFont } from 'qv/veveravod/client/blocks/classic/font-fit';
import type { ReadOut } from 'qv/veveravod/client/blocks/classic/read-out';

const SELECTORS: [keyof ReadOut, string][] = [
  ['field', '.field-label'],
  ['value', '.field-value-label > .figure'],
  ['total', '.total-label'],
  ['totalValue', '.total-value-label > .figure'],
  ['percent', '.part-trend-value'],
];

/** The labels of the chart template. Everything is written as plain text. */
export class ChartLabels {
  /** The bounds of the large figure, in pixels. */
  static readonly MAX_FONT_SIZE = 68;
  static readonly MIN_FONT_SIZE = 10;

  constructor(private readonly $root: JQuery) {}

  /** The colour is that of the first line and the large figure; the style sheet keeps it legible in either skin. */
  show(readOut: ReadOut, color = ''): void {
    for (const [name, selector] of SELECTORS) {
      const text = readOut[name] ?? '';
      this.$root
        .find(selector)
        .text(text)
        .css('--characters', text.length || 1);
    }
    this.$root[0].style.setProperty('--subject-color', color);
  }

  /** Reads the layout, so it is for comparisons, whose figure changes only on a tap. */
  fitFigure(): void {
    const $box = this.$root.find('.field-percent-label');
    fitFont($box.find('.part-trend-value'), $box, ChartLabels.MIN_FONT_SIZE, ChartLabels.MAX_FONT_SIZE);
  }
}
