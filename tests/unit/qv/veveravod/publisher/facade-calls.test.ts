/*
 * Checks how the facade turns method arguments into server calls, and replies into results.
 * Client.call is replaced by a spy, so the tables can compare the exact call name and parameters
 * without a network. Calls carry the account uid, which starts as the stubbed global and can
 * change once the organizations are read. The last table puts the real client back and looks at
 * the request it opens.
 */
import { $ } from 'platform/page';
import { type CallName, type CallParameters, Client } from 'qv/api/client';
import { Zaderudar } from 'qv/api/veveravod';
import { rejected, resolved } from 'qv/execution/settled';
import { Document } from 'qv/veveravod/publisher/document';
import { afterEach, beforeEach, expect, type MockInstance, test, vi } from 'vitest';

/**
 * The names a table row may use; a row naming client does not compile.
 */
type Operation = Exclude<keyof Zaderudar, 'client'>;
/** What the server answers, and what the operation makes of it; without these, it passes the reply on. */
type Outcome = [reply?: unknown, result?: unknown];

const json = JSON.stringify;

let facade: Zaderudar;
let call: MockInstance<Client['call']>;

beforeEach(async () => {
  // The account must be set before the facade is built and makes its first call.
  vi.stubGlobal('globalAccountUID', 'harbor');
  call = vi.spyOn(Client.prototype, 'call').mockReturnValue(resolved({}));
  facade = new Zaderudar();
  // Some operations are only offered once another has answered.
  await facade.getDevices();
  // Forgets the getDevices call but keeps the mocked answer; otherwise it would head every list of
  // calls compared below.
  call.mockClear();
});

afterEach(() => vi.unstubAllGlobals());

/**
 * Defaults apply from left to right: no outcome means an empty reply, and a reply without a result
 * is expected back as it is.
 */
async function run(operation: Operation, args: unknown[], [reply = {}, result = reply]: Outcome = []): Promise<void> {
  call.mockReturnValue(resolved(reply));
  // The facade is passed as the receiver, since a method taken out by name would lose its this.
  expect(await Reflect.apply(facade[operation], facade, args)).toEqual(result);
}

const contents = { portalUid: 'sales', show_recalled: true, parent_id: 'folder', types: 'zpx' };
/**
 * The document uid is sent under two keys.
 */
const job = { document: 'q1', document_uid: 'q1', type: 'publish' };
const sample = { uid: 's1', name: 'sample.csv' };
/**
 * The server's reply to a creation holds just the uid; the expected title comes from the
 * arguments.
 */
const q2 = { uid: 'q2', title: 'Quarter' };

