/*
 * Shows the text of a data record as one wrapped label that fills the block. The label is made
 * once, in the colour of the skin at that time; after that only new data changes its text.
 */
import { setProperties } from 'platform/set-properties';
import { TextData } from 'qv/data/text-data';
import { forSkin } from 'qv/styles/skin';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { PixiBlockRenderer } from 'qv/veveravod/client/blocks/pixi-block-renderer';
import { TextBlockStyles } from 'qv/veveravod/client/blocks/text-block-styles';

const FONT = { fontSize: '10pt', lineHeight: 20 };

/** A paragraph, cut off at the last line that fits. */
export class TextBlock extends PixiBlockRenderer<null> {
  private readonly text = this.addLabel({
    name: 'text',
    width: '100%',
    height: '100%',
    wordWrap: true,
    style: { ...FONT, fill: forSkin(TextBlockStyles).color },
  });

  override render(changes: Changes): void {
    super.render(changes);
    const { data, widgetMetadata } = this;
    // A change of size needs nothing here, as the label's width and height are relative.
    if (!hasChanged(changes, 'data')) return;
    this.text.label = setProperties(new TextData(), { data, widgetMetadata }).formattedValue;
  }
}
