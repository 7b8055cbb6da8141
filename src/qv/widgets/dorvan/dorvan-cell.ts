/*
 * Builds one row out of four Pixi parts and lays them out again whenever its content changes. The
 * setters all write to one content record, and a value that differs invalidates its property under
 * the same name. Rendering reads the whole record, sets the texts first and then picks a placement
 * from the style and the height, because the stacked placement measures the finished count to find
 * the room left for the title.
 */
import { Graphics, Text } from 'pixi.js-legacy';
import { browserLocale } from 'platform/languages';
import { LineText } from 'platform/scene/line-text';
import { setProperties } from 'platform/set-properties';
import type { FieldFormat } from 'qv/data/formatters/field-format';
import { Environment } from 'qv/environment/environment';
import { Alignment } from 'qv/layout/alignment';
import { forSkin } from 'qv/styles/skin';
import { PixiLabel } from 'qv/ui/pixi-label';
import { PixiView, type PixiViewOptions } from 'qv/ui/pixi-view';
import type { Changes } from 'qv/ui/viewClasses/validating-view';
import { getString } from 'qv/utils/localization-string-handler';
import { createTextStyle, PixiUtil } from 'qv/utils/pixi-util';
import { formatTitle, type LevelNode } from 'qv/widgets/dorvan/levels';
import { ALL_HEIGHT, type CellStyle } from 'qv/widgets/dorvan/row-metrics';

/**
 * The text colours are CSS strings for text styles, while the divider's are numbers, as the fill
 * of a Graphics takes them.
 */
const COLORS = {
  LIGHT: { title: '#262626', detail: '#666666', divider: 0xe8e8e8 },
  DARK: { title: '#FFFFFF', detail: '#999999', divider: 0x212121 },
};

const DETAIL_FONT_SIZE = '9pt';
const DETAIL_LINE_HEIGHT = 15;
const ACCESSORY = { glyph: '>', fontFamily: 'Brenic Icons Thin', fontSize: 18, room: 30 };
/** The line of a stacked row's title, and the least height that a title needs. */
const TITLE_LINE_HEIGHT = 24;

/**
 * The keys double as the names under which changes are invalidated, so renaming one also renames
 * the property that is reported as changed.
 */
interface Content {
  node?: LevelNode;
  fieldFormat?: FieldFormat;
  label?: string;
  detailLabel?: string;
  style?: CellStyle;
  dividerColor: number;
}

/** A row of a list without its value: the node's title, the number of items below it, a chevron and a divider. */
export class DorvanCell extends PixiView {
  static readonly STYLE_SPLIT = 'SPLIT';
  static readonly STYLE_STACKED = 'STACKED';
  static readonly STACKED_LEFT_PADDING = 5;
  /**
   * The gap between the title and the count, not the distance to the row's edge.
   */
  static readonly STACKED_RIGHT_PADDING = 10;
  static readonly SPLIT_LEFT_PADDING = 10;
  static readonly SPLIT_RIGHT_PADDING = 30;
  static readonly TOP_PADDING = 10;
  static readonly LABEL_FONT = Environment.fontFamily();
  static readonly LABEL_FONT_SIZE = '14pt';

  override name = 'row';

  private readonly content: Content;
  private readonly divider = new Graphics();
  private readonly detail: Text;
  private readonly accessory: Text;
  private readonly title: PixiLabel;

  constructor(options: PixiViewOptions = {}) {
    super(options);
    const { title, detail: fill, divider } = forSkin(COLORS);
    const { LABEL_FONT: fontFamily, LABEL_FONT_SIZE: fontSize } = DorvanCell;
    this.content = { dividerColor: divider };
    this.detail = new LineText('', createTextStyle({ fontFamily, fontSize: DETAIL_FONT_SIZE, fill }));
    this.detail.name = 'detail';
    this.accessory = new Text(ACCESSORY.glyph, {
      fontFamily: ACCESSORY.fontFamily,
      fontSize: ACCESSORY.fontSize,
      fill,
    });
    // Centred on its position, so both placements give the middle of the chevron's strip: x is 305
    // in a row 320 wide.
    this.accessory.anchor.set(0.5);
    this.title = setProperties(new PixiLabel(options), {
      name: 'title',
      style: { fontFamily, fontSize, fill: title },
      vAlign: Alignment.MIDDLE,
      truncate: true,
    });
    for (const part of [this.divider, this.detail, this.accessory, this.title]) this.addChild(part);
  }

  set node(node: LevelNode | undefined) {
    this.show('node', node);
  }

  /** The format of the node's level. */
  set fieldFormat(format: FieldFormat | undefined) {
    this.show('fieldFormat', format);
  }

