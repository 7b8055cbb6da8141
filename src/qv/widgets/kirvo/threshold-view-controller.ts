import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import type { KpiItem } from 'qv/widgets/kirvo/data/kpi-item';
import { ThresholdView } from 'qv/widgets/kirvo/threshold-view';

/** The screen that edits an indicator's thresholds. Its owner listens to the view and applies the changes. */
export class ThresholdViewController extends ViewController {
  readonly thresholdView = new ThresholdView();

  constructor(options: ViewControllerOptions = {}) {
    super({ ...options, classes: 'threshold-view-controller', title: getString('veveravod_client.Thresholds') });
    this.on(ViewController.EVENT_VIEW_WILL_APPEAR, () => this.thresholdView.addListeners());
  }

  /** Shows the record's thresholds, and their limits once those are known. */
  set kpiItem(item: KpiItem) {
    const view = this.thresholdView;
    view.indicator = item.title.label;
    view.decimalSeparator = item.format?.decimalSeparator || '.';
    item
      .getThresholds()
      .done(({ min, max }) => Object.assign(view, { minThresholdValue: min, maxThresholdValue: max }));
    view.valueEvaluationMethod = item.comparison.valueEvaluationMethod;
    view.thresholdValues = item.comparison.thresholdValues.toReversed();
  }

  override onCreateView(): void {
    this.$el.append(this.thresholdView.el);
  }

  override onDestroyView(): void {
    this.thresholdView.removeListeners();
    this.thresholdView.destroy();
    super.onDestroyView();
  }
}
