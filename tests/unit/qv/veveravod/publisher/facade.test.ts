/*
 * Runs Zaderudar in a browser page against a test server that is started afresh before each test
 * and holds one document, q1. The first facade calls of a test meet a sign-in form, so they go
 * through signedIn, which fills it in and hands back their results; later calls in the same test
 * need no form. Traffic is checked by counting the server's requests that match a pattern. The
 * portal login test at the end works through the window and uses neither the facade nor the form.
 */
import 'css/base.css';
import { Zaderudar } from 'qv/api/veveravod';
import { Environment } from 'qv/environment/environment';
import { PortalLoginController } from 'qv/system/portal-login-controller';
import type { StorageWrapper } from 'qv/utils/browser-storage/orlani-browser-storage';
import { useHand } from 'support/gestures';
import { countRequests, startServer, type TestServer } from 'support/server';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

/**
 * Includes the status, so a listing request that was turned away before sign-in does not add to
 * the count.
 */
const LISTINGS = /GET .*documents 200/;
/**
 * Has no status, so even an upload that the server turned down would be counted.
 */
const UPLOADS = /source_files/;

let server: TestServer;
let facade: Zaderudar;

const hand = useHand('mouse');

beforeEach(async () => {
  server = await startServer();
  await server.publish({ uid: 'q1', title: 'Quarter', portal: 'sales', viewType: 'ROVEN', bytes: new Uint8Array(1) });
  Object.assign(Environment, { serverURL: server.url[2] });
  vi.stubGlobal('globalAccountUID', 'harbor');
  facade = new Zaderudar();
});

// Takes away the account and, where a test has set it, the storage wrapper, which would otherwise
// change the request counts of later tests.
afterEach(() => vi.unstubAllGlobals());

/**
 * The calls are started by the caller before this function runs, and it is their pending requests
 * that bring up the form. It waits until the form has gone before it returns them, so a prompt
 * that stays or comes back fails here. PromiseLike also admits the facade's own promise type, with
 * its progress method.
 */
async function signedIn<T>(calls: PromiseLike<T>): Promise<T> {
  await page.getByPlaceholder('Username').fill('alex');
  await page.getByPlaceholder('Password').fill(server.password);
  document.querySelector<HTMLFormElement>('form')?.requestSubmit();
  await expect.element(page.getByPlaceholder('Username')).not.toBeInTheDocument();
  return calls;
}

/**
 * Must be called while a test is running, because the removal is registered with onTestFinished.
 */
function addMarkup(markup: string): void {
  const holder = Object.assign(document.createElement('div'), { innerHTML: markup });
  document.body.append(holder);
  onTestFinished(() => holder.remove());
}

test('calls that meet a sign-in prompt once and then succeed', async () => {
  // Both calls are under way before the form is filled in, and it is filled in once. The second
  // one searches for a text that no title has, so it gives an empty list and not an error.
  const listings = await signedIn(Promise.all([facade.getDocuments(), facade.getDocuments(null, 'nothing like it')]));
  expect(listings).toEqual([[{ uid: 'q1', title: 'Quarter', viewType: 'ROVEN' }], []]);
});

// With a wrapper, the page takes one request, the first whole listing another and the second none,
// as it comes from storage: 2. Without one, each of the three calls goes to the server: 3. The
// page alone never stands in for the whole listing.
test.each([
  { wrapper: 'with', requests: 2 },
  { wrapper: 'without', requests: 3 },
])(
  '$wrapper a storage wrapper, a page and two whole listings take $requests requests',
  async ({ wrapper, requests }) => {
    // Ready at once and kept in memory. The methods are arrow properties, so they keep their this
    // even when passed around detached.
    class MemoryWrapper implements Pick<StorageWrapper, 'dbReady' | 'get' | 'store'> {
      readonly dbReady = true;
      private readonly values = new Map<string, unknown>();
      get = async (uid: string) => this.values.get(uid);
      store = async (uid: string, value: unknown) => this.values.set(uid, value);
    }
    // The class itself becomes the global, not an instance. The facade already exists at this
    // point, so it has to look the wrapper up later than its construction.
    if (wrapper === 'with') vi.stubGlobal('OrlaniStorageWrapper', MemoryWrapper);
    // Present in both cases, so that the wrapper is the one thing that differs between them.
    addMarkup('<i id="ZP_browserStorage_cacheItems" data-gallery-listing="true"></i>');
    await signedIn(facade.getDocuments(null, '', 1));
    const first = await facade.getDocuments();
    expect(await facade.getDocuments()).toEqual(first);
    expect(await countRequests(server, LISTINGS)).toBe(requests);
  },
);

