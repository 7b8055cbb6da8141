// Turns the state of a drill-down into a bookmark's fields, and back.
import type { NodeRecord } from 'platform/engine-protocol/data';
import type { DorvanWidgetBookmark } from 'qv/data/bookmarks/dorvan-widget-bookmark';
import { clientText } from 'qv/utils/localization-string-handler';
import { type DrillPath, nextAppearance } from 'qv/widgets/dorvan/drill-path';

/** Where the user stands. It is a copy, which later changes of the screens don't reach. */
export function placeOf({ leaf, currentList }: DrillPath): Partial<DorvanWidgetBookmark> {
  if (!leaf) {
    const { node, rowReference, leaves: isAll, swipeID } = currentList;
    return { nodeReference: node?.reference, rowReference, isAll, swipeID, isRoven: false, isSummary: false };
  }
  const { blockStates, topBlockId: scrollObjectId, selectedBlockIndex } = leaf.rovenView;
  const roven = { blockStates: structuredClone(blockStates), scrollObjectId, selectedBlockIndex };
  return { nodeReference: leaf.node?.reference, roven, isRoven: true, isSummary: leaf.isSummary };
}

/** Finishes a path that ends in the list of the bookmarked node's children. */
export function restoreList(path: DrillPath, node: NodeRecord, { isAll, rowReference }: DorvanWidgetBookmark): void {
  if (isAll) path.pushList(node, { leaves: true, immediate: true });
  if (rowReference) path.currentList.scrollToRow(rowReference);
}

/** Opens a node's dashboard over the list that holds the node. */
export function restoreLeaf(path: DrillPath, node: NodeRecord, bookmark?: DorvanWidgetBookmark | null): void {
  const { isSummary, roven } = bookmark ?? {};
  const blockStates = structuredClone(roven?.blockStates);
  const rovenPath = [...path.breadcrumbs, clientText('Summary')];
  const leaf = path.pushLeaf({
    node,
    blockStates,
    ...(isSummary ? { isSummary, rovenPath } : { nodeIndex: node.index }),
  });
  if (roven) nextAppearance(leaf).done(() => leaf.rovenView.scrollToBlock(roven.scrollObjectId));
}
