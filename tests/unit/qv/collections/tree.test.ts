/*
 * Changes small trees by index path and checks the resulting order together with the announced
 * changes, then shifts single paths across such changes. Trees are built from words and read back
 * as words, so an expected order is one short string. A path lists the index at each level, and
 * the root has the empty path.
 */
import { Tree, type TreeNode } from 'qv/collections/tree';
import { CollectionEvent } from 'qv/events/collection-event';
import { PathUtil } from 'qv/utils/path-util';
import { recordChanges } from 'support/collections';
import { describe, expect, test } from 'vitest';

interface Named {
  name: string;
}

/** One section per text and one row per letter. */
function treeOf(...sections: string[]): Tree<Named> {
  const tree = new Tree<Named>();
  tree.source = { children: sections.map((name) => ({ name, children: [...name].map((name) => ({ name })) })) };
  return tree;
}

/**
 * Writes nothing for the root, a space before each section and the letter of each row. The whole
 * array is evaluated on every visit, so the root needs a data object as well, though its name is
 * not used.
 */
function rowsOf(tree: Tree<Named>): string {
  let text = '';
  Tree.IterateDFS<TreeNode<Named>>(tree, (node, _order, depth) => {
    text += ['', ' ', node.data.name][depth];
  });
  return text.trim();
}

test('a change at the top level is announced by the list and by path, a deeper one by path only', () => {
  const tree = treeOf('ab', 'cd');
  const changes = recordChanges(tree);
  tree.removeNodeAtPath([0, 1]);
  tree.removeNodeAtPath([1]);
  tree.source = {};
  // The removal of a section shows up twice, first with its location in the list and then with its
  // path. A new source likewise gives two resets.
  expect(changes).toMatchObject([
    { kind: 'remove', paths: [[0, 1]] },
    { kind: 'remove', location: 1 },
    { kind: 'remove', paths: [[1]] },
    { kind: 'reset' },
    { kind: 'reset' },
  ]);
});

test('several nodes are removed last first, and inserted one after the other', () => {
  const tree = treeOf('abcdefghijk');
  const changes = recordChanges(tree);
  tree.removeNodesAtPaths([
    [0, 2],
    [0, 10],
    [0, 9],
  ]);
  tree.addNodesAtPaths([[0, 1]], [{ data: { name: 'X' } }, { data: { name: 'Y' } }]);
  expect(rowsOf(tree)).toBe('aXYbdefghi');
  // Removal runs from the highest index down, so no removal shifts a path still to come. The order
  // is numeric: as text, 10 would sort before 2. Y lands at 2 because X has just taken 1.
  expect(changes.map(({ paths }) => paths?.join(' '))).toEqual(['0,10 0,9 0,2', '0,1 0,2']);
});

// The target index counts after the node has been taken out: b leaves acde and goes to index 3,
// giving acdbe. An index past the end, such as 5 with four rows left, appends. The event repeats
// the target as given, and a move onto itself is announced too.
test.each([
  { from: [0, 1], to: [0, 3], rows: 'acdbe xy' },
  { from: [0, 3], to: [0, 0], rows: 'dabce xy' },
  { from: [0, 0], to: [0, 5], rows: 'bcdea xy' },
  { from: [0, 0], to: [0, 0], rows: 'abcde xy' },
  { from: [0, 2], to: [1, 0], rows: 'abde cxy' },
])('moving $from to $to gives $rows', ({ from, to, rows }) => {
  const tree = treeOf('abcde', 'xy');
  const changes = recordChanges(tree);
  tree.reorderNodesAtPaths([from], to);
  expect(rowsOf(tree)).toBe(rows);
  expect(changes).toEqual([{ kind: 'move', paths: [to], oldPaths: [from] }]);
});

test('a path through a missing node fails, unless the look-up is safe or the nodes are to be made', () => {
  const tree = new Tree<unknown, string>();
  expect(tree.getNodeAtPath([5, 0], true)).toBeNull();
  expect(() => tree.getNodeAtPath([5, 0])).toThrow();
  // Section 5 does not exist yet, and the last argument has it made along the way.
  tree.setNodeAtPath([5, 2], 'deep', true);
  expect(tree.getNodeAtPath([5, 2])).toBe('deep');
});

test('a breadth-first walk goes level by level', () => {
  const visited: string[] = [];
  Tree.IterateBFS(treeOf('a', 'b'), (_node, order, _depth, path) => visited.push(`${order}:${path}`));
  expect(visited).toEqual(['0:', '1:0', '2:1', '3:0,0', '4:1,0']);
});

describe('paths', () => {
  // Forward, a path is carried from before a change to after it; reversed, from after to before.
  // Removing 3, 8 and 9 takes 10 to 7, and reversing that takes 7 back to 10. An inserted node has
  // no earlier place, hence -1. A change counts only among siblings: [4, 1] leaves [2, 5] alone.
  // For 'multi' the result is null.
  test.each([
    { path: [10], kind: 'remove', paths: [[3], [8], [9]], reverse: false, adjusted: [7] },
    { path: [10], kind: 'insert', paths: [[10], [9]], reverse: false, adjusted: [12] },
    { path: [9], kind: 'insert', paths: [[3], [9]], reverse: true, adjusted: [-1] },
    { path: [10], kind: 'insert', paths: [[3], [8], [9]], reverse: true, adjusted: [7] },
    { path: [7], kind: 'remove', paths: [[3], [8], [9]], reverse: true, adjusted: [10] },
    { path: [2, 5], kind: 'insert', paths: [[1], [4, 1]], reverse: false, adjusted: [3, 5] },
    { path: [2, 5], kind: 'insert', paths: [[2, 1]], reverse: false, adjusted: [2, 6] },
    { path: [2], kind: 'multi', paths: [], reverse: false, adjusted: null },
  ] as const)(
    '$path across $kind of $paths (reverse: $reverse) is $adjusted',
    ({ path, kind, paths, reverse, adjusted }) => {
      const change = new CollectionEvent({ kind, paths: paths.map((changed) => [...changed]) });
      expect(PathUtil.adjustIndexPath(path, change, false, reverse)).toEqual(adjusted);
    },
  );

  test('follow a move in both directions', () => {
    const move = new CollectionEvent({ kind: 'move', paths: [[3]], oldPaths: [[1]] });
    const adjust = (reverse: boolean) =>
      [0, 1, 2, 3, 4].flatMap((row) => PathUtil.adjustIndexPath([row], move, false, reverse));
    // Row 1 goes to 3, so rows 2 and 3 each move up by one; the reverse gives the old row for each
    // new one.
    expect(adjust(false)).toEqual([0, 3, 1, 2, 4]);
    expect(adjust(true)).toEqual([0, 2, 3, 1, 4]);
  });

  test('sort with a child before its parent', () => {
    expect([[10], [0], [9], [0, 1]].sort(PathUtil.pathCompareFunction)).toEqual([[0, 1], [0], [9], [10]]);
    // With the third argument set, the parent comes first.
    expect(PathUtil.pathCompareFunction([0, 1], [0], true)).toBe(1);
  });
});
