/*
 * Exercises the path from node, list and provider objects down to the messages sent to the engine.
 * A fixture document is opened first, then a spy on the bridge records what crosses it, so a test
 * can check both the answers and how few messages they took. Questions asked within one frame
 * share a message, which is why many tests start several promises before awaiting them. Later
 * groups build on that: nodes keep their answers, lists load in blocks, and a provider follows its
 * filter.
 */
import type { QueuedAction } from 'platform/engine-protocol/actions';
import { requirePlugin } from 'platform/native';
import { setProperties } from 'platform/set-properties';
import { ArrayList } from 'qv/collections/array-list';
import { BatchNodeDataObjectsList } from 'qv/collections/batch-node-data-objects-list';
import { isPending } from 'qv/collections/list';
import { NodeList } from 'qv/collections/node-list';
import { OrlaniData } from 'qv/data/orlani-data';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { DataObjectData } from 'qv/veveravod/client/dto/data-object-data';
import { BOARD_WITH_ONE_INDICATOR, type Fixture, GRID_BY_DATE, shop } from 'support/document-fixtures';
import { openDocument, storeDocument } from 'support/documents';
import { describe, expect, test, vi } from 'vitest';

/** Opens a document, and from then on notes the actions of each message that crosses the bridge. */
async function open(fixture: Fixture = shop()) {
  const { reportID, widgetMetadata } = await openDocument(fixture);
  const records = await OrlaniData.children(reportID);
  // The empty record put in front becomes the root, since it refers to no particular node. The
  // report and its metadata are assigned afterwards because fromObject is given the record alone.
  const [root, ...top] = [{}, ...records].map((record) =>
    Object.assign(OrlaniDataNode.fromObject(record), { reportID, widgetMetadata }),
  );
  // Spying starts only now, so the messages for opening the document and fetching its top nodes
  // are absent from what tests compare.
  const exec = vi.spyOn(requirePlugin('bridge'), 'exec');
  // The fifth argument of exec holds the message name and its payload. A batch is written as its
  // action names joined by a plus sign, such as leaves+search, and other messages by their own
  // name.
  const messages = () =>
    exec.mock.calls.map(([, , , , [name, batch]]) =>
      name === 'batch' ? (batch as QueuedAction[]).map(({ action }) => action).join('+') : name,
    );
  return { reportID, widgetMetadata, root, top, messages };
}

const salesOf = async (node: OrlaniDataNode) => (await node.getData('sales')).fields[0].values[0];

describe('the bridge', () => {
  test('sends the questions of one frame together, and opening and closing alone', async () => {
    const { reportID, messages } = await open();
    const path = await storeDocument(GRID_BY_DATE);
    const [nodes, found, other] = await Promise.all([
      OrlaniData.leaves(reportID, { id: 0 }),
      OrlaniData.search(reportID, 'rom'),
      OrlaniData.getDocumentByPath(`file://${path}`),
    ]);
    expect([nodes.length, found[0].title, other.title]).toEqual([4, 'Rome', 'Daily Visitors']);
    // The two questions about the open report travel together, while the lookup by path takes
    // three messages of its own: open, ask, close. The current report must still be the first one
    // afterwards.
    expect(messages()).toEqual(['leaves+search', 'openReport', 'document', 'closeReport']);
    expect(OrlaniData.reportID).toBe(reportID);
  });

  test('fails a batch as a whole, and the next one is independent', async () => {
    const { reportID } = await open();
    // The document question is valid, yet it is rejected along with the one for node -7 because
    // both share a batch.
    const outcomes = await Promise.allSettled([OrlaniData.document(reportID), OrlaniData.node(reportID, { id: -7 })]);
    expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
    expect((await OrlaniData.getConfiguration(reportID)).reportInfo.fileSize).toBeGreaterThan(0);
  });

  test('keeps a late question about a closed report from failing those about another', async () => {
    const { reportID } = await open();
    const outcomes = await Promise.allSettled([OrlaniData.document('closed'), OrlaniData.document(reportID)]);
    expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'fulfilled']);
  });
});

