import { setProperties } from 'platform/set-properties';
import type { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { DorvanCell } from 'qv/widgets/dorvan/dorvan-cell';
import { type LevelNode, levelFormatOf, titleOf } from 'qv/widgets/dorvan/levels';
import { type ColumnContext, ListColumn } from 'qv/widgets/dorvan/list-column';
import type { HeaderRows } from 'qv/widgets/dorvan/row-metrics';

/** The full-width layer of a list: titles, counts, chevrons and dividers. */
export class TitleColumn extends ListColumn<DorvanCell> {
  private levelNode?: LevelNode;

  constructor(context: ColumnContext, { hasAll, hasSummary }: HeaderRows) {
    super(context);
    const labelled = (label: string) => setProperties(this.createCell(), { label });
    if (hasAll) this.allCell = labelled(getString('All'));
    if (hasSummary) this.summaryCell = labelled(clientText('Summary'));
  }

  /** The node whose descendants are listed. The "All" row counts its leaves. */
  set node(node: LevelNode) {
    this.levelNode = node;
    if (this.allCell) this.allCell.node = node;
  }

  protected createCell(): DorvanCell {
    return new DorvanCell({ renderer: this.context.renderer });
  }

  protected fill(cell: DorvanCell, node: OrlaniDataNode): void {
    const { metadata } = this.context;
    const { parent } = node;
    cell.node = node;
    cell.fieldFormat = levelFormatOf(node, metadata);
    // Among the leaves of many parents, such as every store's months, only the parent tells namesakes apart.
    cell.detailLabel = parent && parent.depth !== this.levelNode?.depth ? titleOf(parent, metadata) : undefined;
  }
}