test('a design is loaded, saved, copied and published', async () => {
  const metadata = {
    configuration: { hierarchy: [], dataObjects: [{ id: 'trend', type: 'CHART' }] },
    dataSources: [
      { type: 'csv', structureType: 'formatted', fields: [{ id: 1 }, { id: 2 }], fieldGroups: [] },
      { id: 'inactive' },
    ],
  };
  await server.publish({
    uid: 'q2',
    title: 'Q2',
    portal: 'sales',
    viewType: 'ROVEN',
    bytes: new Uint8Array(1),
    design: { metadata },
  });
  const progress = vi.fn();
  // The progress handler is attached before the sign-in is awaited, so it is there for the whole
  // load; its last report must be 1.
  const document = await signedIn(facade.getDocument(null, 'q2').progress(progress));
  expect(document).toMatchObject({ uid: 'q2', title: 'Q2', configuration: metadata.configuration });
  expect(progress).toHaveBeenLastCalledWith(1);

  // Groups field 2 and leaves field 1 outside. The copy must show this as a nameless group with
  // field 1, followed by Amounts, which proves that the change was saved before the copy was made.
  document.activeDataSource?.addFieldGroup([2], 'Amounts');
  await facade.setDocument(null, 'q2', document);
  await facade.setBlocks(null, 'q2', null, [{ id: 'trend' }]);
  const copy = await facade.cloneDocument(null, 'Q2 for the board', 'q2');
  expect(copy).toMatchObject({ title: 'Q2 for the board', uid: expect.not.stringMatching('q2') });
  expect(copy.activeDataSource?.getFieldsByFieldGroup()).toMatchObject([
    { name: '', fields: [{ id: 1 }] },
    { name: 'Amounts' },
  ]);

  expect(await facade.getBlocks(null, String(copy.uid))).toEqual([{ id: 'trend' }]);

  await facade.publishDocument(null, String(copy.uid), { notify: false });
  // Counts the successful PUT requests of the whole test, from the first save to the publishing.
  expect(await countRequests(server, /PUT .* 200/)).toBe(4);
  const titles = (await facade.getDocuments(null, 'board')).map(({ title }) => title);
  expect(titles).toEqual(['Q2 for the board']);
});

describe('a source file', () => {
  // Signs in first, so that the upload itself meets no prompt, and adds the elements before the
  // uploader looks for them by id. The returned promise settles as the upload does.
  async function offer(way: 'picked' | 'dropped', name: string, maxFileSize?: number) {
    await signedIn(facade.getDocuments());
    addMarkup('<button id="choose">Choose</button><p id="area">Area</p>');
    const { uploader, $promise } = facade.uploadSourceFromElement({ id: 'choose', target: { id: 'area' } });
    onTestFinished(() => uploader.stop());
    if (maxFileSize) uploader.maxFileSize = maxFileSize;
    const input = await vi.waitUntil(() => document.querySelector<HTMLInputElement>('input[type=file]'));

    // A file input accepts files from a script only as a FileList, which a DataTransfer can
    // supply. Setting them fires no event, so the change event is sent by hand.
    const dataTransfer = new DataTransfer();
    dataTransfer.items.add(new File(['a,b\n1,2'], name));
    if (way === 'dropped') uploader.dropElement?.dispatchEvent(new DragEvent('drop', { dataTransfer }));
    else Object.assign(input, { files: dataTransfer.files }).dispatchEvent(new Event('change'));
    return $promise;
  }

  test.each(['picked', 'dropped'] as const)('that is %s reaches the server', async (way) => {
    expect(await offer(way, 'Sales.CSV')).toMatchObject({ name: 'Sales.CSV', size: 7 });
  });

  // The file has 7 bytes. Under a limit of 8 its size is fine, so the .exe is refused for its
  // type; under a limit of 7 the .csv is refused, so a file must be smaller than the limit.
  test.each([
    { name: 'sales.exe', limit: 8, error: 'Invalid File Type' },
    { name: 'sales.csv', limit: 7, error: 'Invalid File Size' },
  ])('is refused with "$error", and nothing is sent', async ({ name, limit, error }) => {
    await expect(offer('dropped', name, limit)).rejects.toThrow(error);
    expect(await countRequests(server, UPLOADS)).toBe(0);
  });
});

test.each([
  { callback: 'handleSAMLClose', status: 'success' },
  { callback: 'oAuthError', status: 'failure' },
])("a portal's login page that calls $callback ends in $status", async ({ callback, status }) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  // The catch turns a failed login into an ordinary value, so both cases can be compared in the
  // same way and no rejection is left unhandled in the meantime.
  const outcome = PortalLoginController.Login('crm', 'CRM', '/portal/login').catch((failure: unknown) => failure);
  const button = page.getByText('Continue');
  await button.hover();
  await hand.tap(button.element());
  await expect.poll(() => open.mock.calls).toEqual([['/portal/login']]);

  const loginWindow = { close: vi.fn() };
  // Login has put the callback on the window under this name; the test plays the login page and
  // calls it.
  Reflect.get(window, callback)(null, loginWindow);
  expect(await outcome).toEqual({ status, type: 'authenticate', portalSourceUID: 'crm' });
  // The login window is closed exactly once, and the callback is deleted from the window, not just
  // emptied.
  expect([loginWindow.close.mock.calls.length, callback in window]).toEqual([1, false]);
  await expect.element(button).not.toBeInTheDocument();
});
