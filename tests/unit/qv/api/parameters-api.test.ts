/*
 * Exercises parameter sets against a test server, from listing a parameter's values to making,
 * remaking, dropping and restoring a set's file. Each test starts from a shop document that is
 * published and then downloaded, so the item, its parameters and the list controller describe the
 * same stored report. Some tests call ParametersApi directly, others drive the screens by taps.
 * Where a file's content matters, the region titles in the report show which filter was applied.
 * Polling is used where a screen, an alert or a file may follow later than the call that causes
 * it.
 */
import { unpackDocument } from 'engine/format/pack';
import { $ } from 'platform/page';
import { AccountManager } from 'qv/accounts/account-manager';
import { ParametersApi } from 'qv/api/parameters-api';
import { OrlaniData } from 'qv/data/orlani-data';
import { ParameterSet } from 'qv/data/parameters/parameter-set';
import { ParameterSetViewController } from 'qv/veveravod/client/parameters/parameter-set-view-controller';
import { ParameterSetsViewController } from 'qv/veveravod/client/parameters/parameter-sets-view-controller';
import { failureOf, signInAs } from 'support/accounts';
import { packFixture, SHOP_CSV, shop } from 'support/document-fixtures';
import { answerAlert, deviceFiles, download, library, publish, reload, useLibrary } from 'support/library';
import { showScreen, tapText, textsOf } from 'support/option-screens';
import { startServer } from 'support/server';
import { expect, test } from 'vitest';

/**
 * Product is not marked optional and starts with Tea, while Sales is optional and starts without a
 * value. Taking Tea away must therefore trip the required check, and an empty Sales must not.
 */
const fixture = shop({
  parameters: [
    {
      id: 'product',
      name: 'Product',
      type: 'MULTIPLE_DISCRETE_VALUE',
      dataType: 'STRING',
      currentValues: [{ value: 'Tea' }],
    },
    { id: 'sales', name: 'Sales', type: 'SINGLE_RANGE_VALUE', dataType: 'NUMBER', isOptional: true },
  ],
});

async function downloadShop(version: 1 | 2 = 2) {
  const server = await startServer();
  // The source's description is unpacked from the same fixture that is published as the document,
  // so the two agree on the parameters.
  const { description } = (await unpackDocument(packFixture(fixture))).model;
  await publish(server, 'shop', { source: { description, csv: SHOP_CSV } }, fixture);
  const item = await download(await signInAs(server, version), 'shop');
  const { parameters = [] } = await OrlaniData.getDocumentByPath(item.path);
  const list = new ParameterSetsViewController({ libraryItem: item, parameters });
  return { server, item, parameters, list };
}

async function regionsIn(path: string | null): Promise<unknown[]> {
  const nodes = await OrlaniData.children(await OrlaniData.openReport(path ?? '', false));
  return nodes.map(({ title }) => title);
}

useLibrary();

test.each([1, 2] as const)('version %i lists values, and makes, remakes and drops a set’s file', async (version) => {
  const { item, parameters } = await downloadShop(version);
  // The clone keeps the edits to currentValues below out of the objects that the API handed back.
  const [product, sales] = structuredClone(await ParametersApi.getParameters(item, parameters));
  expect(product.values?.map(({ value }) => value)).toEqual(['Cocoa', 'Coffee', 'Tea']);
  expect(sales.values).toEqual([]);

  const set = new ParameterSet({ parameters: [product, sales] });
  // The second value is full of characters that need escaping and matches none of the three listed
  // products, so Coffee alone decides the result, North.
  product.currentValues = [{ value: 'Coffee' }, { value: '100% <"Tea" & Co>' }];
  await ParametersApi.addParameterSet(item, set);
  expect(await regionsIn(set.path)).toEqual(['North']);

  // An empty Product sets no limit. Sales must be above 30, with 30 itself excluded and no upper
  // bound, which leaves South. With true as the third argument the result is looked for at the
  // item's own path.
  product.currentValues = [];
  sales.currentValues = [{ lowerValue: 30, upperValue: undefined, lowerBoundType: 'EXCLUSIVE' }];
  await ParametersApi.updateParameterSet(item, set, true);
  expect(await regionsIn(item.path)).toEqual(['South']);

  // No region reaches 1000, so the update fails, and the file at the set's path must still be the
  // one from before.
  sales.currentValues = [{ lowerValue: 1000 }];
  await failureOf(ParametersApi.updateParameterSet(item, set));
  expect(await regionsIn(set.path)).toEqual(['South']);

  await ParametersApi.removeParameterSet(item, set);
  await item.save();
  expect((await reload(item)).parameterSets).toMatchObject([{ original: true }]);
  await expect.poll(deviceFiles).toEqual([item.path]);
});

