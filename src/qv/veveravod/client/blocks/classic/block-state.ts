import type { ComparisonMethodName } from 'platform/engine-protocol/configuration';
import type { BlockItem } from 'qv/veveravod/client/dto/block-item';

/** What the user has chosen in a classic block. It is plain data, fit for a bookmark. */
export type BlockState = {
  // Charts
  seriesIndex?: number;
  /** In a pie, the wedge. */
  valueIndex?: number;
  /** Which value of a scatter or bubble point is read out. */
  dimensionIndex?: number;
  /** Whether a pie reads out the wedge's share instead of its value. */
  displayPercent?: boolean;
  comparisonMethod?: ComparisonMethodName;

  // Tables and data bars
  keyColumnExpanded?: boolean;
  showBars?: boolean;
  scrollY?: number;
};

export type ClassicBlock = BlockItem<BlockState>;
