/*
 * Fills the header band of the grid with three kinds of view: a text box for a column's heading, a
 * boxed name for a column group, and a line that belongs to a group. ColumnHeadersLayout, built
 * from the same collection that the pane shows, names the two group kinds, and the constructor
 * registers a factory for each kind of view. A single applyFunction then fills whatever view it is
 * handed, choosing by class; lines need no data and pass through it untouched.
 */
import { setProperties } from 'platform/set-properties';
import { DataObjectTypes } from 'qv/data/data-object-types';
import type { Renderer } from 'qv/display/renderer';
import { Alignment } from 'qv/layout/alignment';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { PixiView } from 'qv/ui/pixi-view';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { BorderView } from 'qv/widgets/stravel/border-view';
import {
  type ColumnObject,
  headingOf,
  type StravelColumnsCollection,
} from 'qv/widgets/stravel/data/stravel-columns-collection';
import { GridPane, initialized } from 'qv/widgets/stravel/grid-pane';
import { ColumnHeadersLayout } from 'qv/widgets/stravel/layouts/column-headers-layout';
import { LineView } from 'qv/widgets/stravel/line-view';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import type { GridStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { StravelTextBox } from 'qv/widgets/stravel/pixi/stravel-text-box';

export interface StravelColumnHeadersOptions {
  collection: StravelColumnsCollection;
  fieldFormats: WidgetMetadata['fieldFormats'];
  renderer: Renderer;
  showGroupedColumns: boolean;
  styles: GridStyles;
}

const GROUP_LABEL = { padding: 20, height: 18 };

/** The name of a column group, in a box as wide as the name. */
class ColumnGroupHeader extends PixiView {
  private readonly box = initialized(new BorderView());
  private readonly text = initialized(new StravelTextBox());

  constructor({ renderer, styles }: StravelColumnHeadersOptions) {
    super({ renderer });
    this.text.style = { fontSize: styles.COLUMN_HEADER_GROUP_FONT_SIZE, fill: styles.COLUMN_HEADER_FONT_COLOR };
    setProperties(this.text, { x: GROUP_LABEL.padding, height: GROUP_LABEL.height, vAlign: Alignment.MIDDLE });
    this.box.height = GROUP_LABEL.height;
    this.addChild(this.box);
    this.addChild(this.text);
  }

  /**
   * The text is set first because the box takes its width from the measured name: 60.2 pixels
   * become 61 + 2 × 20 = 101, and the text's x of 20 leaves about equal room on both sides.
   * StravelTextBox shows a dash for an empty label, so without a value both parts are hidden
   * instead of framing a dash.
   */
  set label(value: string | undefined) {
    this.text.label = value;
    this.box.width = Math.ceil(this.text.measuredWidth) + 2 * GROUP_LABEL.padding;
    for (const part of [this.box, this.text]) {
      part.visible = Boolean(value);
      part.validate();
    }
  }

  override destroy(): this {
    this.box.destroy();
    this.text.destroy();
    return super.destroy();
  }
}

/** The band of headings above the rows. */
export class StravelColumnHeaders extends GridPane<ColumnHeadersLayout> {
  constructor(private readonly options: StravelColumnHeadersOptions) {
    const { renderer, collection, showGroupedColumns, styles } = options;
    super({ renderer, layoutHandler: new ColumnHeadersLayout(collection, showGroupedColumns) });
    this.backgroundColor = styles.COLUMN_HEADER_BACKGROUND;
    this.dataRenderer = { newInstance: () => initialized(this.createHeading()) };
    this.supplementaryViewRenderers = {
      [ColumnHeadersLayout.KIND_COLUMN_GROUP_HEADER]: {
        newInstance: () => initialized(new ColumnGroupHeader(options)),
      },
      [ColumnHeadersLayout.KIND_COLUMN_GROUP_LINE]: { newInstance: () => initialized(new LineView()) },
    };
    this.applyFunction = (view, _path, column: ColumnObject) => {
      if (view instanceof StravelTextBox) this.fillHeading(view, column);
      else if (view instanceof ColumnGroupHeader)
        view.label = column.tableDetails ? column.tableDetails.title : column.title;
    };
    this.collection = collection;
  }

  private createHeading(): StravelTextBox {
    const { renderer, styles } = this.options;
    // The renderer is what lets a heading report its taps: StravelTextBox triggers the page event
    // on that renderer's canvas and stays silent without one.
    const heading = new StravelTextBox({ renderer });
    heading.style = {
      fontWeight: 'bold',
      fontSize: styles.COLUMN_HEADER_FONT_SIZE,
      fill: styles.COLUMN_HEADER_FONT_COLOR,
    };
    heading.paddingLeft = heading.paddingRight = StravelSizes.HEADING_PADDING;
    return Object.assign(heading, { vAlign: Alignment.MIDDLE, wordWrap: true, truncate: true });
  }

  /**
   * Sets text, field type and alignment together, so a heading that is reused keeps none of these
   * from its former column. A single value whose data type is not a string goes to the right, but
   * only in a grid without grouped columns; a string field, another column type or a column of a
   * grouped grid is centred.
   */
  private fillHeading(heading: StravelTextBox, column: ColumnObject): void {
    const { fieldFormats, showGroupedColumns } = this.options;
    const fieldType = fieldFormats[column.id]?.dataType;
    const isFigure = column.type === DataObjectTypes.SINGLE_VALUE && !PkFieldType.isString(fieldType);
    heading.label = headingOf(column);
    heading.fieldType = fieldType;
    heading.hAlign = isFigure && !showGroupedColumns ? Alignment.RIGHT : Alignment.CENTER;
  }
}
