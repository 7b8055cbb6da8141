/*
 * Draws a value against its target on the card that `PixiBlockRenderer` supplies. `render` turns
 * data and configuration into one `ComparisonData`, which feeds the two numbers, the bar and the
 * large figure, while `layout` places the same views in boxes computed by an arrangement function.
 * The choice of figure is kept in the block state: a tap writes `mode`, and the next `render`
 * rewrites the figure from the `ComparisonData` already held. The bar draws on its own schedule
 * and reports back, so that a cached bitmap of the block can be renewed.
 */
import type { ComparisonMethodName } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import { ComparisonBarView } from 'qv/chartkit/view/comparison/comparison-bar-view';
import { AlertType } from 'qv/data/alert-type';
import { ComparisonData } from 'qv/data/comparison-data';
import { ComparisonMethod, nextComparisonMethod } from 'qv/data/comparison-method';
import { Alignment } from 'qv/layout/alignment';
import { Orientation } from 'qv/layout/orientation';
import { forSkin } from 'qv/styles/skin';
import type { PixiLabel } from 'qv/ui/pixi-label';
import type { PixiViewOptions } from 'qv/ui/pixi-view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { ComparisonUtil } from 'qv/utils/comparison-util';
import {
  COMPARISON_LAYOUTS,
  type ComparisonLayoutName,
  type LineBox,
  layoutForSpans,
} from 'qv/veveravod/client/blocks/comparison-block-layouts';
import { ComparisonBlockState } from 'qv/veveravod/client/blocks/comparison-block-state';
import { ComparisonBlockStyles } from 'qv/veveravod/client/blocks/comparison-block-styles';
import { FIGURE, type LabelSettings, PixiBlockRenderer } from 'qv/veveravod/client/blocks/pixi-block-renderer';

/** To two decimals, written like the document's numbers beside it. */
function percent(data: ComparisonData, value: number, signed = false): string {
  // NaN is left to the data's own formatter and gets neither a sign nor a percent sign.
  if (Number.isNaN(value)) return data.formatDerived(value);
  const rounded = Math.round(value * 100) / 100;
  // The sign is that of the unrounded value, and zero counts as plus. With `signed`, 12.346
  // becomes 1235 / 100, so 12.35 is formatted behind a "+".
  const sign = value < 0 ? '-' : '+';
  // Rounding -0.004 gives negative zero, which `|| 0` turns into plain zero before it is
  // formatted.
  return `${signed ? sign + data.formatDerived(Math.abs(rounded)) : data.formatDerived(rounded || 0)}%`;
}

/** The large figure of a comparison; nothing for a mode that is unknown. */
function figureOf(data: ComparisonData, mode: string): string | undefined {
  if (mode === ComparisonMethod.DIFFERENCE) return data.formattedVariation;
  if (mode === ComparisonMethod.PERCENT) return percent(data, data.percentOf);
  if (mode === ComparisonMethod.PERCENT_DIFFERENCE) return percent(data, data.percentVariation, true);
  // The undefined result makes `render` keep the figure's present label instead of blanking it.
  console.warn(`Unknown comparison mode: ${mode}`);
  return undefined;
}

/**
 * `atRight` and `bold` are taken out of the box because they need translating; what remains is
 * copied onto the label under its own names.
 */
function placeLine(label: PixiLabel, { atRight, bold = false, ...box }: LineBox): void {
  Object.assign(label, box, { hAlign: atRight ? Alignment.RIGHT : Alignment.LEFT });
  // Written on each pass, so a line that was bold in one arrangement loses it in the next one that
  // doesn't ask for it.
  label.fontStyle.bold = bold;
}

/** A value against its target: a large figure in the alert's colour, both numbers, and a bar. A tap changes the figure. */
export class ComparisonBlock extends PixiBlockRenderer<ComparisonBlockState> {
  static readonly LAYOUT_LABELS_TOP = 'LAYOUT_LABELS_TOP';
  static readonly LAYOUT_LABELS_BOTTOM = 'LAYOUT_LABELS_BOTTOM';
  static readonly LAYOUT_LABELS_RIGHT = 'LAYOUT_LABELS_RIGHT';

  /**
   * Must stay above the lines below: initialisers run in order, and `addLine` reads this colour.
   */
  private readonly textColor = forSkin(ComparisonBlockStyles).color;
  private readonly main = this.addLabel({ name: 'main', ...FIGURE });
  private readonly actualTitle = this.addLine('actualTitle');
  private readonly actual = this.addLine('actual', { shrink: true });
  private readonly targetTitle = this.addLine('targetTitle');
  private readonly target = this.addLine('target', { shrink: true });
  private readonly barView = this.addPart(new ComparisonBarView({ renderer: this.renderer }));
  private comparisonData = new ComparisonData();
  private forcedLayout?: ComparisonLayoutName;

