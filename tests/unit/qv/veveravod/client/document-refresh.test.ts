/*
 * Runs refreshes of a downloaded document against a test server and checks what the user is told
 * and what is left on the device. Before each test the shop document is published and then
 * downloaded, and the tests go on to revise, recall or gate it on the server. A refresh that
 * raises an alert is started without awaiting it, then the alert is answered, and then the refresh
 * is awaited. Awaiting it first could block, with nobody to press the button.
 */
import { unpackDocument } from 'engine/format/pack';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import { $ } from 'platform/page';
import { ParametersApi } from 'qv/api/parameters-api';
import { OrlaniData } from 'qv/data/orlani-data';
import { ParameterSet } from 'qv/data/parameters/parameter-set';
import { TemplateImportManager } from 'qv/data/template-import-manager';
import type { LibraryItem } from 'qv/library/library-item';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';
import { type RefreshRequest, refreshDocument } from 'qv/veveravod/client/document/document-refresh';
import { signInAs } from 'support/accounts';
import { packFixture, SHOP_CSV, shop, shopTemplate } from 'support/document-fixtures';
import { deviceFiles, download, importManager, library, publish, titleInFile, useLibrary } from 'support/library';
import { startServer, type TestServer } from 'support/server';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';

let server: TestServer;
let item: LibraryItem;

/**
 * By default the version on show is the one the item holds now. The shown argument can override
 * that, but not the two fields after it.
 */
const refresh = (showMessages = true, document?: DocumentRecord, shown: Partial<RefreshRequest> = {}) =>
  refreshDocument({
    item,
    document,
    shownPath: item.path,
    shownDate: item.downloadedAt?.valueOf(),
    ...shown,
    appServiceResource: null,
    showMessages,
  });

/** As that of a document with parameters. */
async function recordOf({ path }: LibraryItem): Promise<DocumentRecord> {
  return { ...(await OrlaniData.getDocumentByPath(path)), parameters: [] };
}

/**
 * Reads the text before the tap, since the alert goes away with it, and waits until none is left
 * so that the next call cannot pick up the old one.
 */
async function answerAlert(label: RegExp): Promise<string> {
  const $alert = await vi.waitUntil(() => $('.alert').length > 0 && $('.alert'), 15_000);
  const text = $alert.text();
  $alert
    .find('button')
    .filter((_, button) => label.test(button.textContent))
    .trigger('tap');
  await expect.poll(() => $('.alert').length).toBe(0);
  return text;
}

useLibrary();
// The order matters: the document must be on the server before the signed-in account can download
// it.
beforeEach(async () => {
  server = await startServer();
  await publish(server, 'shop');
  item = await download(await signInAs(server), 'shop');
});

test('an unchanged document is remarked on only when the user asked, and is still there', async () => {
  // Messages are allowed here, but the document is not open yet, so no alert appears.
  await refresh();
  library.openDocument(item);
  await refresh(false);
  expect($('.alert')).toHaveLength(0);
  await refresh();
  expect(await answerAlert(/OK/)).toContain('most recent data');
});

test('a later version is offered also when another tab has fetched it already', async () => {
  library.openDocument(item);
  // Puts the shown version one second before the download. Nothing has changed on the server, yet
  // the file on the device is newer than what the user sees.
  const refreshed = refresh(true, undefined, { shownDate: Number(item.downloadedAt) - 1000 });
  expect(await answerAlert(/Later/)).toContain('Update Complete');
  await refreshed;
});

test.each(['basic', 'form'] as const)('a refresh of the app’s own says nothing of a sign-in (%s)', async (gate) => {
  await server.set({ gate });
  await refresh(false);
  expect($('.alert')).toHaveLength(0);
});

test('a recall is handled even when the item has a template to fall back on', async () => {
  // Gives the item a second file, a template, which must not keep the recall from being noticed.
  item.addFile({ name: 'shop.zpt', fullPath: `/${item.directoryPath}/shop.zpt` });
  await server.recall('shop');
  const refreshed = refresh();
  // The pattern matches whatever button has a label, as the wording does not matter here.
  expect(await answerAlert(/./)).toMatch(/recalled/i);
  await refreshed;
  await expect.poll(() => library.findByID('shop')).toEqual([]);
});

