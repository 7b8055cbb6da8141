import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { ParametersApi } from 'qv/api/parameters-api';
import { ParameterSet } from 'qv/data/parameters/parameter-set';
import { resolved } from 'qv/execution/settled';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import { Content } from 'qv/storage/content';
import { ImportManager } from 'qv/storage/import-manager';
import { refreshDocument } from 'qv/veveravod/client/document/document-refresh';
import { signInAs, useAccounts } from 'support/accounts';
import { shop } from 'support/document-fixtures';
import { documentFile, openDocument } from 'support/documents';
import { startServer, type TestServer } from 'support/server';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

let server: TestServer;
let item: LibraryItem;

const refresh = (showMessages = true) => refreshDocument({ item, appServiceResource: null, showMessages });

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

useAccounts();
beforeEach(async () => {
  server = await startServer();
  const bytes = new Uint8Array(await documentFile(shop()).arrayBuffer());
  await server.publish({ uid: 'shop', title: 'Shop', portal: 'sales', viewType: 'STRAVEL', bytes, modifiedAt: 1e12 });
  const { user, account } = await signInAs(server);
  const content = setProperties(new Content(), { uid: 'shop', portalID: 'sales' });
  item = await ImportManager.getInstance().import(user, account, content).promise;
});
afterEach(() => Library.getInstance().removeItem(item).promise());

test('an unchanged document is remarked on only when the user asked', async () => {
  await refresh(false);
  expect($('.alert')).toHaveLength(0);
  await refresh();
  expect(await answerAlert(/OK/)).toContain('most recent data');
});

test('a recall is handled even when the item has a template to fall back on', async () => {
  item.addFile({ name: 'shop.zpt', fullPath: `/${item.directoryPath}/shop.zpt` });
  await server.recall('shop');
  const refreshed = refresh();
  expect(await answerAlert(/./)).toMatch(/recalled/i);
  await refreshed;
  await expect.poll(() => Library.getInstance().findByID('shop')).toEqual([]);
});

test('cancelling the download ends the refresh without a word', async () => {
  await server.revise('shop');
  await server.set({ downloads: 'held' });
  const refreshed = refresh();
  ImportManager.getInstance().findByID('shop')?.cancel();
  await refreshed;
  expect($('.alert')).toHaveLength(0);
});

test.each([
  { shown: 'third.zpx', updated: 'Third' },
  { shown: 'unknown.zpx', updated: 'First' },
])('with the file $shown on show, the parameter set $updated is fetched again', async ({ shown, updated }) => {
  const document = { ...(await openDocument(shop())).document, parameters: [] };
  item.parameterSets = ['First', 'Second', 'Third'].map((name) =>
    setProperties(new ParameterSet(), { name, fileName: `${name.toLowerCase()}.zpx` }),
  );
  item.files = [{ fileName: shown, path: item.path }];
  const updateParameterSet = vi.spyOn(ParametersApi, 'updateParameterSet').mockReturnValue(resolved(undefined));

  const refreshed = refreshDocument({ item, document, appServiceResource: null, showMessages: true });
  expect(await answerAlert(/Later/)).toContain('Update Complete');
  await refreshed;
  expect(updateParameterSet).toHaveBeenCalledWith(item, expect.objectContaining({ name: updated }), true, false);
});
