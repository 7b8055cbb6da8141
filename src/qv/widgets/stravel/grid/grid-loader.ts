import type { ReportId } from 'platform/engine-protocol/actions';
import type { NodeRecord } from 'platform/engine-protocol/data';
import { getLogger } from 'platform/logging';
import { OrlaniData } from 'qv/data/orlani-data';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import type { ById } from 'qv/veveravod/configuration/widget-metadata';
import { GridNodeList } from 'qv/widgets/stravel/data/grid-node-list';
import type { LevelStats } from 'qv/widgets/stravel/data/micro-chart-columns';
import type { StravelColumnsCollection } from 'qv/widgets/stravel/data/stravel-columns-collection';

/** The node that a reset keeps in view. */
export type FocalNode = Partial<Pick<NodeRecord, 'reference' | 'title'>>;

export interface GridRequest {
  reportID: ReportId;
  hiddenLevels: readonly string[];
  columns: StravelColumnsCollection;
  focalNode?: FocalNode | null;
  /** How many rows fill the view. */
  screenful: number;
}

export interface GridContents {
  nodes: GridNodeList;
  /** By level id. */
  levelsStats: ById<LevelStats>;
  /** Absent without a focal node, and when the document no longer has it. */
  focalRow?: { index: number; depth: number };
}

const logger = getLogger('qv.widgets.stravel.StravelWidget');

async function findRow(reportID: ReportId, { reference, title }: FocalNode): Promise<GridContents['focalRow']> {
  if (!reference) return undefined;
  try {
    const { descendantIndex: index, depth } = await OrlaniData.node(
      reportID,
      reference,
      [],
      [OrlaniDataNode.PROPERTY_DESCENDANT_INDEX],
    );
    if (index !== undefined && index >= 0) return { index, depth };
    logger.warn(`Missing descendantIndex for node ${title}`);
  } catch (reason) {
    logger.warn(`Failed to find node ${title}`, reason);
  }
  return undefined;
}

/**
 * Tells the engine which levels to show, and fetches what the grid needs to replace its rows in one step: four
 * actions at most, whatever the size of the document, and the rows around the focal node.
 */
export async function loadGrid({
  reportID,
  hiddenLevels,
  columns,
  focalNode,
  screenful,
}: GridRequest): Promise<GridContents> {
  // The engine answers in order, so these travel together. A stale focal node goes alone, as it would fail them all.
  const [, levelsStats, { descendantCount = 0 }] = await Promise.all([
    OrlaniData.setHiddenLevels(reportID, hiddenLevels),
    OrlaniData.extrema(reportID),
    OrlaniData.node(reportID, null, [], [OrlaniDataNode.PROPERTY_DESCENDANT_COUNT]),
  ]);
  const focalRow = focalNode ? await findRow(reportID, focalNode) : undefined;
  const nodes = new GridNodeList(reportID, descendantCount, columns);
  const index = focalRow?.index ?? 0;
  await nodes.preload(index - screenful, index + screenful + 1);
  return { nodes, levelsStats, focalRow };
}
