/*
 * Runs one set of tests on two families of collection view, one made of page elements and one of
 * scene-graph objects. FAMILIES supplies the factories, and `mount` adds a layout with 40-pixel
 * rows, a recorder for new renderers and the collection. Results are read from what both families
 * share: the visible renderers, their data and their y. `frames` moves time on, so a check before
 * it sees a transition under way and one after it sees the end. The last test mixes the families.
 */
import { range } from 'es-toolkit';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { BatchList } from 'qv/collections/batch-list';
import { Tree } from 'qv/collections/tree';
import { UniqueCollectionList } from 'qv/collections/unique-collection-list';
import { RendererProviderEvent } from 'qv/events/renderer-provider-event';
import { CollectionView } from 'qv/ui/collection-view';
import { HeterogenousRendererProvider } from 'qv/ui/collectionViewClasses/heterogenous-renderer-provider';
import type { ItemRenderer } from 'qv/ui/collectionViewClasses/item-renderer';
import { ExpandedLayout } from 'qv/ui/layouts/expanded-layout';
import { VerticalCollectionLayout } from 'qv/ui/layouts/vertical-collection-layout';
import { PixiCollectionView } from 'qv/ui/pixi-collection-view';
import { PixiView } from 'qv/ui/pixi-view';
import { View2 } from 'qv/ui/view2';
import { frames, useFrames } from 'support/frames';
import { mountRenderer } from 'support/scene';
import { useStage } from 'support/screens';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

const ROW = 40;
const SIZE = { width: 300, height: 4 * ROW };
/**
 * Enough for the 300 ms slides, and for a reset's two fades of 150 ms, to end.
 */
const ANIMATION_FRAMES = 60;

const FAMILIES = [
  {
    family: 'page',
    createItem: () => new View2(),
    createView() {
      const view = new CollectionView({ scrollStyle: 'ELASTIC', ...SIZE });
      useStage().append(view.el);
      return view;
    },
  },
  {
    family: 'scene-graph',
    createItem: () => new PixiView(),
    createView() {
      const view = setProperties(new PixiCollectionView({ renderer: mountRenderer() }), SIZE);
      view.renderer?.addChild(view.displayObject);
      return view;
    },
  },
];

/**
 * Takes anything iterable, so a string gives one node per character: treeOf("abc") has a at path
 * [0] and c at [2].
 */
function treeOf(items: Iterable<unknown>): Tree {
  return setProperties(new Tree(), { source: { children: [...items] } });
}

useFrames();

