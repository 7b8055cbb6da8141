import 'css/kirvo/tile.css';
import { clamp, mapValues } from 'es-toolkit';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { FormFactor, isPhone } from 'qv/data/device/form-factor';
import { Environment } from 'qv/environment/environment';
import { ActivateGestureDetector } from 'qv/gestures/activate-gesture-detector';
import { isTextEntry } from 'qv/gestures/text-entry';
import { Orientation } from 'qv/layout/orientation';
import { FocusManager } from 'qv/ui/focus-manager';
import { isWithinReach } from 'qv/ui/layers';
import { View2 } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { getString } from 'qv/utils/localization-string-handler';
import type { IndexPath } from 'qv/utils/path-util';
import { KirvoChartType } from 'qv/widgets/kirvo/data/kirvo-chart-type';
import type { KpiItem } from 'qv/widgets/kirvo/data/kpi-item';
import { KirvoKpiLabel } from 'qv/widgets/kirvo/kirvo-kpi-label';
import { TileChart } from 'qv/widgets/kirvo/tile/tile-chart';
import {
  chartTypeForTap,
  FIGURE_NAMES,
  type FigureName,
  figuresOf,
  type TileForm,
} from 'qv/widgets/kirvo/tile/tile-figures';

/** Narrower than this, an expanded tile shows its figures in two columns. */
const WIDE_FROM = 650;
const FIGURES_HEIGHT = 60;
const TITLE_LINES = 2;
const TITLE_ICON_SIZE = 20;
const FIGURE_ICON_SIZE = 15;
const FIGURE_TAGS: Record<FigureName, string> = { base: 'h2', target: 'h4', variation: 'h3', percent: 'h4' };

/** How far each key moves the period or the chart type. Both stop at their ends. */
const KEY_STEPS: Partial<Record<string, { period?: number; type?: number }>> = {
  ArrowLeft: { period: -1 },
  ArrowRight: { period: 1 },
  End: { period: -Infinity },
  Home: { period: Infinity },
  ArrowUp: { type: -1 },
  ArrowDown: { type: 1 },
  PageUp: { type: -Infinity },
  PageDown: { type: Infinity },
};

interface TileSettings {
  data?: KpiItem;
  expanded: boolean;
  selected: boolean;
  selectedChartType: KirvoChartType;
  selectedValueIndex?: number;
  form: TileForm;
}

/**
 * One indicator's tile: its title and two figures or, expanded, four figures over a chart. It raises "propertyChange"
 * for "selectedChartType" and "selectedValueIndex", and for a "tap" or a "doubleTap", whose value is the tile.
 */
export class KpiItemView extends View2 {
  /** Written by the collection view that shows the tile. */
  declare path?: IndexPath;

  private readonly settings: TileSettings = {
    expanded: false,
    selected: false,
    selectedChartType: KirvoChartType.MEASURE,
    form: 'collapsed',
  };
  private readonly titleLabel = new KirvoKpiLabel({ tagName: 'h1', iconSize: TITLE_ICON_SIZE, lines: TITLE_LINES });
  private readonly figures = mapValues(FIGURE_TAGS, (tagName) => ({
    label: new KirvoKpiLabel({ tagName, iconSize: FIGURE_ICON_SIZE, maintainIconPosition: true }),
    $caption: $('<h5>'),
  }));
  private readonly detectors = new Map<string, ActivateGestureDetector>();
  /** Made at the first expansion, and kept for the next. */
  private chartContainer?: TileChart;
  private percentOnTop = false;
  private isInteractive = true;

  constructor({ className = '', expanded = false } = {}) {
    super({ className: `${className} kpi-item-view`.trim() });
    this.expanded = expanded;
    this.addChild(this.titleLabel);
    for (const name of FIGURE_NAMES) {
      const { label, $caption } = this.figures[name];
      $(`<div class="kpi-figure part-${name}">`)
        .append(label.el, $caption)
        .on('tap', () => this.onFigureTap(name))
        .appendTo(this.$el);
    }
    this.$el.on('mousemove', () => this.expanded && !this.focus && this.requestFocus());
    this.el.addEventListener('wheel', ({ deltaY }) => this.step({ period: -Math.sign(deltaY) }), { passive: true });
    this.on(FocusManager.EVENT_VIEW_FOCUS, (_event, focus) => {
      document[focus ? 'addEventListener' : 'removeEventListener']('keydown', this.onKeyDown);
    });
  }

  /** The record takes the tile's chart type and period. */
  get data(): KpiItem | undefined {
    return this.settings.data;
  }

  set data(item: KpiItem | undefined) {
    this.settings.data = item;
    this.invalidateProperty('data');
  }

  get expanded(): boolean {
    return this.settings.expanded;
  }

  set expanded(expanded: boolean) {
    if (!this.change(this.settings, 'expanded', expanded)) return;
    this.showState();
    this.invalidateLayout();
    if (!expanded) this.resignFocus();
  }

  set selected(selected: boolean) {
    this.settings.selected = selected;
    this.showState();
  }

  get selectedChartType(): KirvoChartType {
    return this.settings.selectedChartType;
  }

  set selectedChartType(type: KirvoChartType) {
    if (!this.change(this.settings, 'selectedChartType', type)) return;
    if (type !== KirvoChartType.MEASURE) this.percentOnTop = type === KirvoChartType.PERCENT;
    this.triggerPropertyChange('selectedChartType', type);
  }