  /** Stands in place of the title, whichever node the cell gets. */
  set label(label: string) {
    this.show('label', label);
  }

  /** Stands in place of the count. */
  set detailLabel(label: string | undefined) {
    this.show('detailLabel', label);
  }

  set dividerColor(color: number) {
    this.show('dividerColor', color);
  }

  /** Split, unless it is set. */
  set style(style: CellStyle) {
    this.show('style', style);
  }

  override render(changes: Changes): void {
    super.render(changes);
    const { node, fieldFormat, label, detailLabel, dividerColor } = this.content;
    const { pixelWidth: width, pixelHeight: height } = this;
    // Graphics keeps what was drawn before, so without the clearing a resized row would still show
    // the line at its former height.
    this.divider
      .clear()
      .beginFill(dividerColor)
      .drawRect(0, height - 1, width, 1);
    // Only an absent label falls back to the node's title; an empty string counts as a label and
    // leaves the title blank.
    this.title.label = label ?? formatTitle(node?.title, fieldFormat);
    // Limited to a third of the row, so that a long text cannot push the title out of a shared
    // line.
    this.detail.text = PixiUtil.truncateText(detailLabel ?? this.countText(), this.detail.style, width / 3);
    if (this.isStacked) this.placeStacked(width, height, DorvanCell.STACKED_LEFT_PADDING);
    // A row with room for one line only has its count beside the title.
    else if (height <= ALL_HEIGHT) this.placeStacked(width, height, DorvanCell.SPLIT_LEFT_PADDING);
    else this.placeSplit(width, height);
    this.title.validate();
  }

  override destroy(): this {
    // A second call returns here, before it reaches parts that are already destroyed.
    if (this.destroyed) return this;
    for (const part of [this.divider, this.detail, this.accessory, this.title]) part.destroy();
    return super.destroy();
  }

  private get isStacked(): boolean {
    return this.content.style === DorvanCell.STYLE_STACKED;
  }

  private show<Name extends keyof Content>(name: Name, value: Content[Name]): void {
    // Compares by identity, so a node altered in place and assigned again does not cause a new
    // rendering.
    if (value === this.content[name]) return;
    this.content[name] = value;
    this.invalidateProperty(name);
  }

  private countText(): string {
    const count = this.content.node?.leafCount;
    // Zero and a missing count both give an empty text, for which the split placement reserves no
    // line.
    if (!count) return '';
    const text = count.toLocaleString(browserLocale());
    // Goes by the style, not the placement: a low split row shares the stacked layout but still
    // reads "1 item" rather than "1".
    return this.isStacked ? text : `${text} ${getString(count === 1 ? 'item' : 'items')}`;
  }

  /** Title, count and chevron share one line at the top, and leave the lower half to the value. */
  private placeStacked(width: number, height: number, left: number): void {
    const { STACKED_RIGHT_PADDING: gap, TOP_PADDING: top } = DorvanCell;
    const lineHeight = Math.max(height / 2 - top, TITLE_LINE_HEIGHT);
    const middle = top + lineHeight / 2;
    // The count ends where the chevron's strip begins. With a width of 320, a count 40 wide and a
    // left edge of 5, it starts at 250 and the title gets 250 - 10 - 5 = 235.
    const detailX = Math.round(width - ACCESSORY.room - this.detail.width);
    setProperties(this.title, { x: left, y: top, width: detailX - gap - left, height: lineHeight, wordWrap: false });
    this.detail.position.set(detailX, Math.round(middle - this.detail.height / 2));
    this.accessory.position.set(width - ACCESSORY.room / 2, middle);
  }

  /** The count stands below the title, in the left half. */
  private placeSplit(width: number, height: number): void {
    const { SPLIT_LEFT_PADDING: left, TOP_PADDING } = DorvanCell;
    const detailHeight = this.detail.text ? DETAIL_LINE_HEIGHT : 0;
    const titleHeight = Math.max(height - 2 * TOP_PADDING - detailHeight, TITLE_LINE_HEIGHT);
    // At a height of 80 with a count, the title gets 80 - 20 - 15 = 45 and the top is 10.
    const top = Math.floor((height - titleHeight - detailHeight) / 2);
    setProperties(this.title, { x: left, y: top, width: width / 2 - 2 * left, height: titleHeight, wordWrap: true });
    // Follows a single title line centred in its box, not the bottom of the box: for a top of 10
    // and a title height of 45, y is 10 + 35 = 45.
    this.detail.position.set(left, top + Math.round((titleHeight + TITLE_LINE_HEIGHT) / 2));
    this.accessory.position.set(width - ACCESSORY.room / 2, height / 2);
  }
}