test('cancelling the download ends the refresh without a word', async () => {
  await server.revise('shop');
  // Held downloads leave time to cancel before the new version can arrive.
  await server.set({ downloads: 'held' });
  const refreshed = refresh();
  importManager.findByID('shop')?.cancel();
  await refreshed;
  expect($('.alert')).toHaveLength(0);
});

test('an update that renamed the file leaves the document refreshed as a whole', async () => {
  // The recorded file name differs from the current one, so the update has to deal with a rename.
  item.parameterSets = [new ParameterSet({ original: true, fileName: 'earlier.zpx' })];
  await server.revise('shop', { bytes: packFixture(shop({ title: 'Revised' })) });
  await refresh(true, await recordOf(item));
  expect(await titleInFile(item)).toBe('Revised');
  // A second file would mean that the one with the old name was left behind.
  expect(await deviceFiles()).toHaveLength(1);
});

test('the parameter set on show is opened anew when its data has changed, however late', async () => {
  const record = await recordOf(item);
  // The server gets the description and the CSV rather than a finished file, so that it can build
  // the data for a parameter set too.
  const source = { description: (await unpackDocument(packFixture(shop()))).model.description, csv: SHOP_CSV };
  await server.revise('shop', { source });
  const set = new ParameterSet();
  item.parameterSets = [new ParameterSet({ original: true })];
  await ParametersApi.addParameterSet(item, set);
  // Index 0 is the original and 1 the set added above, so the item's path is now that of the set.
  item.selectedFileIndex = 1;
  library.openDocument(item);
  const shownPath = item.path;
  expect(shownPath).toBe(set.path);

  const unchanged = refresh(true, record, { shownPath });
  expect(await answerAlert(/OK/)).toContain('most recent data');
  await unchanged;
  // Drops the lines that begin with South, so that the data on the server really differs.
  await server.revise('shop', { source: { ...source, csv: SHOP_CSV.replace(/^South.*\n/gm, '') } });
  const reopen = vi.spyOn(library, 'reopenDocument');
  // Answering Later must not reopen anything, and the second round must make the offer again
  // although nothing new has come to the server since. Update then reopens the document once.
  for (const [answer, times] of [
    [/Later/, 0],
    [/Update/, 1],
  ] as const) {
    const refreshed = refresh(true, record, { shownPath });
    expect(await answerAlert(answer)).toContain('Update Complete');
    await refreshed;
    expect(reopen).toHaveBeenCalledTimes(times);
  }
  // One file for the original and one for the set; repeated refreshes must not pile up more.
  await expect.poll(deviceFiles).toHaveLength(2);
});

test('the new data of a template is offered, though its file has not changed', async () => {
  const options = DeveloperOptions.getInstance();
  options.zpt = true;
  // The options are a shared instance, so the switch is turned off again even if the test fails.
  onTestFinished(() => {
    options.zpt = false;
  });
  await publish(server, 'data', { portal: 'public', bytes: new TextEncoder().encode(SHOP_CSV) });
  // The template points to the download address of the data document, so its data can be newer
  // while the template file stays the same.
  const template = shopTemplate(`${server.url[2]}/api/2/documents/data/download`);
  await publish(server, 'template', { extension: 'zpt' }, template);
  item = await download(await signInAs(server), 'template');
  // The import has to finish before the document is opened, as the refresh is to start from a
  // template that already has its data.
  await TemplateImportManager.getInstance().import(item).promise;
  library.openDocument(item);
  const reopen = vi.spyOn(library, 'reopenDocument');
  const refreshed = refresh();
  expect(await answerAlert(/Update/)).toContain('Update Complete');
  await refreshed;
  expect(reopen).toHaveBeenCalledOnce();
});
