/*
 * Runs template imports against a local test server: a downloaded template is filled with data
 * fetched from an address, and the result is stored on the device beside it. The manager and the
 * developer options are shared instances, so tests switch templates on for themselves. Imports are
 * also checked when the data is missing, access is denied or templates are switched off.
 */
import { $ } from 'platform/page';
import { TemplateImportManager } from 'qv/data/template-import-manager';
import { Operation } from 'qv/execution/operation';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';
import { failureOf, signInAs } from 'support/accounts';
import { SHOP_CSV, shopTemplate } from 'support/document-fixtures';
import { addItem, deviceFiles, download, publish, reload, titleInFile, useLibrary } from 'support/library';
import { startServer } from 'support/server';
import { afterEach, expect, test } from 'vitest';

const manager = TemplateImportManager.getInstance();
const options = DeveloperOptions.getInstance();

useLibrary();
// The options object outlives a test, so a switch left on would make the test for the disabled
// option fail.
afterEach(() => {
  options.zpt = false;
});

/** A downloaded template whose data is a file in the server's public portal. */
async function setUp() {
  const server = await startServer();
  await publish(server, 'data', { portal: 'public', bytes: new TextEncoder().encode(SHOP_CSV) });
  const address = `${server.url[2]}/api/2/documents/data/download`;
  await publish(server, 'shop', { extension: 'zpt' }, shopTemplate(address, address));
  return { server, item: await download(await signInAs(server), 'shop') };
}

test('fills in a template with progress, replaces the result next time, and keeps it when the data is gone', async () => {
  const { server, item } = await setUp();
  options.zpt = true;
  expect(item.onDisk).toBe(false);
  const fractions: number[] = [];
  await manager.import(item).on(Operation.PROGRESS_EVENT, (_event, fraction) => fractions.push(fraction)).promise;
  // Fractions that are not finite numbers are left out before the steps are compared.
  expect(fractions.filter(Number.isFinite)).toEqual([0, 0.5, 1]);
  expect((await reload(item)).onDisk).toBe(true);

  await manager.import(item).promise;
  const files = [item.path, item.templates[0].path].sort();
  // After two imports there are still just two files, the template and one result, so the earlier
  // result has been replaced.
  await expect.poll(deviceFiles).toEqual(files);

  await server.unpublish('data');
  await failureOf(manager.import(item).promise);
  // The failed import must leave the previous result readable, with the same title and the same
  // files.
  expect([await titleInFile(item), await deviceFiles()]).toEqual(['Shop', files]);
});

test('asks nobody for a password when nobody has started the import', async () => {
  const { server, item } = await setUp();
  options.zpt = true;
  await server.set({ gate: 'basic' });
  // The second argument marks an import that no user began: the 401 reaches the caller as a
  // failure and no alert opens.
  expect(await failureOf(manager.import(item, false).promise)).toMatchObject({ reply: { status: 401 } });
  expect($('.alert')).toHaveLength(0);
});

test('with the option off, refuses a template and goes on to the next item', async () => {
  const { item } = await setUp();
  const plain = await addItem();
  // Both jobs are handed over at once, so the refusal of the first must not hold up the second or
  // leave an entry in the list of imports.
  const jobs = [manager.import(item), manager.import(plain)];
  expect(await failureOf(jobs[0].promise)).toBe('Templates not available');
  expect(await jobs[1].promise).toBe(plain);
  expect(manager.imports.length).toBe(0);
});