describe('a node', () => {
  test('asks once for everything of a frame, and then answers directly', async () => {
    const { top, messages } = await open();
    const [north] = top;
    const transform = vi.fn((record) => record.fields.length);
    // The transformer turns a record into its number of fields, so the answer for trend is 3. Its
    // result is kept with the node: the second request below returns a plain 3 instead of a
    // promise, and the function has run once.
    north.transformers.width = transform;
    const answers = [salesOf(north), north.getData<number>('trend', 'width'), north.getProperty('descendantCount')];
    expect(await Promise.all(answers)).toEqual([43, 3, 2]);
    expect(north.getData('trend', 'width')).toBe(3);
    expect(isPending(north.getData(['sales', 'trend']))).toBe(false);
    expect(transform).toHaveBeenCalledOnce();
    expect(messages()).toEqual(['node']);
  });

  test.each(['queued', 'in flight'])('refreshed while a question is %s, answers it with fresh data', async (moment) => {
    const { reportID, top } = await open();
    const sales = salesOf(top[0]);
    // Waiting for one animation frame lets the queued question leave, which separates the two
    // cases.
    if (moment === 'in flight') await new Promise(requestAnimationFrame);
    const filters = [{ fieldId: 'store', type: 'EQUAL_TO' as const, values: ['Oslo'] }];
    OrlaniData.filter(reportID, { enabled: true, levels: { store: { enabled: true, operator: 'AND', filters } } });
    // Only trend is named here, but the pending sales question must also see the new filter: 40
    // for Oslo alone instead of 43 for the whole node.
    top[0].refresh('trend');
    expect(await sales).toBe(40);
  });

  test('asks again after a failure', async () => {
    const { top } = await open();
    await expect(Promise.all([salesOf(top[1]), OrlaniData.document('unknown')])).rejects.toBeDefined();
    expect(await salesOf(top[1])).toBe(120);
  });

  test('finds its ancestors with their data', async () => {
    const { reportID } = await open();
    const [oslo] = await OrlaniData.leaves(reportID);
    const ancestors = await Object.assign(OrlaniDataNode.fromObject(oslo), { reportID }).ancestors(
      ['sales'],
      ['index'],
    );
    // Ancestors come nearest first: the region with 43, then the root with 163, which is 43 plus
    // the other region's 120.
    expect(ancestors.map((node) => node.data.sales.fields[0].values[0])).toEqual([43, 163]);
  });
});

