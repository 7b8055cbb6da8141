import { Content } from 'qv/storage/content';
import { Portal } from 'qv/storage/portal';
import { SyncItem } from 'qv/storage/sync-item';
import { expect, test } from 'vitest';

test('a portal is rebuilt with its folders and their contents, which can be replaced by id', () => {
  const portal = Portal.fromObject({ uid: 'p', sync_folders: [{ uid: 'f', contents: [{ uid: 'a' }, { uid: 'b' }] }] });
  const [folder] = portal.sync_folders;
  folder.updateContent({ uid: 'a' }, { uid: 'a', displayName: 'New' });
  folder.updateContent({ uid: 'unknown' }, { uid: 'c' });

  expect(portal).toMatchObject({ uid: 'p', sort: 1, persistence: true });
  expect(folder).toBeInstanceOf(SyncItem);
  expect(folder.contents).toEqual([{ uid: 'a', displayName: 'New' }, { uid: 'b' }]);
  expect(folder.contents.every((entry) => entry instanceof Content)).toBe(true);
});