// A row holds the operation, its arguments, the call name, the parameters besides the account and,
// where they matter, the reply and the result. Some results are unwrapped, as with the list inside
// portals, and getContents also turns keys such as a_b into aB.
test.each<[Operation, args: unknown[], CallName, CallParameters, ...Outcome]>([
  ['getUsers', [null, { q: 'al' }], 'getUsers', { q: 'al' }],
  ['getGroups', [null, { q: 'al' }], 'getGroups', { q: 'al' }],
  ['getPortals', [], 'getPortals', { role: 'creation' }, { portals: ['sales'] }, ['sales']],
  ['getDevices', [], 'getDevice', {}, { devices: ['phone'] }, ['phone']],
  ['getContents', [null, 'sales', 'folder', 'zpx'], 'getContents', contents, { contents: [{ a_b: 1 }] }, [{ aB: 1 }]],
  ['checkPortalSessionState', ['crm'], 'getContents', { portalUid: 'crm', types: 'all_data_sources' }],
  ['getDocumentInfo', [null, 'q1'], 'getDocument', { documentUid: 'q1', contentType: 'info' }, { document: q2 }, q2],
  ['getDocumentProgress', [null, 'q1', 'publish'], 'getDocument_job_progress', job, { progress_reports: [1] }, [1]],
  [
    'createDocumentFromSampleContent',
    ['ROVEN'],
    'postSource_file_sample',
    { view_type: 'ROVEN' },
    { source_file: sample },
    sample,
  ],
  [
    'createDocumentFromContent',
    [null, 'Quarter', 'ROVEN', 'r1', 'sales'],
    'postDocuments',
    { content: { title: 'Quarter', viewType: 'ROVEN', report: 'r1', portal_uid: 'sales' } },
    { uid: 'q2' },
    q2,
  ],
  [
    'createDocumentFromUpload',
    [null, 'Quarter', 'ROVEN', sample],
    'postDocuments',
    { content: { title: 'Quarter', viewType: 'ROVEN', upload: sample } },
    { uid: 'q2' },
    q2,
  ],
  [
    'createDocumentFromDocument',
    [null, 'Quarter', 'q1'],
    'postDocuments',
    { content: { title: 'Quarter', document: 'q1' } },
    { uid: 'q2' },
    q2,
  ],
  [
    'previewDocument',
    [null, 'q1', 'phone'],
    'postDocument_preview',
    { documentUid: 'q1', preview_settings: { device_uid: 'phone', email: false } },
  ],
  ['setDocumentOwner', [{ uid: 'q1' }, { uid: 'alex' }], 'putDocument_owner', { documentUid: 'q1', owner_uid: 'alex' }],
])('%s(%j) calls %s with %j', async (operation, args, name, parameters, ...outcome) => {
  await run(operation, args, outcome);
  // Comparing the whole list also proves that there was a single call.
  expect(call.mock.calls).toEqual([[name, { accountUid: 'harbor', ...parameters }]]);
});

const measure = { id: 'units', name: 'Units' };
const area = { id: 'area', dimensionId: 4 };
const ofRegion = { name: 'Region', value: 'N', dimensionId: 4 };
const ofYear = { name: 'Year', value: 2026, dimensionId: 1 };
/**
 * What the filters above become when sent: dimensionId is renamed to levelId. A level's own
 * filters come first and the common ones follow, so slice(1) is what remains for level 3, which is
 * given as a bare number and has none of its own.
 */
const levelFilters = [
  { name: 'Region', value: 'N', levelId: 4 },
  { name: 'Year', value: 2026, levelId: 1 },
];

// The arguments leave out the account and document that lead in each of these methods. Content is
// mostly a JSON string, but the deletions send a plain object with the id. For attributes,
// creating and updating also repeat the dimension as a separate parameter, taken from the
// attribute's dimensionId.
test.each<[Operation, args: unknown[], CallName, contentType?: string, content?: unknown, more?: CallParameters]>([
  ['getParameters', [], 'getDocument', 'parameters'],
  ['setParameters', [[{ id: 'p' }]], 'putDocument', 'parameters', json([{ id: 'p' }])],
  ['getSpreadsheetObjects', [], 'getDocument', 'spreadsheet_objects'],
  ['setSpreadsheetObjects', ['source', [{ id: 'o' }]], 'putDocument', 'spreadsheet_objects', json([{ id: 'o' }])],
  ['setDocumentInfo', [{ title: 'Quarter' }], 'putDocument', undefined, json({ title: 'Quarter' })],
  ['setViewType', ['ROVEN'], 'putDocument', 'widget_type', 'ROVEN'],
  ['regroupFields', [], 'putDocument', 'widget_fields'],
  ['createDimension', ['source', area], 'postDocument', 'cube_dimension', json(area)],
  ['updateDimension', ['source', area], 'putDocument', 'cube_dimension', json(area)],
  ['deleteDimension', ['source', 4], 'deleteDocument', 'cube_dimension', { id: 4 }],
  ['createMeasure', ['source', measure], 'postDocument', 'cube_measure', json(measure)],
  ['updateMeasure', ['source', measure], 'putDocument', 'cube_measure', json(measure)],
  ['deleteMeasure', ['source', 'units'], 'deleteDocument', 'cube_measure', { id: 'units' }],
  ['createAttribute', ['source', area], 'postDocument', 'cube_dimension_attribute', json(area), { dimension_id: 4 }],
  ['updateAttribute', ['source', area], 'putDocument', 'cube_dimension_attribute', json(area), { dimension_id: 4 }],
  ['deleteAttribute', ['source', 'area'], 'deleteDocument', 'cube_dimension_attribute', { id: 'area' }],
  [
    'getKeyValues',
    ['source', 4, 'no', 10, 20],
    'getDocument',
    'level_values',
    json([{ level_id: 4, search_query: 'no', limit: 10, offset: 20 }]),
  ],
  [
    'getDimensionMemberCount',
    ['source', 4, [ofYear], 'no'],
    'getDocument',
    'level_values_count',
    json({ level_id: 4, searchQuery: 'no' }),
  ],
  [
    'getDimensionMembers',
    ['source', [3, { dimensionId: 4, filters: [ofRegion] }], [ofYear], 'no', 10, 20],
    'postDocument',
    'level_values',
    json([
      { levelId: 3, filters: levelFilters.slice(1), searchQuery: 'no', limit: 10, offset: 20 },
      { levelId: 4, filters: levelFilters, searchQuery: 'no', limit: 10, offset: 20 },
    ]),
  ],
])('%s(account, document, ...%j) calls %s for "%s"', async (operation, args, name, contentType, content, more) => {
  await run(operation, [null, 'q1', ...args]);
  // toEqual ignores undefined properties, so a row without a content type or content fits whether
  // the key is absent or undefined.
  expect(call.mock.calls).toEqual([[name, { accountUid: 'harbor', documentUid: 'q1', contentType, content, ...more }]]);
});

