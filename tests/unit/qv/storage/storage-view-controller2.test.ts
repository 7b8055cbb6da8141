import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { StorageAPI } from 'qv/api/storage-api';
import { Environment } from 'qv/environment/environment';
import { UserStorageEvent } from 'qv/events/user-storage-event';
import { arrangeEntries } from 'qv/storage/folder-entries';
import { type StorageOptions, StorageViewController2 } from 'qv/storage/storage-view-controller2';
import { SyncManager } from 'qv/storage/sync-manager';
import { NavigationController } from 'qv/ui/navigation-controller';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import type { ViewController } from 'qv/ui/view-controller';
import { SamplesViewController } from 'qv/veveravod/client/samples/samples-view-controller';
import { signInAs } from 'support/accounts';
import { importsEnded, library, publish, titleInFile, useLibrary } from 'support/library';
import { useStage } from 'support/screens';
import { startServer } from 'support/server';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

useLibrary();

const shown = (text: string) => page.getByText(text, { exact: true }).last();
const chooseButton = () => page.getByRole('button', { name: 'Choose' }).last();

function mount(makeScreen: (navigation: NavigationController) => ViewController): void {
  const navigation = new NavigationController();
  useStage({ width: 700 }).append(navigation.$el);
  navigation.pushViewController(makeScreen(navigation));
  onTestFinished(() => navigation.destroy());
}

async function setUp() {
  const server = await startServer();
  await server.putFolder({ uid: 'stores', title: 'Stores', portal: 'sales' });
  await publish(server, 'Budget', { parent: 'stores' });
  const owner = await signInAs(server);
  const browse = (options: Partial<StorageOptions> = {}) => {
    const browser = new StorageViewController2({ ...owner, mode: 'browse', ...options });
    mount((navigationController) => Object.assign(browser, { navigationController }));
    return browser;
  };
  return { server, owner, browse };
}

test('lists folders first, by name in any case, and searches what the filter lets through', () => {
  const entries = ['b 10', 'z/', 'A', 'b 2', 'Q1 sales', 'hidden sales'].map((name) => ({
    uid: name,
    displayName: name,
    isFolder: name.endsWith('/'),
  }));
  const filterFunction = ({ uid }: { uid: string }) => !uid.startsWith('hidden');
  const names = (arrangement = {}) => arrangeEntries(entries, { filterFunction, ...arrangement }).map(({ uid }) => uid);
  expect(names()).toEqual(['z/', 'A', 'b 2', 'b 10', 'Q1 sales']);
  expect(names({ sortOrder: 'DESCENDING' })).toEqual(['z/', 'Q1 sales', 'b 10', 'b 2', 'A']);
  expect(names({ searchTerms: 'SALES' })).toEqual(['Q1 sales']);
});

test('an only portal opens at once, with its footer and its follow toggle', async () => {
  const { owner, browse } = await setUp();
  const [sales] = await StorageAPI.getPortals(owner.user, owner.account);
  vi.spyOn(StorageAPI, 'getPortals').mockReturnValue(
    Object.assign($.Deferred().resolve([sales]).promise(), { cancel() {}, abort() {} }),
  );
  const browser = browse({ footer: setProperties(new TableViewCell2({ height: 88 }), { data: { label: 'Samples' } }) });
  await expect.element(shown('Samples')).toBeVisible();
  expect(browser.title).toBe('Sales');
  await page.getByRole('button', { name: 'Sync Folder' }).click();
  expect(SyncManager.getInstance().syncItems).toMatchObject([{ uid: null, portalUID: 'sales', title: 'Sales' }]);

  await userEvent.fill(page.getByRole('searchbox'), 'nothing');
  await expect.element(shown('No Matches Found')).toBeVisible();
  await expect.element(shown('Samples')).not.toBeVisible();
});

test('side by side, a tapped document is announced', async () => {
  const { browse } = await setUp();
  const onSelect = vi.fn();
  browse({ twoColumn: true }).on(UserStorageEvent.SELECT, onSelect);
  for (const text of ['Pharma', 'Sales', 'Stores', 'Budget']) await shown(text).click();
  expect(onSelect.mock.calls).toMatchObject([[{}, { content: { uid: 'Budget' }, user: { uid: 'alex' } }]]);
});

test('the file picker resolves with the chosen document, and closes', async () => {
  const { owner } = await setUp();
  const choice = StorageViewController2.pickFile(owner.account, false);
  for (const text of ['Sales', 'Stores']) await shown(text).click();
  await expect.element(chooseButton()).toBeDisabled();
  await shown('Budget').click();
  await chooseButton().click();
  expect(await choice).toMatchObject({ portalID: 'sales', folderUID: 'stores', fileID: 'Budget' });
  await expect.poll(() => document.querySelector('.fs-browser-modal')).toBeNull();
});

test('says so when the portals cannot be had', async () => {
  const { owner, browse } = await setUp();
  browse({ account: { ...owner.account, uid: 'unknown' } });
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Request Failed');
});

test('waits for a connection to ask for the portals, also when it breaks meanwhile', async () => {
  const { browse } = await setUp();
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const broken = $.Deferred();
  const answer = Object.assign(broken.promise(), { cancel() {}, abort() {} });
  const getPortals = vi.spyOn(StorageAPI, 'getPortals').mockReturnValueOnce(answer);
  const notice = shown('Cannot Connect to Internet');
  const reconnect = () => {
    isOnline.mockReturnValue(true);
    dispatchEvent(new Event('online'));
  };
  browse();
  await expect.element(notice).toBeVisible();
  expect(getPortals).not.toHaveBeenCalled();
  reconnect();
  await expect.element(notice).not.toBeInTheDocument();
  isOnline.mockReturnValue(false);
  broken.reject(new Error('No network'));
  await expect.element(notice).toBeVisible();
  reconnect();
  await expect.element(shown('Sales')).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
});

test('a sample is imported from the app’s own files, and its row then opens it', async () => {
  vi.spyOn(Environment, 'local', 'get').mockReturnValue(true);
  mount(() => new SamplesViewController());
  await shown('Sample - Kirvo Board').click();
  await importsEnded();
  await expect.poll(() => document.querySelectorAll('.state-available').length).toBe(1);
  await shown('Sample - Kirvo Board').click();
  const [item] = await library.findItems();
  expect([item.isSample, library.isOpen(item), await titleInFile(item)]).toEqual([true, true, 'Pharma KPI Dashboard']);
});