  constructor(options: PixiViewOptions = {}) {
    super(options);
    this.onTap(this.content, () => this.toggleMode());
    // The bar may finish after the block was cached. Without this the bitmap would go on showing
    // the bar as it was before.
    this.barView.on(ComparisonBarView.RENDER_COMPLETE, () => this.recache());
  }

  /** Overrules the choice by the block's spans. */
  get blockLayout(): ComparisonLayoutName | undefined {
    return this.forcedLayout;
  }

  /**
   * Undefined gives the choice back to the spans.
   */
  set blockLayout(name: ComparisonLayoutName | undefined) {
    this.forcedLayout = name;
    this.invalidateLayout();
  }

  /** The figure on show: the document's own method until the user has chosen another. */
  get mode(): ComparisonMethodName {
    // The state's mode can be absent, for instance in a restored state, and the configuration may
    // name no method; percent is the last resort.
    return this.blockState.mode ?? this.method ?? ComparisonMethod.PERCENT;
  }

  /**
   * The state object is changed in place, so whoever holds it sees the new mode. That change
   * triggers nothing by itself, hence the explicit invalidation.
   */
  set mode(mode: ComparisonMethodName) {
    this.blockState.mode = mode;
    this.invalidateProperty('mode');
  }

  /**
   * Replaces the inherited test of how near the top a gesture starts: here a drag is left to the
   * dashboard wherever it begins, and other gestures are taken.
   */
  override handlesEvent(type: string): boolean {
    return type !== 'drag';
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (!this.data) return;
    // Comes before the figure, which is read from the `ComparisonData` that `showData` replaces.
    // After a mere change of mode the held one is used again.
    if (hasChanged(changes, 'data', 'configuration')) this.showData();
    if (hasChanged(changes, 'data', 'configuration', 'mode', 'blockState')) {
      this.main.label = figureOf(this.comparisonData, this.mode) ?? this.main.label;
    }
  }

  override layout(): void {
    super.layout();
    const { pixelWidth: width, pixelHeight: height } = this.content;
    // A forced name wins; otherwise the spans decide.
    const arrange = COMPARISON_LAYOUTS[this.blockLayout ?? layoutForSpans(this.colSpan, this.rowSpan)];
    // The boxes are measured within `content`, which is narrower than the block by its padding, so
    // the full width is handed over separately.
    const { upright, bar, main, lines } = arrange({ width, height, blockWidth: this.pixelWidth });
    setProperties(this.barView, bar, { orientation: upright ? Orientation.PORTRAIT : Orientation.LANDSCAPE });
    setProperties(this.main, main);
    placeLine(this.actualTitle, lines.actualTitle);
    placeLine(this.actual, lines.actual);
    placeLine(this.targetTitle, lines.targetTitle);
    placeLine(this.target, lines.target);
  }

  /**
   * A new state starts with the configuration's method, and with no mode if there is none; the
   * `mode` getter then falls back.
   */
  protected override createState(): ComparisonBlockState {
    return new ComparisonBlockState(this.method);
  }

  private get method(): ComparisonMethodName | undefined {
    return this.configuration?.comparison?.comparisonMethod;
  }

  private addLine(name: string, settings: LabelSettings = {}): PixiLabel {
    return this.addLabel({ name, truncate: true, style: { fill: this.textColor }, ...settings });
  }

  private showData(): void {
    const { data, widgetMetadata } = this;
    const comparison = this.configuration?.comparison;
    const shown = setProperties(new ComparisonData(), { data, widgetMetadata, comparison });
    this.comparisonData = shown;
    // The bar receives data only when there is a configuration; until then it keeps what it had.
    if (this.configuration) this.barView.comparisonData = shown;
    this.actualTitle.label = shown.valueLabel;
    this.actual.label = shown.formattedValue;
    this.targetTitle.label = shown.targetValueLabel;
    this.target.label = shown.formattedTargetValue;

    // The colour is set again on each call, so an alert that no longer applies gives way to the
    // skin's colour. The target's two lines are left out and keep the skin's colour throughout.
    const alert = ComparisonUtil.getComparisonAlert(comparison, shown.value, shown.targetValue);
    const color = alert ? AlertType.getTextColor(alert) : this.textColor;
    for (const label of [this.main, this.actualTitle, this.actual]) label.fontStyle.color = color;
  }

  private toggleMode(): void {
    // Without a method in the configuration a tap does nothing. Otherwise the next figure depends
    // on both the one on show and the document's own method.
    if (this.method) this.mode = nextComparisonMethod(this.mode, this.method);
  }
}