  /** While it is unset, each record shows its own period. */
  get selectedValueIndex(): number | undefined {
    return this.settings.selectedValueIndex;
  }

  set selectedValueIndex(period: number | undefined) {
    if (!this.change(this.settings, 'selectedValueIndex', period)) return;
    // The chart may report its selection before the tile renders, and must not bring the old period back.
    if (period !== undefined && this.expanded) this.chartContainer?.select(period);
    this.triggerPropertyChange('selectedValueIndex', period);
  }

  set tappable(on: boolean) {
    this.detectTaps('tap', 1, on);
  }

  set doubleTappable(on: boolean) {
    this.detectTaps('doubleTap', 2, on);
  }

  /** Whether the chart answers touches, keys and the wheel. */
  set interactive(on: boolean) {
    this.isInteractive = on;
    if (this.chartContainer) this.chartContainer.chart.interactive = on;
  }

  get compactLabels(): boolean {
    const isUprightPhone = isPhone() && Orientation.getCurrent() === Orientation.PORTRAIT;
    return isUprightPhone || this.pixelWidth < WIDE_FROM;
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (hasChanged(changes, 'data', 'expanded', 'selectedChartType', 'selectedValueIndex')) this.refresh();
  }

  override layout(): void {
    super.layout();
    // A chart that followed every frame of an expansion would be rebuilt on each.
    if (this.__animating && this.expanded) return;
    const wanted = this.compactLabels ? 'compact' : 'wide';
    const form = this.expanded ? wanted : 'collapsed';
    if (form !== this.settings.form) {
      this.settings.form = form;
      this.refresh();
    }
    this.sizeChart();
  }

  /** Shows the record as it is now. */
  refresh(): void {
    const { data: item, form, selectedChartType, selectedValueIndex } = this.settings;
    this.el.dataset.form = form;
    if (!item?.data) return;
    item.selectedChartType = selectedChartType;
    item.selectedValueIndex = selectedValueIndex ?? item.selectedValueIndex;

    setProperties(this.titleLabel, { text: item.title.label, visibleIcon: item.trendArrow, iconColor: item.color });
    const figures = figuresOf(item, form, this.percentOnTop);
    const variation = getString('veveravod_client.Variation');
    const captions = { ...item.captions, variation, percent: item.percentLabel };
    for (const name of FIGURE_NAMES) {
      const { label, $caption } = this.figures[name];
      const { text, color, visibleIcon, iconColor } = figures[name] ?? {};
      Object.assign(label, { text, color, visibleIcon, iconColor });
      label.el.style.setProperty('--characters', String(text?.length || 1));
      if (form === 'wide') $caption.text(captions[name]);
    }
    if (form !== 'collapsed') this.provideChart().show(item);
  }

  override destroy(): this {
    this.tappable = this.doubleTappable = false;
    document.removeEventListener('keydown', this.onKeyDown);
    this.chartContainer?.destroy();
    this.titleLabel.destroy();
    for (const { label } of Object.values(this.figures)) label.destroy();
    return super.destroy();
  }

  private showState(): void {
    const collapsed = this.settings.selected ? 'selected' : 'default';
    this.state = this.expanded ? 'expanded' : collapsed;
  }

  private provideChart(): TileChart {
    if (!this.chartContainer) {
      this.chartContainer = new TileChart((period) => {
        if (this.expanded) this.selectedValueIndex = period;
      });
      this.chartContainer.chart.interactive = this.isInteractive;
      this.addChild(this.chartContainer);
      this.sizeChart();
    }
    return this.chartContainer;
  }

  private sizeChart(): void {
    if (!this.chartContainer || !this.expanded) return;
    setProperties(this.chartContainer, {
      width: this.pixelWidth,
      height: this.pixelHeight - FIGURES_HEIGHT,
    }).validate();
  }

  private detectTaps(path: string, taps: number, on: boolean): void {
    if (on === this.detectors.has(path)) return;
    if (on) {
      const useCapture = !(Environment.isWindows() && FormFactor.isPhone());
      const report = () => this.triggerPropertyChange(path, this);
      this.detectors.set(path, new ActivateGestureDetector(this.el, report, this, useCapture, taps));
    } else {
      this.detectors.get(path)?.destroy();
      this.detectors.delete(path);
    }
  }

  private onFigureTap(name: FigureName): void {
    if (!this.expanded) return;
    this.selectedChartType = chartTypeForTap(name, this.selectedChartType, this.settings.form, this.percentOnTop);
  }

  private readonly onKeyDown = (event: Event): void => {
    const steps = event instanceof KeyboardEvent && KEY_STEPS[event.key];
    if (!steps || event.defaultPrevented || isTextEntry(event.target)) return;
    if (isWithinReach(this.el)) this.step(steps);
  };

  private step({ period = 0, type = 0 }): void {
    const item = this.data;
    if (!item?.data || !this.expanded || !this.isInteractive) return;
    const current = this.selectedValueIndex ?? item.selectedValueIndex;
    this.selectedValueIndex = clamp(current + period, 0, Math.max(0, item.xAxisLabels.length - 1));
    this.selectedChartType = clamp(this.selectedChartType + type, KirvoChartType.MEASURE, KirvoChartType.PERCENT);
  }
}
