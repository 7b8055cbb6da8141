/*
 * Frames one dashboard block and gives it a content that suits the block's type. Assigning `data`
 * drives the work: it moves the load listener to the new block's provider, fills in the title,
 * link and style classes, then takes a content from `contentFor` and hands it the block. Selection
 * and sizing mode are kept here so that a newly made content starts with them. Size changes travel
 * up from the content, and layout travels down to it.
 */
import 'css/classic/block.css';
import { throttle } from 'es-toolkit';
import type { DataObjectRecord, DataObjectType } from 'platform/engine-protocol/configuration';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { ViewEvent } from 'qv/events/view-event';
import { View2 } from 'qv/ui/view2';
import { LinkUtil } from 'qv/utils/link-util';
import type { BlockContentBase, BlockContentOptions } from 'qv/veveravod/client/blocks/block-content-base';
import { CartesianChart } from 'qv/veveravod/client/blocks/cartesian-chart';
import type { ClassicBlock } from 'qv/veveravod/client/blocks/classic/block-state';
import { TextContent } from 'qv/veveravod/client/blocks/classic/text-content';
import { SingleValue } from 'qv/veveravod/client/blocks/single-value';
import { Table } from 'qv/veveravod/client/blocks/table';
import { DataObjectData } from 'qv/veveravod/client/dto/data-object-data';
import blockTemplate from 'templates/qv/ui/block-chrome.html';

/** Every other type is a chart. */
const CONTENTS: Partial<Record<DataObjectType, new (options: BlockContentOptions) => BlockContentBase>> = {
  [DataObjectTypes.TEXT]: TextContent,
  [DataObjectTypes.TABLE]: Table,
  [DataObjectTypes.DATA_BARS]: Table,
  [DataObjectTypes.SINGLE_VALUE]: SingleValue,
};

const LINK_GUARD_MS = 3000;

/** The classes by which the style sheets arrange a content, such as "rc-span-2x1 pie-chart". */
function bodyClassesOf({ config: { type, chartType }, rovenItem: { rowSpan = 1, colSpan = 1 } }: ClassicBlock): string {
  // `chartType` counts for charts alone, and a chart without one falls back to its `type`. Rows
  // come before columns, so a block with a `rowSpan` of 2 and the default `colSpan` gets "2x1".
  const kind = (type === DataObjectTypes.CHART && chartType) || type;
  return `rc-span-${rowSpan}x${colSpan} ${kind.toLowerCase().replaceAll('_', '-')}`;
}

/** The frame of a classic dashboard block: a title, a link, and the content for the block's type. */
export class BlockRenderer extends View2 {
  static readonly HEADER_HEIGHT = 34;
  /** The margins above and below a block, together. */
  static readonly BLOCK_PADDING = 10;

  private block?: ClassicBlock;
  private content?: BlockContentBase;
  private hasFixedSize = true;
  private selected = false;
  /**
   * Opens on the first tap and drops further ones for LINK_GUARD_MS, so a double tap opens the
   * link once. With no trailing edge, nothing opens late.
   */
  private readonly openLink = throttle((link: string) => LinkUtil.open(link), LINK_GUARD_MS, { edges: ['leading'] });

  constructor() {
    super({ tmpl: blockTemplate });
    this.getPart('link-icon').on('tap', () => {
      const link = this.block?.config.link?.value;
      if (link && this.selected) this.openLink(link);
    });
    // `layout` skips the content while the frame is animating, so the content is laid out here
    // once the movement ends.
    this.on(ViewEvent.ANIMATION_COMPLETE, () => this.content?.layout());
  }

  get data(): ClassicBlock | undefined {
    return this.block;
  }

  set data(block: ClassicBlock) {
    // Taking the listener off first keeps a single one even when the same block is assigned again,
    // and stops the former block's loads from acting on this frame.
    this.block?.dataProvider.off(DataObjectData.DATA_LOADED, this.collapseIfNull, this);
    this.block = block;
    block.dataProvider.on(DataObjectData.DATA_LOADED, this.collapseIfNull, this);
    this.collapseIfNull();

    const { config } = block;
    this.$el.find('.block-title').text(config.title ?? '');
    this.getPart('link-icon').toggleClass('active', Boolean(config.link?.value));
    // Replaces the whole class attribute, so the last block's span and type classes go, as would a
    // class added to this part elsewhere.
    this.getPart('content').attr('class', `block-body ${bodyClassesOf(block)}`);
    this.contentFor(config).data = block;
    this.invalidateLayout();
  }

  /** It stays with the frame when the content is replaced. */
  get isSelected(): boolean {
    return this.selected;
  }

  set isSelected(selected: boolean) {
    if (selected === this.selected) return;
    this.selected = selected;
    this.$el.toggleClass('selected', selected);
    if (this.content) this.content.isSelected = selected;
  }

  set isVisible(visible: boolean) {
    if (this.content) this.content.isVisible = visible;
  }

  /** False while blocks span the cells of a grid, where the style sheets arrange a content by its span. */
  get fixedSize(): boolean {
    return this.hasFixedSize;
  }

  set fixedSize(fixedSize: boolean) {
    if (fixedSize === this.hasFixedSize) return;
    this.hasFixedSize = fixedSize;
    this.$el.toggleClass('spanning', !fixedSize);
    if (this.content) this.content.fixedSize = fixedSize;
    this.invalidateLayout();
  }

  override measure(): void {
    super.measure();
    // A table decides the height of its frame: a measured 200 becomes 234 with the header.
    // BLOCK_PADDING isn't included. Other contents leave the height from `super.measure` as it is.
    if (this.content instanceof Table) this.measuredHeight = this.content.measuredHeight + BlockRenderer.HEADER_HEIGHT;
  }

  override layout(): void {
    super.layout();
    if (this.__animating) return;
    this.content?.invalidateLayout();
    this.content?.validate();
  }

  override destroy(): this {
    this.block?.dataProvider.off(DataObjectData.DATA_LOADED, this.collapseIfNull, this);
    this.openLink.cancel();
    super.destroy();
    this.content?.destroy();
    this.$el.remove();
    return this;
  }

  /** The present content if it is of the right kind, since a content keeps nothing of its last block. */
  private contentFor({ type }: DataObjectRecord): BlockContentBase {
    const Content = CONTENTS[type] ?? CartesianChart;
    // A block that goes from TABLE to DATA_BARS keeps its content, as both types map to `Table`.
    if (this.content instanceof Content) return this.content;
    this.content?.destroy();
    const content = new Content({ fixedSize: this.fixedSize });
    content.isSelected = this.selected;
    content.on(ViewEvent.SIZE_CHANGE, () => this.invalidateSize());
    this.getPart('content').append(content.el);
    this.content = content;
    return content;
  }

  private collapseIfNull(): void {
    const { block } = this;
    // With no data yet the test is false and the frame stays open. It is repeated after a load, so
    // a collapsed block can open again.
    this.$el.toggleClass('collapsed', Boolean(block?.dataProvider.data?.isNull && !block.config.showNulls));
  }
}