// An account marked as selected wins, even if others follow it. With no mark the last one is
// taken, and with an empty list the account stays as it was.
test.each([
  { accounts: [{ uid: 'a' }, { uid: 'b', selected: true }, { uid: 'c' }], selected: 'b' },
  { accounts: [{ uid: 'a' }, { uid: 'b' }], selected: 'b' },
  { accounts: [], selected: 'harbor' },
])('of the accounts $accounts, later calls are for "$selected"', async ({ accounts, selected }) => {
  await run('getOrganizations', [], [{ accounts }, accounts]);
  await run('getUser', []);
  // This call passes null as its account, so the uid it sends is the one the facade remembered.
  await run('regroupFields', [null, 'q1']);
  expect(call.mock.calls).toMatchObject([['getAccounts'], ['getUser'], ['putDocument', { accountUid: selected }]]);
});

test("an account's theme is read, and a failure listed", async () => {
  // The reply is the real default theme, so the parsing is tested on a full theme.
  call.mockReturnValue(resolved(await (await fetch('/themes/defaultTheme.json')).json()));
  expect((await facade.getTheme()).getNumChartPalettes()).toBeGreaterThan(0);
  expect(call).toHaveBeenLastCalledWith('getAccount_theme', { accountUid: 'harbor' });
  call.mockReturnValue(rejected('gone'));
  // The single reason arrives wrapped in an array.
  await expect(facade.getTheme()).rejects.toEqual(['gone']);
});

// The XML may come inside an object or as the bare reply; both must be parsed into a document.
test.each([{ xml: '<sheet/>' }, '<sheet/>'])("a spreadsheet's XML is read from %j", async (reply) => {
  call.mockReturnValue(resolved(reply));
  expect((await facade.getSpreadsheetXML(null, 'q1')).documentElement.tagName).toBe('sheet');
});

test('the version and the data sources are known without a call', async () => {
  expect(await Promise.all([facade.getVersion(), facade.getDataSource()])).toEqual([1, []]);
  expect(call).not.toHaveBeenCalled();
});