test('a visitor is given the values of a public document without a sign-in', async () => {
  const { server, item, parameters } = await downloadShop();
  await server.putPortal({ uid: 'sales', title: 'Sales', isPublic: true });
  // From here on the item belongs to the public user, so the values have to come without the token
  // of the user who downloaded it.
  item.userID = AccountManager.getInstance().getPublicUser(item.serverURL ?? '', item.accountID).uid;
  const [product] = await ParametersApi.getParameters(item, parameters);
  expect(product.values).toHaveLength(3);
});

test('a recall is announced, and leaves the request pending', async () => {
  const { server, item, parameters } = await downloadShop();
  await server.recall('shop');
  const request = ParametersApi.getParameters(item, parameters);
  await expect.poll(() => $('.alert').text(), { timeout: 10_000 }).toContain('Report Recalled');
  await answerAlert('OK');
  // After the alert the caller gets neither values nor a failure, so code that follows the request
  // does not run.
  expect(request.state()).toBe('pending');
});

test('a set whose file went with a recall is made again when it is chosen', async () => {
  const { item, parameters } = await downloadShop();
  const set = new ParameterSet({ name: 'Mine', parameters });
  item.parameterSets = [...item.parameterSets, set];
  await ParametersApi.updateParameterSet(item, set);
  // The files go after the set has been made once, so the second download, by the same user and
  // account, brings back a set that has to be built anew.
  await library.removeFiles(item);
  const { user, account } = AccountManager.getInstance().accounts[0];
  const restored = await download({ user, account }, 'shop');
  showScreen(new ParameterSetsViewController({ libraryItem: restored, parameters }));
  await tapText('Mine');
  await expect.poll(() => restored.parameterSets[1].path).toBeTruthy();
  expect(await regionsIn(restored.parameterSets[1].path)).toEqual(['North', 'South']);
  // Two files are expected: the document's own and the one made again for the set.
  await expect.poll(deviceFiles).toHaveLength(2);
});

test('a new set is refused without its required values, and leaves the original’s alone', async () => {
  const { item, list } = await downloadShop();
  const stack = showScreen(list);
  $('.part-action-add').trigger('tap');
  // Tea is the current value, so tapping it deselects it and leaves the required Product empty.
  await tapText('Product', 'Tea');
  stack.popViewController();
  // The screen's text is read once the pop has left three controllers on the stack.
  await expect.poll(() => stack.viewControllers.length, { timeout: 10_000 }).toBe(3);
  expect(stack.$el.text()).toContain('* Required Parameters');
  await tapText('Apply');
  expect($('.alert').text()).toContain('Required Parameters.');
  await answerAlert('OK');
  await tapText('Cancel');
  expect(item.parameterSets).toHaveLength(1);
  // The original still has Tea and its three listed values, so the new set's edits must work on a
  // copy.
  expect(item.parameterSets[0].parameters[0]).toMatchObject({
    currentValues: [{ value: 'Tea' }],
    values: { length: 3 },
  });
});

test('a change that fails and is cancelled leaves the set with the values of its file', async () => {
  const { server, item, parameters, list } = await downloadShop();
  await ParametersApi.addParameterSet(
    item,
    new ParameterSet({ name: 'Mine', parameters: await ParametersApi.getParameters(item, parameters) }),
  );
  const stack = showScreen(list);
  stack.pushViewController(new ParameterSetViewController({ delegate: list, parameterSet: item.parameterSets[1] }));
  // Coffee is added to Tea, so the edited set holds two values while its file was made with one.
  await tapText('Product', 'Coffee');
  stack.popViewController();
  await expect.poll(() => stack.viewControllers.length, { timeout: 10_000 }).toBe(3);

  await server.set({ downloads: 'cut' });
  await tapText('Apply');
  // The edit survives the failed download until the user gives it up. Only the later Cancel takes
  // the values back to Tea, to match the file.
  expect(item.parameterSets[1].parameters[0].currentValues).toHaveLength(2);
  await answerAlert('Try Later');
  await expect.poll(() => textsOf('.state-error article')).toHaveLength(1);
  await expect.poll(() => $('.alert').length).toBe(0);
  await tapText('Mine');
  await expect.poll(() => $('.alert').text(), { timeout: 10_000 }).toContain('Download Failed');
  await answerAlert('Cancel');
  await expect.poll(() => item.parameterSets[1].status).toBeNull();
  expect(item.parameterSets[1].parameters[0].currentValues).toMatchObject([{ value: 'Tea' }]);
});

test('a download that a restart has cut off is offered for a retry', async () => {
  const { item, parameters } = await downloadShop();
  // The state is set up by hand: the status says that the set was being updated, but nothing here
  // has written a file at its path.
  item.parameterSets = [...item.parameterSets, new ParameterSet({ name: 'Lost', path: '/gone', status: 'updated' })];
  showScreen(new ParameterSetsViewController({ libraryItem: item, parameters }));
  await expect.poll(() => textsOf('.state-error article')).toEqual(['Lost Server could not complete the request']);
});