describe('lists', () => {
  test('nodes load ten at a time, once', async () => {
    const { reportID, messages } = await open(GRID_BY_DATE);
    const list = new NodeList(reportID, { id: 0 }, NodeList.NODE_TYPE_LEAVES, ['visitors']);
    // Positions 15 and 19 belong to the same ten, 10 to 19. Once loaded, an item is returned
    // directly and is the same object, which the identity check below relies on.
    const [node] = await Promise.all([list.getItemAt(15), list.getItemAt(19)]);
    expect([list.length, node.data.visitors.fields[0].values[0]]).toEqual([22, 125]);
    expect(list.getItemAt(15)).toBe(node);
    expect(await list.getItemIndex(node)).toBe(15);
    expect(messages()).toEqual(['node+leaves', 'leaves']);
    await expect(list.getItemAt(25)).rejects.toThrow('Item not found');
  });

  test('a far node is found by one question, which loads no rows', async () => {
    const { reportID, messages } = await open(GRID_BY_DATE);
    const list = new NodeList(reportID, { id: 0 }, NodeList.NODE_TYPE_LEAVES, ['visitors']);
    // Offset 21 with a count of 1 fetches the last of the 22 leaves around the list, so the list
    // itself has not loaded that row. The row is still pending after its index is found, and a
    // node that is not among the leaves gives -1.
    const [last] = await OrlaniData.leaves(reportID, { id: 0 }, 21, 1);
    expect([await list.getItemIndex(last), await list.getItemIndex({ reference: { id: 1 } })]).toEqual([21, -1]);
    expect(messages()).toEqual(['node+leaves', 'leaves', 'leaves']);
    expect(isPending(list.getItemAt(21))).toBe(true);
  });

  test('nodes fetch the records of data objects that were chosen later', async () => {
    const { reportID } = await open();
    const list = new NodeList(reportID, null, NodeList.NODE_TYPE_CHILDREN, ['sales']);
    await list.getItemAt(0);
    // The item is already loaded with sales only, so asking for it again has to add trend to the
    // data it holds.
    list.dataObjects = ['trend'];
    expect(Object.keys((await list.getItemAt(0)).data)).toEqual(['sales', 'trend']);
  });

  test("a table's rows load a hundred at a time, and follow the engine's sort", async () => {
    const { root, messages } = await open(BOARD_WITH_ONE_INDICATOR);
    const table = root.getDataObject('KPI_TABLE');
    if (!table) throw new Error('The board has no table');
    await expect.poll(() => table.list.length).toBe(120);
    // Rows 3 and 99 lie in the first hundred, so row 50 is available without a further wait.
    await Promise.all([table.list.getItemAt(3), table.list.getItemAt(99)]);
    expect(isPending(table.list.getItemAt(50))).toBe(false);
    expect(messages()).toEqual(['node', 'node']);

    await table.list.sort(1, 'DESCENDING');
    expect((await table.list.getItemAt(0))?.slice(0, 2)).toEqual(['Store 120', 1320]);
    const [name, sales] = await table.getFields(true);
    // Extrema cover all 120 rows, not just the loaded ones, and a column of texts has none.
    expect([name.extrema, sales.extrema]).toEqual([undefined, { min: 11, max: 1320 }]);
  });

  test("a dashboard's records never come from the node that it has left", async () => {
    const { top } = await open();
    const list = setProperties(new BatchNodeDataObjectsList(), { node: top[0], dataObjects: new ArrayList(['sales']) });
    const record = list.getItemAt(0);
    // The node changes while the record is still awaited. The promise handed out earlier must then
    // deliver the new node's 120, not the 43 of the node it was asked for.
    list.node = top[1];
    expect((await record)?.fields[0].values).toEqual([120]);
  });
});

describe('a first-generation provider', () => {
  async function provide(fixture?: Fixture) {
    const { reportID, widgetMetadata, top } = await open(fixture);
    const dataObject = widgetMetadata.dataObjects.toPlan;
    if (!dataObject) throw new Error('The shop has no comparison');
    return { provider: new DataObjectData({ reportID, dataObject }), top };
  }

  test.each([
    ['with', shop()],
    ['without', shop({ viewType: 'ROVEN', hierarchy: [], columns: undefined })],
  ])('shows the root when there is no filter, in a range that holds it, %s a hierarchy', async (_which, fixture) => {
    const { provider } = await provide(fixture);
    const loaded = vi.fn();
    provider.on(DataObjectData.DATA_LOADED, loaded);
    await provider.getData();
    // The range of its siblings arrives by itself.
    await expect.poll(() => loaded.mock.calls.length).toBe(2);
    // With no filter the value is the root's 163, and the range from 0 reaches exactly that far,
    // so it holds the value even though the root has no siblings.
    expect(provider.data).toMatchObject({ value: 163, targetValue: 155, min: 0, max: 163 });
  });

  test("ends on the last of several quick filters, in its siblings' range", async () => {
    const { provider, top } = await provide();
    provider.filter = top[1];
    const record = provider.getData();
    // Replacing the filter before the answer arrives makes the earlier promise resolve to 43. The
    // maximum of 120 comes from the sibling and may arrive later, hence the polling.
    provider.filter = top[0];
    expect(await record).toMatchObject({ value: 43 });
    await expect.poll(() => provider.data).toMatchObject({ value: 43, min: 0, max: 120 });
  });
});
