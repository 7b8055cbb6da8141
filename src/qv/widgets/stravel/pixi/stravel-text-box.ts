import type { Graphics } from 'pixi.js-legacy';
import { $ } from 'platform/page';
import { BoxGraphics } from 'platform/scene/box-graphics';
import type { ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import { PixiLabel, type PixiLabelOptions } from 'qv/ui/pixi-label';
import { type Changes, hasChanged, isSet } from 'qv/ui/viewClasses/validating-view';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';

const BASE_INDENT = 5;

/**
 * The grid's text view: a label that is indented by depth, has a line along its bottom, and shows "-" for no text.
 * It reports clicks as page events on its renderer's canvas, with a title, the field type and the pointer event.
 */
export class StravelTextBox extends PixiLabel {
  static readonly PLACEHOLDER_TEXT = '-';
  static readonly EVENT_TAP_IN_HEADER = 'tapInHeader';
  static readonly EVENT_TAP_IN_CELL = 'tapInCell';

  /** Only reported with taps. */
  fieldType?: string;

  private _depth?: number;
  private readonly bottomLine: { color?: number; opacity?: number; graphics?: Graphics } = {};

  constructor(options: PixiLabelOptions = {}) {
    super(options);
    this._textPart.eventMode = 'static';
    this._textPart.on('click', (event) => this.onClick(event));
  }

  override get label(): string {
    return super.label || StravelTextBox.PLACEHOLDER_TEXT;
  }

  override set label(value: string | null | undefined) {
    super.label = value;
  }

  /** The depth of the node that the box names. */
  get depth(): number | undefined {
    return this._depth;
  }

  set depth(depth: number | undefined) {
    this._depth = depth;
    this.indent = BASE_INDENT + (depth ?? 0) * StravelSizes.DEPTH_INDENT;
  }

  set borderBottomColor(color: number | undefined) {
    this.styleLine('color', color);
  }

  set borderBottomOpacity(opacity: number | undefined) {
    this.styleLine('opacity', opacity);
  }

  override render(changes: Changes): void {
    super.render(changes);
    if (hasChanged(changes, 'bottomLine')) this.drawLine();
  }

  override layout(): void {
    super.layout();
    this.drawLine();
  }

  override destroy(): this {
    this.bottomLine.graphics?.destroy();
    this.bottomLine.graphics = this.bottomLine.color = undefined;
    return super.destroy();
  }

  protected onClick(event: ScenePointerEvent): void {
    this.report(StravelTextBox.EVENT_TAP_IN_HEADER, this.label, event);
  }

  protected report(type: string, title: string | undefined, event: ScenePointerEvent): void {
    if (this.renderer) $(this.renderer.view).trigger(type, [title, this.fieldType, event]);
  }

  private styleLine(name: 'color' | 'opacity', value: number | undefined): void {
    if (value === this.bottomLine[name]) return;
    this.bottomLine[name] = value;
    this.invalidateProperty('bottomLine');
  }

  private drawLine(): void {
    const line = this.bottomLine;
    line.graphics?.clear();
    if (!isSet(line.color)) return;
    // Below the text, whose lowest marks may reach the box's edge.
    line.graphics ??= this.displayObject.addChildAt(
      new BoxGraphics(),
      this.displayObject.getChildIndex(this._textPart),
    );
    line.graphics.beginFill(line.color, line.opacity).drawRect(0, this.pixelHeight - 1, this.pixelWidth, 1);
  }
}
