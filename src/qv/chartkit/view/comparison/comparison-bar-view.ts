/*
 * Draws one comparison by turning its figures into a single scale and placing two child bars, a
 * baseline, a target line and its label on it. New data or a hold invalidates `data`; the next
 * render then picks the scale in `renderBars`, and the baseline and target are placed after it
 * because they read that scale. Layout and orientation changes move the lines on the scale already
 * chosen. The bars and the baseline feed one debounced report when they stop moving, and a render
 * that redraws cancels it first.
 */
import { clamp, debounce } from 'es-toolkit';
import { Rectangle } from 'pixi.js-legacy';
import type { ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import { readableScale, tightScale } from 'qv/chartkit/view/comparison/comparison-scale';
import { ComparisonSettings as Settings } from 'qv/chartkit/view/comparison/comparison-settings';
import { DataBarView } from 'qv/chartkit/view/comparison/data-bar-view';
import { OrientedView } from 'qv/chartkit/view/comparison/oriented-view';
import { createScaleLabel } from 'qv/chartkit/view/comparison/scale-label';
import { ThresholdBarView } from 'qv/chartkit/view/comparison/threshold-bar-view';
import { PaddedExtrema } from 'qv/chartkit/view/dynamic/data/padded-extrema';
import type { ComparisonData } from 'qv/data/comparison-data';
import { ValueEvaluationMethod } from 'qv/data/value-evaluation-method';
import { forSkin } from 'qv/styles/skin';
import { fontSizeInPixels } from 'qv/ui/font-style';
import { PixiView, type TweenValues } from 'qv/ui/pixi-view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { ComparisonUtil } from 'qv/utils/comparison-util';

const HOLD_MS = 100;
/** How long nothing must have moved before the drawing counts as complete. */
const SETTLE_MS = 300;

const PRESS_EVENTS = ['mousedown', 'touchstart'] as const;
/**
 * The outside variants matter: a pointer that leaves the bands before it is lifted must still end
 * the hold, or the tight scale would stay.
 */
const RELEASE_EVENTS = ['mouseup', 'mouseupoutside', 'touchend', 'touchendoutside'] as const;
const TAP_EVENTS = ['click', 'tap'] as const;

const LINE_COLORS = {
  LIGHT: { baseline: 0x000000, target: 0x000000 },
  DARK: { baseline: 0xe0e0e0, target: 0xffffff },
};

const LINE_HEIGHT = 1.2;
/** The height of a label, descenders included. */
const LABEL_SIZE = Math.round(LINE_HEIGHT * fontSizeInPixels(Settings.THRESHOLD_LABEL_FONT_SIZE));
const DATA_BAR_Y = LABEL_SIZE + Settings.LABEL_PADDING;
const TARGET_LINE_Y = DATA_BAR_Y + (Settings.DATA_BAR_THICKNESS - Settings.TARGET_LINE_LENGTH) / 2;

/** How far each part stands from the top of a lying bar, and from the left of a standing one. */
const OFFSETS = {
  landscape: {
    dataBar: DATA_BAR_Y,
    thresholdBar: DATA_BAR_Y + Settings.DATA_BAR_THICKNESS + Settings.BAR_SPACING,
    baseline: LABEL_SIZE + Settings.BASELINE_Y_OFFSET_LANDSCAPE,
    targetLine: TARGET_LINE_Y,
    targetLabel: TARGET_LINE_Y - LABEL_SIZE - 2 * Settings.LABEL_PADDING,
  },
  portrait: {
    dataBar: Settings.DATA_BAR_X_PORTRAIT,
    thresholdBar: Settings.THRESHOLD_BAR_X_PORTRAIT,
    baseline: Settings.BASELINE_X_PORTRAIT,
    targetLine: Settings.TARGET_LINE_X_PORTRAIT,
    targetLabel: Settings.TARGET_LABEL_X_PORTRAIT + 1,
  },
};

const isMiddleGood = (data: ComparisonData) =>
  data.comparison?.valueEvaluationMethod === ValueEvaluationMethod.MIDDLE_IS_GOOD;

/**
 * A value against its target: a bar in the colour of its alert, a labelled target line, a baseline and the threshold
 * bands. Holding the bands shows the scale tight around the data. `RENDER_COMPLETE` is raised once it all stands still.
 */
export class ComparisonBarView extends OrientedView {
  readonly dataBar = new DataBarView();
  readonly thresholdBar = new ThresholdBarView();
  readonly baseline = new PixiView();
  readonly targetLine = new PixiView();
  readonly targetLabel = createScaleLabel();

  /**
   * Every call restarts the wait, so several parts that finish within `SETTLE_MS` of each other
   * lead to one event.
   */
  private readonly reportSettled = debounce(() => this.trigger(ComparisonBarView.RENDER_COMPLETE), SETTLE_MS);
  private data?: ComparisonData;
  private _extrema = new PaddedExtrema();
  /** The orientation in which the lines were last placed. */
  private drawnOrientation?: string;
  private holdTimer?: number;
  private isHeld = false;
  /** Whether the latest release ended a hold. */
  private hasEndedHold = false;

  get comparisonData(): ComparisonData | undefined {
    return this.data;
  }

  set comparisonData(value: ComparisonData | undefined) {
    // Compared by identity, so setting the same object again after changing its figures draws
    // nothing.
    if (value === this.data) return;
    this.data = value;
    this.invalidateProperty('data');
  }

  /** The scale of the last render. */
  get extrema(): PaddedExtrema {
    return this._extrema;
  }

  override initialize(): void {
    super.initialize();
    for (const part of this.ownParts) this.addPart(part).visible = false;
    this.dataBar.on(DataBarView.RENDER_COMPLETE, () => this.reportSettled());
    this.thresholdBar.on(ThresholdBarView.RENDER_COMPLETE, () => this.reportSettled());

    const bands = this.thresholdBar.displayObject;
    bands.eventMode = 'static';
    for (const type of PRESS_EVENTS) bands.on(type, this.onPress, this);
    for (const type of RELEASE_EVENTS) bands.on(type, this.onRelease, this);
    for (const type of TAP_EVENTS) bands.on(type, this.onTap, this);
  }

  override layout(): void {
    super.layout();
    const { dataBar, thresholdBar, offsets, orientation, scaleLength } = this;
    const whole = { start: 0, length: scaleLength };
    Object.assign(dataBar, { orientation }, this.boxOf(whole, Settings.DATA_BAR_THICKNESS, offsets.dataBar));
    Object.assign(
      thresholdBar,
      { orientation },
      this.boxOf(whole, Settings.THRESHOLD_BAR_THICKNESS, offsets.thresholdBar),
    );
    // The bands alone are too thin for a finger, so their labels count too.
    thresholdBar.displayObject.hitArea = this.orientedPortrait
      ? new Rectangle(-offsets.thresholdBar, 0, offsets.dataBar, scaleLength)
      : new Rectangle(0, -Settings.BAR_SPACING, scaleLength, Settings.BAR_VIEW_HEIGHT_LANDSCAPE - DATA_BAR_Y);
    // The lines hold pixel positions, so a new size must place them again; `target` does that
    // without choosing a new scale.
    this.invalidateProperty('target');
  }

  override render(changes: Changes): void {
    super.render(changes);
    const { data } = this;
    if (!data || !this.initialized || !hasChanged(changes, 'data', 'orientation', 'target')) return;
    // Drops a report still waiting from the previous drawing, which would otherwise come while the
    // new one is moving.
    this.reportSettled.cancel();
    this.dataBar.transition = this.thresholdBar.transition = this.transition;
    this.thresholdBar.orientation = this.orientation;
    // Must come before the two calls below, which read the extrema and the baseline value set
    // here.
    if (hasChanged(changes, 'data')) this.renderBars(data);
    this.renderBaseline(data);
    this.renderTarget(data);
    // Set only after both lines are placed, since `slide` compares against the previous value.
    this.drawnOrientation = this.orientation;
  }

  override destroy(): this {
    // A timer left running would call `setHeld` on a destroyed view.
    window.clearTimeout(this.holdTimer);
    this.reportSettled.cancel();
    // The base class destroys only what has been added, which is nothing before the view has initialized.
    for (const part of this.ownParts) part.destroy();
    return super.destroy();
  }

  private get ownParts(): PixiView[] {
    return [this.dataBar, this.thresholdBar, this.baseline, this.targetLine, this.targetLabel];
  }

  private get offsets() {
    return this.orientedPortrait ? OFFSETS.portrait : OFFSETS.landscape;
  }

  private get lineColors() {
    return forSkin(LINE_COLORS);
  }

  private renderBars(data: ComparisonData): void {
    const { dataBar, thresholdBar } = this;
    const { value, targetValue: target, thresholdValues: thresholds, comparison } = data;
    const scaleFor = this.isHeld ? tightScale : readableScale;
    const { includesZero, extrema } = scaleFor({ value, target, thresholds, isMiddleGood: isMiddleGood(data) });
    data.clampAtZero = includesZero;
    // A fresh object on each call, so both bars see a change even when a hold leaves the data the
    // same. Sharing it keeps bars and lines on one scale.
    this._extrema = dataBar.extrema = thresholdBar.extrema = extrema;

    // A plain field that redraws nothing by itself; the extrema assigned above do that. It must be
    // set before the next line subtracts it: a value of 80 against a middle-is-good target of 100
    // gives -20, a bar from the target towards the low end.
    dataBar.baselineValue = isMiddleGood(data) ? (target ?? 0) : 0;
    dataBar.value = (value ?? Number.NaN) - dataBar.baselineValue;
    dataBar.color = ComparisonUtil.getAlertColor(comparison, value, target) ?? Settings.DEFAULT_DATA_BAR_COLOR;
    thresholdBar.comparisonData = data;
    dataBar.visible = thresholdBar.visible = this.baseline.visible = true;
  }

  private renderBaseline(data: ComparisonData): void {
    const { baseline, extrema, scaleLength } = this;
    const { comparison, targetValue, variation } = data;
    // The root may lie off a scale without zero: on one from 80 to 120, a baseline of 0 is drawn
    // at 80.
    const baselineValue = clamp(this.dataBar.baselineValue, extrema.min, extrema.max);
    const isOnTarget = isMiddleGood(data) && variation === 0;
    baseline.backgroundColor =
      ComparisonUtil.getAlertColor(comparison, baselineValue, targetValue, true, !isOnTarget) ??
      this.lineColors.baseline;

    // At either end of the scale, the baseline also closes off the threshold bands.
    const position = this.pixelsTo(baselineValue);
    // Positions are whole pixels, so on a scale of 200 the ends are 0, 1 and 200, while 199 still
    // gets the short line.
    const isAtEnd = position <= 1 || position >= scaleLength;
    const length = Settings.BASELINE_LENGTH + (isAtEnd ? Settings.THRESHOLD_BAR_THICKNESS : 0);
    const boxAt = (at: number) => this.crossing(at, Settings.BASELINE_THICKNESS, length, this.offsets.baseline);
    // This runs in every render that cancelled the report, so the report is set going again even
    // when neither bar has to redraw.
    this.slide(baseline, boxAt, position).done(() => this.reportSettled());
  }

  private renderTarget(data: ComparisonData): void {
    const { targetLine, targetLabel, offsets, scaleLength } = this;
    targetLabel.visible = data.targetValue !== undefined;
    // When the middle is good, the baseline already stands for the target.
    targetLine.visible = targetLabel.visible && !isMiddleGood(data);
    targetLine.backgroundColor = this.lineColors.target;
    targetLabel.label = data.formattedTargetValue;

    const position = this.pixelsTo(data.targetValue ?? this.extrema.min);
    const { TARGET_LINE_THICKNESS, TARGET_LINE_LENGTH } = Settings;
    const lineAt = (at: number) => this.crossing(at, TARGET_LINE_THICKNESS, TARGET_LINE_LENGTH, offsets.targetLine);
    this.slide(targetLine, lineAt, position);

    const length = this.orientedPortrait ? targetLabel.measuredHeight : targetLabel.measuredWidth;
    const labelAt = (at: number) => {
      // Centred on the target but kept on the scale: on 200 pixels, a label of 40 at 190 would
      // start at 170 and is moved back to 160. One longer than the scale starts at 0.
      const start = Math.max(0, Math.min(at - length / 2, scaleLength - length));
      const { x, y } = this.boxOf({ start, length }, 0, offsets.targetLabel);
      return { x, y };
    };
    this.slide(targetLabel, labelAt, position);
  }

  private pixelsTo(value: number): number {
    // Raw, because `boxOf` turns the axis for a standing bar itself; a position already turned
    // would be mirrored twice. On a scale from 80 to 120 over 200 pixels, 90 gives 50.
    return Math.round(this.thresholdBar.normalize(value, true) * this.scaleLength);
  }

  /** The box of a line across the bars. */
  private crossing(position: number, thickness: number, length: number, offset: number): TweenValues {
    return this.boxOf({ start: position - thickness / 2, length: thickness }, length, offset);
  }

  /** In a new orientation, a part sets out from the start of the scale. */
  private slide(part: PixiView, placeAt: (position: number) => TweenValues, position: number) {
    if (this.drawnOrientation !== this.orientation) Object.assign(part, placeAt(0));
    return this.glide(part, placeAt(position));
  }

  private onPress({ nativeEvent }: ScenePointerEvent): void {
    if (nativeEvent instanceof Event) nativeEvent.stopImmediatePropagation();
    // The id stays set after the timer has fired until the release, so further press events in
    // between start no second timer.
    this.holdTimer ??= window.setTimeout(() => this.setHeld(true), HOLD_MS);
  }

  private onRelease(): void {
    window.clearTimeout(this.holdTimer);
    this.holdTimer = undefined;
    // Taken before `setHeld` clears the flag, because the tap that follows a release has only this
    // to tell a hold from a short press.
    this.hasEndedHold = this.isHeld;
    if (this.isHeld) this.setHeld(false);
  }

  /** A release in place also counts as a tap, which is meant for the surroundings only if nothing was held. */
  private onTap(event: ScenePointerEvent): void {
    if (this.hasEndedHold) event.stopPropagation();
  }

  private setHeld(isHeld: boolean): void {
    this.isHeld = isHeld;
    // The data is the same, but only this key makes `renderBars` run and choose the scale again.
    this.invalidateProperty('data');
  }
}