describe.each(FAMILIES)('a $family collection view', ({ createItem, createView }) => {
  /** Four rows are in view. */
  function mount(collection: CollectionView['collection'], settings: Partial<CollectionView> = {}) {
    const view = createView();
    const made: ItemRenderer[] = [];
    // Passes items through unchanged; its recorded calls tell how often a renderer has been
    // filled.
    const mappingFunction = vi.fn((item: unknown) => item);
    const layoutHandler = setProperties(new VerticalCollectionLayout({ rowHeight: ROW }), { collectionView: view });
    // Must listen before the collection is assigned, or the first renderers would be missed.
    view.on(CollectionView.EVENT_ITEM_CREATED, (_event, renderer) => made.push(renderer));
    const defaults = { transition: false, dataRenderer: { newInstance: createItem }, mappingFunction, layoutHandler };
    // Later sources win, so a test's settings replace the defaults. The collection comes last,
    // when factory and layout are in place.
    Object.assign(view, defaults, settings, { collection });
    onTestFinished(() => void view.destroy());
    frames(3);

    // `made` is in order of creation, but recycled renderers move to other rows, so the visible
    // ones are sorted by position.
    const visible = () => made.filter((it) => it.visible).sort((first, second) => Number(first.y) - Number(second.y));
    return {
      view,
      made,
      applied: mappingFunction.mock.calls,
      /** What each visible renderer shows, and in which slot. */
      shown: () =>
        visible()
          .map((it) => `${it.pending ? '?' : it.data}@${Number(it.y) / ROW}`)
          .join(' '),
      scrollToRow(row: number) {
        view.verticalScrollPosition = row * ROW;
        frames();
      },
    };
  }

  test('shows 10,000 rows with at most 100 renderers, and fills none again on the way back', () => {
    const { made, applied, shown, scrollToRow } = mount(treeOf(range(10_000)));
    // Steps of 37 never leave a row in view twice running. The last start is 269 * 37 = 9953, the
    // row from which the way back begins.
    for (const row of range(0, 9990, 37)) {
      scrollToRow(row);
      expect(shown()).toBe(
        range(row, row + 4)
          .map((index) => `${index}@${index}`)
          .join(' '),
      );
    }
    expect(made).toHaveLength(100);
    // Empties the mock's own array in place, so `applied` goes on recording. One step back, no
    // item may be mapped again, since those rows still have their renderers.
    applied.length = 0;
    scrollToRow(9953 - 37);
    expect([shown().slice(0, 9), applied]).toEqual(['9916@9916', []]);
  });

  describe.each([false, true])('with transition %s', (transition) => {
    // Each entry gives the first four rows expected from a to h. Removal paths refer to the tree
    // before the change: [0] and [2] are a and c. A move's target counts after the item is taken
    // out: without a, slot 2 lies behind b and c.
    const changes: [string, (tree: Tree) => void, string][] = [
      ['several insertions', (tree) => tree.addNodesAtPaths([[0], [1]], [{ data: 'X' }, { data: 'Y' }]), 'XYab'],
      ['one insertion', (tree) => tree.addNodeAtPath([1], { data: 'X' }), 'aXbc'],
      ['removals', (tree) => tree.removeNodesAtPaths([[0], [2]]), 'bdef'],
      ['a move', (tree) => tree.reorderNodesAtPaths([[0]], [2]), 'bcad'],
      ['an update', (tree) => tree.setNodeAtPath([3], { data: 'X' }), 'abcX'],
      ['a reset', (tree) => Object.assign(tree, { source: { children: [...'uvwxyz'] } }), 'uvwx'],
    ];

    test.each(changes)('follows %s', (_name, change, expected) => {
      const tree = treeOf('abcdefgh');
      const { view } = mount(tree, { transition });
      change(tree);
      frames(ANIMATION_FRAMES);
      const rows = range(4).map((row) => view.getRenderer({ path: [row] }));
      expect(rows).toMatchObject(
        [...expected].map((data, row) => ({ data, path: [row], y: row * ROW, visible: true })),
      );
      // An alpha that isn't set counts as opaque; a lower one would betray a fade that never
      // finished.
      expect(rows.map((row) => row?.alpha ?? 1)).toEqual([1, 1, 1, 1]);
    });
  });

  test('slides the rows up over a removed one, whose renderer is then destroyed', () => {
    const tree = treeOf('abcdef');
    const { made } = mount(tree, { transition: true });
    // Renderers were made in row order, so these belong to b and c.
    const [destroyed, slid] = [vi.spyOn(made[1], 'destroy'), vi.spyOn(made[2], 'animate')];
    tree.removeNodeAtPath([1]);
    frames(2);
    // Two frames in, c is sliding from slot 2 to slot 1, while b's renderer must still exist.
    expect([slid.mock.calls, destroyed.mock.calls]).toEqual([[[{ x: 0, y: ROW, duration: 300 }]], []]);
    frames(ANIMATION_FRAMES);
    expect(destroyed).toHaveBeenCalledOnce();
  });

  test('keeps the old items while it fades out for a reset', () => {
    const tree = treeOf('ab');
    const { view, shown } = mount(tree, { transition: true });
    // A reset fades the container rather than the rows, once out and once in. Five frames in, the
    // old rows still show.
    const fade = vi.spyOn(view.itemContainer, 'animate');
    tree.source = { children: [...'xy'] };
    frames(5);
    expect(shown()).toBe('a@0 b@1');
    frames(ANIMATION_FRAMES);
    expect([shown(), fade.mock.calls]).toMatchObject(['x@0 y@1', [[{ duration: 150 }], [{ duration: 150 }]]]);
  });

  test('grows one item to fill the view and brings it back', () => {
    const { view, made, shown } = mount(treeOf('abcd'), { transition: true });
    // The expanded layout is given the old one, which is also needed later to bring all the rows
    // back.
    const [primaryLayout, grown] = [view.layoutHandler, vi.spyOn(made[2], 'animate')];
    view.layoutHandler = setProperties(new ExpandedLayout(), { selectedIndex: 2, primaryLayout, collectionView: view });
    frames(ANIMATION_FRAMES);
    expect([shown(), grown.mock.calls]).toEqual(['c@0', [[{ x: 0, y: 0, ...SIZE, duration: 300 }]]]);
    view.layoutHandler = primaryLayout;
    frames(ANIMATION_FRAMES);
    expect([shown(), made[2].height]).toEqual(['a@0 b@1 c@2 d@3', ROW]);
  });

  test('shows the right items after a keyed collection has lost one', () => {
    const list = new UniqueCollectionList<{ uid: string }>();
    list.reset([...'abc'].map((uid) => ({ uid })));
    const { shown } = mount(list, { mappingFunction: ({ uid }: { uid: string }) => uid });
    // The others move up one place, so a renderer lookup by the old positions would show the wrong
    // item.
    list.remove([{ uid: 'a' }]);
    expect(shown()).toBe('b@0 c@1');
  });

  test('fills pending rows when they arrive, and never a renderer that has been recycled', () => {
    const batches = new Map<number, () => void>();
    const children = setProperties(new BatchList<number>(), { length: 1000, batchSize: 4 });
    // Each batch waits under its offset until the test resolves it, which lets batches arrive late
    // and in any order.
    children.batchFunction = (size, offset) => {
      const batch = $.Deferred();
      batches.set(offset, () => batch.resolve(range(offset, offset + size)));
      return batch.promise();
    };
    const { shown, scrollToRow } = mount(setProperties(new Tree<unknown, unknown>(), { children }), { rawNodes: true });
    // Visits 26 views of 4 rows, 104 in all and more than the 100 renderers kept, so those of the
    // first rows have been reused by the end.
    for (const row of range(0, 104, 4)) scrollToRow(row);
    // Batch 0 is late for rows whose renderers now serve others, and batch 96 belongs to rows just
    // above the view. Neither may fill rows 100 to 103.
    batches.get(0)?.();
    batches.get(96)?.();
    expect(shown()).toBe('?@100 ?@101 ?@102 ?@103');
    batches.get(100)?.();
    // Rows 98 to 101 draw on two batches, both of which have arrived by now.
    scrollToRow(98);
    expect(shown()).toBe('98@98 99@99 100@100 101@101');
  });

  test('when threaded, fills the rows that an interrupted thread has left', () => {
    const { view, shown } = mount(treeOf('abcd'), { threaded: true });
    view.collection = treeOf('wxyz');
    // Called before any frame has run, so it interrupts the filling that the new collection has
    // just begun. The rows stay pending until the frames below.
    view.onViewPortMoved();
    expect(shown()).toBe('?@0 ?@1 ?@2 ?@3');
    frames(3);
    expect(shown()).toBe('w@0 x@1 y@2 z@3');
  });

  test('puts the rows between header and footer, each counted once', () => {
    const [header, footer] = [40, 20].map((height) => Object.assign(createItem(), { height }));
    const { view, shown } = mount(treeOf('ab'), { header, footer });
    // The header is one row high, so the items start at slot 1 and the footer at 40 + 2 * 40 =
    // 120. With a header of 80 it starts at 160, and the total is 80 + 80 + 20 = 180.
    expect([shown(), footer.y]).toEqual(['a@1 b@2', 120]);
    header.height = 80;
    frames(2);
    expect([shown(), footer.y, view.measuredHeight]).toEqual(['a@2 b@3', 160, 180]);
  });

  test('looking up an unshown item neither makes a renderer nor spoils its turn', () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const { view, shown, scrollToRow } = mount(treeOf('abcdef'));
    // Row 4 is the first below the view. The lookup gives null and one warning, and must not mark
    // the row as done, or e would be missing after the scroll.
    expect([view.getRenderer({ path: [4] }), warn.mock.calls.length]).toEqual([null, 1]);
    scrollToRow(1);
    expect(shown()).toBe('b@1 c@2 d@3 e@4');
  });

  test('comes back to the top, and no further, when its content has become short', () => {
    const { view, shown, scrollToRow } = mount(treeOf(range(50)));
    scrollToRow(30);
    view.collection = treeOf('ab');
    view.layout();
    // Two rows are 80 high in a view of 160, so the position falls back from row 30 to 0 and not
    // below.
    expect([view.verticalScrollPosition, shown()]).toEqual([0, 'a@0 b@1']);
  });

  test('hides the renderer of an item whose cell type has changed, and lets go of recalled ones', () => {
    const rendererProvider = new HeterogenousRendererProvider();
    const { view, made, shown } = mount(treeOf('ab'), { rendererProvider });
    // Row 0 now needs a renderer of another type, which makes the third; its old one must be
    // hidden, while row 1 keeps using its own.
    rendererProvider.getCellTypeForPath = ([row]) => (row === 0 ? 'CHART' : 'default');
    view.collection = treeOf('xy');
    expect([shown(), made.length]).toEqual(['x@0 y@1', 3]);

    vi.spyOn(console, 'warn').mockImplementation(() => {});
    // After the recall, a lookup for row 1 finds nothing while row 0 is untouched. The warning is
    // silenced because that lookup is meant to fail.
    rendererProvider.trigger('RECALL', new RendererProviderEvent('RECALL', [[1]]));
    expect([0, 1].map((row) => view.getRenderer({ path: [row] })?.data)).toEqual(['x', undefined]);
  });

  describe('during a drag', () => {
    const pointAt = (y: number) => $(document).trigger($.Event('mousemove', { pageX: 100, pageY: y }));

    function startDrag() {
      const mounted = mount(treeOf('abcdefgh'));
      const drops: unknown[] = [];
      mounted.view.on(CollectionView.EVENT_REORDER_STOP, (_event, ...args) => drops.push(args));
      // Row a is gripped 10 pixels below its top, an offset it keeps under the pointer.
      mounted.view.startReorder([[0]], 0, 10);
      return { ...mounted, drops };
    }

    test('opens a gap, scrolls at the edge and reports the drop', () => {
      const { view, shown, drops } = startDrag();
      pointAt(100);
      // The dragged row sits at 100 - 10 = 90, and 90 / 40 = 2.25. The gap is slot 2: b and c have
      // moved up, d hasn't.
      expect(shown()).toBe('b@0 c@1 a@2.25 d@3');
      pointAt(150);
      frames(ANIMATION_FRAMES);
      // At 150 the pointer is near the lower edge of 160, so the view scrolls to its end: 8 rows
      // less the 4 in view.
      expect(view.verticalScrollPosition).toBe(4 * ROW);
      $(document).trigger('mouseup').trigger('mouseup');
      // The second release adds no drop. The view only reports the paths and the target; the tree
      // is unchanged, so h is still in the last row.
      expect([drops, shown()]).toEqual([[[[[0]], [7]]], 'e@4 f@5 g@6 h@7']);
    });

    test('a cancelled touch reorders nothing and stops the scrolling', () => {
      const { view, shown, drops } = startDrag();
      pointAt(150);
      // The cancelled touch ends the drag, so the release after it must report nothing. The frames
      // that follow would reveal scrolling that went on.
      $(document).trigger('touchcancel').trigger('mouseup');
      frames(10);
      expect([drops, view.verticalScrollPosition, shown()]).toEqual([[], 0, 'a@0 b@1 c@2 d@3']);
    });
  });
});

test('a collection view of the page can hold scene-graph items', () => {
  const dataRenderer = { newInstance: () => new PixiView() };
  const view = new CollectionView({ renderType: 'PIXI', scrollStyle: 'HIDDEN', dataRenderer, ...SIZE });
  Object.assign(view, {
    layoutHandler: new VerticalCollectionLayout({ rowHeight: ROW }),
    collection: treeOf(range(50)),
  });
  view.verticalScrollPosition = 10 * ROW;
  frames(3);
  const row = view.getRenderer({ path: [11] });
  // The instance check comes first, so a missing or wrong renderer gives false and fails the
  // comparison. Row 11 lies at 440 and the view is scrolled by 400, leaving 40, one row, on the
  // stage.
  expect(row instanceof PixiView && [row.data, row.width, row.displayObject.getGlobalPosition().y]).toEqual([
    11,
    300,
    ROW,
  ]);
});
