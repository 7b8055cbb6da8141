/*
 * Draws the key column by showing each row's node in a text box, with RowPane supplying the rows.
 * What depends on the styles and on being sticky is set once in createItem; what depends on the
 * node is set in fill, each time a box goes to a row. The shadow is a child of the pane, and this
 * class lays it out and destroys it along with itself.
 */
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { ViewType } from 'qv/data/view-type';
import { Alignment } from 'qv/layout/alignment';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { keyLabel } from 'qv/widgets/stravel/key-label';
import type { GridStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { StravelTextBox } from 'qv/widgets/stravel/pixi/stravel-text-box';
import { RowPane, type RowPaneOptions } from 'qv/widgets/stravel/row-pane';
import { ShadowView } from 'qv/widgets/stravel/shadow-view';

export interface StravelRowHeadersOptions extends RowPaneOptions {
  viewType: string;
  widgetMetadata: WidgetMetadata;
  styles: GridStyles;
}

const PADDING_RIGHT = 4;

/** The key column: each row's title, indented by its depth. */
export class StravelRowHeaders extends RowPane<StravelTextBox> {
  readonly shadow: ShadowView;

  constructor(private readonly options: StravelRowHeadersOptions) {
    super(options);
    this.backgroundColor = options.styles.BACKGROUND;
    this.shadow = new ShadowView(options.styles);
    this.addChild(this.shadow);
  }

  override layout(): void {
    super.layout();
    // Comes after the pane's own layout, since the shadow is sized at 100% of the pane.
    this.shadow.layout();
  }

  override destroy(): this {
    this.shadow.destroy();
    return super.destroy();
  }

  /** Without a renderer, a box reports no taps. Those on the key column are the widget's. */
  protected createItem(isSticky: boolean): StravelTextBox {
    const { styles } = this.options;
    const box = new StravelTextBox();
    box.style = { fontWeight: 'bold', fill: isSticky ? styles.STICKY_ROW_FONT_COLOR : styles.ROW_FONT_COLOR };
    box.borderBottomColor = styles.ROW_LINE;
    box.borderBottomOpacity = styles.ROW_LINE_OPACITY;
    return Object.assign(box, {
      vAlign: Alignment.MIDDLE,
      truncate: true,
      wordWrap: true,
      paddingRight: PADDING_RIGHT,
    });
  }

  /**
   * Sets each node-dependent property anew, wrapping included, because a reused box may come from
   * a row with hidden parents, where wrapping is off. In a hierarchy a node of depth 2 gets the
   * colour of depth 2 and an indent of 5 + 2 × DEPTH_INDENT; one without a depth gets the colour
   * of depth 1 but only the base indent of 5.
   */
  protected fill(box: StravelTextBox, node: OrlaniDataNode): void {
    const { styles, viewType, widgetMetadata } = this.options;
    box.backgroundColor =
      viewType === ViewType.STRAVEL ? styles.getColorAtDepth(node.depth ?? 1) : styles.ROW_BACKGROUND;
    box.label = keyLabel(node, widgetMetadata, '\n');
    box.wordWrap = !node.hiddenParents;
    box.depth = node.depth;
    box.validate();
  }
}