test('a document becomes a cube without sending its data sources', async () => {
  // The document is a singleton and its attributes are what gets sent, so leftovers from elsewhere
  // would show up in the content.
  Document.getInstance().clear();
  Document.getInstance().assign({ title: 'Quarter', dataSources: [{}] });
  await facade.setCubeBased(null, 'q1', true);
  // The content is a JSON string. Comparing all of it shows that dataSources is gone and that the
  // flag is sent as isTransactional.
  expect(JSON.parse(String(call.mock.lastCall?.[1]?.content))).toEqual({ title: 'Quarter', isTransactional: true });
});

test('several documents are deleted at once', async () => {
  await facade.deleteDocuments(null, ['q1', 'q2']);
  // One call per document, in the order given.
  expect(call.mock.calls).toEqual(
    ['q1', 'q2'].map((documentUid) => ['deleteDocument', { accountUid: 'harbor', documentUid }]),
  );
});

test('several documents are copied at once, and the progress of each is told', async () => {
  const answers = [$.Deferred(), $.Deferred()];
  // The first deferred answers the first copy and the second the other, so the test can decide
  // which one reports first.
  for (const answer of answers) call.mockReturnValueOnce(answer.promise());
  const progress = vi.fn();
  // The progress handler is attached before anything is notified, so that it sees the first
  // report.
  const copies = facade.copyDocuments(null, [{ ...q2, viewType: 'ROVEN' }, q2]).progress(progress);

  answers[1].notify({ job: { progress: 0.5 } });
  answers[0].notify({ job: { progress: 0.1 } });
  answers[1].notify({ job: { progress: 1 } });
  // Each report lists the latest progress of the copies heard from so far, in document order and
  // not in order of arrival. The first list has one entry because the first copy is still silent.
  expect(progress.mock.calls).toEqual([
    [[{ progress: 0.5 }]],
    [[{ progress: 0.1 }, { progress: 0.5 }]],
    [[{ progress: 0.1 }, { progress: 1 }]],
  ]);
  answers[0].resolve({ uid: 'q3', creator: 'alex' });
  answers[1].resolve({ error: 'full' });
  // A reply with an error is left out of the result and does not fail the other copy.
  expect(await copies).toEqual([{ uid: 'q3', creator: 'alex' }]);
  expect(call).toHaveBeenCalledWith('postDocuments', {
    accountUid: 'harbor',
    content: { title: 'Quarter Copy', document: 'q2', viewType: 'ROVEN' },
  });
});

// Each ask is a function because the facade is created in beforeEach, after this table has been
// built.
test.each([
  {
    what: 'the contents of a portal',
    // Neither folder nor types is given, so neither may appear in the query, not even as
    // undefined.
    ask: () => facade.getContents(null, 'sales'),
    request: ['GET', 'accounts/harbor/portals/sales/contents?show_recalled=true'],
  },
  { what: 'events', ask: () => facade.postClientEvents(['tap']), request: ['POST', 'client_events'] },
  {
    what: 'a new version of a source file',
    ask: () => {
      const { uploader } = facade.updateSourceFromElement({ id: 'choose', source: { uid: 's1', name: 'Sales.csv' } });
      // The files are set by hand in place of a user's choice, and start then opens the request.
      uploader.files = [new File(['a,b'], 'Sales.csv')];
      uploader.start();
      uploader.destroy();
    },
    request: ['POST', 'accounts/harbor/documents/source_files/s1/'],
  },
])('the request for $what names only what is given', ({ ask, request: [method, path] }) => {
  // The real call has to run, or no request would be opened.
  call.mockRestore();
  const open = vi.spyOn(XMLHttpRequest.prototype, 'open');
  // Nothing leaves the page: open still works and is recorded, but send does nothing.
  vi.spyOn(XMLHttpRequest.prototype, 'send').mockReturnValue();
  ask();
  expect(open.mock.lastCall?.slice(0, 2)).toEqual([method, expect.stringMatching(/\/api\/2\//)]);
  // The part after the version prefix is compared exactly, so a stray parameter would show.
  expect(String(open.mock.lastCall?.[1]).split('/api/2/')[1]).toBe(path);
});
