/*
 * Shows one value as large as its box allows, between a caption and an optional unit. The views
 * are made once, as fields; `render` then fills the value from the data, and the caption and unit
 * from the configuration, each only when its own source has changed. `layout` adjusts just the
 * side margins, because the heights are fixed from the start.
 */
import { setProperties } from 'platform/set-properties';
import { SingleValueData } from 'qv/data/single-value-data';
import { Alignment } from 'qv/layout/alignment';
import { forSkin } from 'qv/styles/skin';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { FIGURE, PixiBlockRenderer } from 'qv/veveravod/client/blocks/pixi-block-renderer';
import { SingleValueBlockStyles } from 'qv/veveravod/client/blocks/single-value-block-styles';
import { StravelTextBox } from 'qv/widgets/stravel/pixi/stravel-text-box';

const CAPTION_SIZE = 12;
const CAPTION_HEIGHT = 20;
/** A long text is wrapped and cut off rather than made smaller than this; a number never is. */
const LEAST_TEXT_SIZE = 14;
/** The room on each side of the value: a share of the width, up to a limit. */
const INSET = { share: 0.07, most: 50 };

/** One large value, with a caption above it and its unit below. */
export class SingleValueBlock extends PixiBlockRenderer<null> {
  private readonly fill = forSkin(SingleValueBlockStyles).color;
  /**
   * Shared by the caption and the unit so that they match. It reads `fill` and is read by the
   * fields below, so the order of these fields matters.
   */
  private readonly caption = {
    width: '100%',
    height: CAPTION_HEIGHT,
    truncate: true,
    style: { fontSize: CAPTION_SIZE, fill: this.fill },
  };
  private readonly valueTitle = this.addLabel({ name: 'valueTitle', ...this.caption });
  /**
   * The room kept at the top and bottom equals the height of the caption and of the unit, so the
   * figure cannot grow over either.
   */
  private readonly valueLabel = this.addLabel({
    name: 'value',
    ...FIGURE,
    top: CAPTION_HEIGHT,
    bottom: CAPTION_HEIGHT,
    style: { fill: this.fill },
  });
  private readonly unitTitle = this.addPart(
    setProperties(new StravelTextBox({ renderer: this.renderer }), this.caption, {
      name: 'unit',
      bottom: 0,
      hAlign: Alignment.RIGHT,
      vAlign: Alignment.BOTTOM,
      visible: false,
    }),
  );

  /**
   * A drag is left to the dashboard wherever it starts on the block.
   */
  override handlesEvent(type: string): boolean {
    return type !== 'drag';
  }

  override render(changes: Changes): void {
    super.render(changes);
    const { data, widgetMetadata, configuration } = this;
    if (hasChanged(changes, 'data')) {
      const { value, formattedValue } = setProperties(new SingleValueData(), { data, widgetMetadata });
      const isText = typeof value === 'string';
      // Both settings are written for either kind, since a block can go from text to a number:
      // null then lifts the lower limit that the text had.
      setProperties(this.valueLabel, { wordWrap: isText, minFontSize: isText ? LEAST_TEXT_SIZE : null });
      this.valueLabel.label = formattedValue;
    }
    if (hasChanged(changes, 'configuration') && configuration) {
      this.valueTitle.label = configuration.valueLabel;
      this.unitTitle.label = configuration.unitsLabel;
      // Only a literal true shows the unit; a missing setting keeps it hidden.
      this.unitTitle.visible = configuration.displayUnits === true;
    }
  }

  override layout(): void {
    super.layout();
    // A content width of 400 gives 28 on each side; at 1000 the share would be 70, so the limit of
    // 50 applies.
    const inset = Math.min(INSET.share * this.content.pixelWidth, INSET.most);
    setProperties(this.valueLabel, { left: inset, right: inset });
  }
}
