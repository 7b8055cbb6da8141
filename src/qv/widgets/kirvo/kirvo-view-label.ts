import { $ } from 'platform/page';
import { View2 } from 'qv/ui/view2';

/** The board's heading: the selected indicator, member and period. */
export class KirvoViewLabel extends View2 {
  private readonly $kpi = $('<h1>');
  private readonly $child = $('<h5>');
  private readonly $chart = $('<h2>');

  constructor() {
    super({ tagName: 'header', className: 'kirvo-view-label' });
    this.$el.append(this.$kpi, this.$child, this.$chart);
  }

  set kpiLabel(text: string) {
    this.$kpi.text(text);
  }

  set childLabel(text: string) {
    this.$child.text(text);
  }

  set chartLabel(text: string) {
    this.$chart.text(text);
  }
}
