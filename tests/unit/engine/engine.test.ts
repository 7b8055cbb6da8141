/*
 * Messages are sent to an engine through the harness, and the tests check their order, the
 * separation of reports, and the errors that come back. The second half follows a template: an
 * import asks for one request at a time, each answer is handed in as a message of its own, and the
 * last one makes the engine write a finished document. An unusable answer ends the import without
 * a file.
 */
import { packFixture, SHOP_CSV, shop, shopTemplate } from 'support/document-fixtures';
import { describe, expect, test } from 'vitest';
import { open, TestEngine, type TestReport } from './harness';

describe('messages', () => {
  test('a batch is answered in order, and messages don’t overtake an opening', async () => {
    const engine = new TestEngine();
    engine.files.set('/shop.zpx', packFixture(shop()));
    // The opening is deliberately not awaited. The batch already names report 1, which exists only
    // once the opening is done, so it fails if it gets ahead.
    const opening = engine.execute('openReport', ['/shop.zpx']);
    const replies = engine.execute('batch', [
      { action: 'sort', args: [1, { order: 'DESCENDING', field: null }] },
      { action: 'children', args: [1, { range: { location: 1, length: null } }] },
      { action: 'getDataAtNode', args: [{ reportId: 1, dataObjectId: 'sales' }] },
    ]);
    expect(await opening).toBe(1);
    // The sort answers null but has taken effect for the next action in the batch: descending,
    // North is at location 1.
    expect(await replies).toMatchObject([null, { nodes: [{ title: 'North' }] }, { fields: [{ values: [163] }] }]);
  });

  test('reports have states of their own, and end with their closing', async () => {
    const engine = new TestEngine();
    const [first, second] = [await engine.open(shop()), await engine.open(shop())];
    // Hiding a level in the first report must leave the second with its six titles, though both
    // come from the same fixture.
    await first.ask('set_hidden_levels', { hiddenLevels: ['store'] });
    await first.ask('closeReport');
    await expect(first.titles()).rejects.toThrow('descendants: no report with the id 1 is open');
    expect(await second.titles()).toHaveLength(6);
  });

  // "toString" is a name that plain objects inherit, so a bare property lookup would find a
  // function for it. The other cases fail inside a known action or at the check of its arguments.
  test.each([
    ['toString', {}, 'The engine has no action "toString"'],
    ['node', { node: { id: 5 } }, 'node: there is no node 5'],
    ['children', { range: { location: -1 } }, 'children: bad arguments, at range.location'],
    ['sort', { levelId: 'city', field: null }, 'sort: there is no level "city"'],
    ['thresholds', { dataObject: 'trend' }, '"trend" is not a comparison'],
  ])('%s %j fails its batch, and no later one', async (action, query, message) => {
    const report = await open(shop());
    await expect(report.engine.execute('batch', [{ action, args: [report.id, query] }])).rejects.toThrow(message);
    // The report must still be usable after the error, with its titles as before.
    expect(await report.titles()).toHaveLength(6);
  });

  test('the document record has dates in seconds, and parameters only if there are any', async () => {
    // One day after the epoch is 86,400 in seconds; in milliseconds it would be a thousand times
    // that.
    const fixture = shop({ dateCreated: '1970-01-02' });
    const report = await open(fixture);
    expect(await report.ask('document')).not.toHaveProperty('parameters');
    expect((await report.ask('getConfiguration')).reportInfo).toEqual({
      creationDate: 86_400,
      lastUpdateDate: 86_400,
      fileSize: packFixture(fixture).length,
    });
  });
});

describe('a template', () => {
  // The body travels as a second argument beside the response. The url stays empty, since an
  // answer belongs to the request that is waiting.
  const answer = (report: TestReport, body: string, statusCode = 200) =>
    report.ask('httpResponse', { httpResponse: { url: '', headers: {}, statusCode } }, body);

  test('asks for each request in turn, and becomes a document with the rows of all', async () => {
    const template = await open(shopTemplate('https://example.com/a.csv', '/b.csv'));
    expect(await template.ask('import', { destination: '/out.zpx' })).toEqual({
      httpRequest: { url: 'https://example.com/a.csv', headers: { accept: 'text/csv' } },
      progress: { fractionComplete: 0 },
    });
    expect(await answer(template, SHOP_CSV)).toMatchObject({
      httpRequest: { url: '/b.csv' },
      progress: { fractionComplete: 0.5 },
    });
    // The second answer has its columns in another order, so its cells have to be matched by the
    // names in the header.
    const reordered = 'sales,plan,manager,region,store,month,product\n37,1,Di,West,Cork,2025-01-01,Tea';
    expect(await answer(template, reordered)).toMatchObject({ document: { title: 'Shop' } });

    const report = await open(template.engine.files.get('/out.zpx') ?? new Uint8Array());
    // The 163 of the shop's own rows and the 37 of the second answer make 200, which shows that
    // the rows of both requests were kept.
    expect(await report.values('sales')).toEqual([[200]]);
    expect(await report.ask('import', { destination: '/again.zpx' })).toEqual({
      error: { message: 'The document is not a template' },
    });
  });

  test.each([
    [SHOP_CSV, 403, 'Request 1 (/a.csv): the server answered with status 403'],
    ['<html>Sign in</html>', 200, expect.stringContaining('Request 1 (/a.csv): the header has no column "region"')],
  ])('ends with an error and writes nothing when an answer is of no use', async (body, status, message) => {
    // The address has a query string, but the expected messages name the request as "/a.csv"
    // without it.
    const template = await open(shopTemplate('/a.csv?key=secret'));
    await template.ask('import', { destination: '/out.zpx' });
    expect(await answer(template, body, status)).toEqual({ error: { message } });
    // The failure has ended the import, so even a good answer that comes later is turned down and
    // can't produce a file.
    expect(await answer(template, SHOP_CSV)).toEqual({ error: { message: 'No request is waiting for an answer' } });
    expect(template.engine.files.has('/out.zpx')).toBe(false);
  });
});
