/*
 * Draws one member's bar in a list cell that can be handed a different member at any time. Each
 * assignment of a member is compared with the one shown before, which decides whether the bar
 * animates and whether the chart gets new data. The alert colours are then renewed in every case.
 */
import { Color } from 'pixi.js-legacy';
import { ChartDef } from 'qv/chartkit/view/dynamic/definition/ChartDef';
import { ChartType } from 'qv/chartkit/view/dynamic/definition/ChartType';
import { ColorUtil } from 'qv/utils/color-util';
import { KirvoUtil } from 'qv/widgets/kirvo/data/kirvo-util';
import { KpiField } from 'qv/widgets/kirvo/data/kpi-field';
import { DynamicChartView, type DynamicChartViewOptions } from 'qv/widgets/kirvo/dynamic-chart-view';
import { barOf, type Member, verdictOf } from 'qv/widgets/kirvo/list/member-figures';

const PLOT_PADDING = 8;
const TRANSPARENT = 0xffffff00;

function barDefinition(): ChartDef {
  const styleDef = Object.assign(KirvoUtil.getChartStyleDef(), {
    plotPaddingTop: PLOT_PADDING,
    plotPaddingRight: PLOT_PADDING,
    plotPaddingBottom: PLOT_PADDING,
    plotPaddingLeft: PLOT_PADDING,
    backgroundColor: TRANSPARENT,
    barValueLabelVisible: true,
  });
  return new ChartDef({ chartType: ChartType.DataBar, styleDef });
}

/** A member's data bar in its alert colour. */
export class MemberBar extends DynamicChartView {
  private shown?: Member;

  constructor(options: Omit<DynamicChartViewOptions, 'chartDef'> = {}) {
    super({ ...options, chartDef: barDefinition() });
  }

  /** A bar glides to its member's new value, but one that has just scrolled into view stands at once. */
  set member(member: Member) {
    // Has to run before `shown` is replaced and before new data arrives. A cell going from key A
    // to A animates; one reused from A to B does not.
    this.chart.transitionsEnabled = member.row[KpiField.KEY] === this.shown?.row[KpiField.KEY];
    // Compared by identity, so new figures must come in a new row object; a row altered in place
    // counts as the same bar.
    const isSameBar = (['row', 'type', 'fields'] as const).every((name) => member[name] === this.shown?.[name]);
    if (!isSameBar) this.data = barOf(member);
    this.shown = member;

    const verdict = verdictOf(member);
    this.colorCallback = () => KirvoUtil.getAlertColor(...verdict, true);
    this.barValueLabelColorCallback = () =>
      ColorUtil.rgbToRGBA(new Color(KirvoUtil.getAlertTextColor(...verdict)).toNumber());
  }
}
