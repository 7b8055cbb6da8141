/*
 * Checks that a bookmark is stored, brings back the place where it was made after a reload, and
 * can be deleted, on each device in DEVICES. What the screen shows is compared with the count in
 * the device's storage, so a change that reaches only one of them does not pass. A separate test
 * makes the storing fail and expects the user to be told.
 */
import { storedBookmarkCount } from 'support/device-storage';
import { DEVICES, expect, test } from 'support/journey';
import { handOn } from 'support/page-gestures';
import { sceneOf } from 'support/page-scene';

for (const [device, settings] of Object.entries(DEVICES)) {
  test.describe(`on a ${device}`, () => {
    test.use(settings);

    test('a bookmark survives a reload, brings its place back, and can be deleted', async ({ app, page }) => {
      const bookmarks = page.locator('.bookmarks-view-controller');
      const nameField = page.locator('.bookmark-text-input');
      await app.start();
      await app.openSample('DORVAN');
      await (await handOn(page)).tap(await sceneOf(page).getByText('Northwest').nth(0).spot());
      // Pacific has to be gone first, or the bookmark could be made of the list that the sample
      // opens with.
      await expect.poll(sceneOf(page).texts).not.toContain('Pacific');
      await app.chooseMenuItem('bookmark');
      await page.getByRole('button', { name: 'Add', exact: true }).tap();
      // The suggested name is that of the list on show.
      await expect(nameField).toHaveAttribute('placeholder', 'Northwest');
      // The boxes below mean nothing while the panel is still moving.
      await app.settled();
      const [naming, add] = await Promise.all(
        ['.new-bookmark-view-controller', '.part-action-add'].map((part) => page.locator(part).last().boundingBox()),
      );
      expect(naming?.y, "the list's bar is covered").toBeLessThanOrEqual(Number(add?.y));
      await nameField.fill('My region');
      await nameField.press('Enter');
      await expect.poll(() => storedBookmarkCount(page)).toBe(1);

      await app.reload();
      await app.openSample('DORVAN');
      await app.chooseMenuItem('bookmark');
      await bookmarks.getByText('My region').tap();
      await expect(bookmarks).toBeHidden();
      // The bookmark view suggests the name of the list on show, so Northwest here proves that the
      // place has come back and not just the entry.
      await app.chooseMenuItem('bookmark');
      await page.getByRole('button', { name: 'Add', exact: true }).tap();
      await expect(nameField).toHaveAttribute('placeholder', 'Northwest');
      await page.getByRole('button', { name: 'Cancel' }).tap();

      await page.getByRole('button', { name: 'Edit' }).tap();
      await bookmarks.locator('[data-part-id="delete-icon"]:visible').tap();
      await bookmarks.locator('[data-part-id="delete-button"]:visible').tap();
      await expect(bookmarks.getByText('No Bookmarks')).toBeVisible();
      await expect.poll(() => storedBookmarkCount(page)).toBe(0);
    });
  });
}

test('a bookmark that finds no room on the device is not lost without a word', async ({ app, page }) => {
  await app.start();
  await app.openSample('STRAVEL');
  await page.evaluate(() => {
    // The put is made and its transaction is then aborted, so the record is not kept and the save
    // fails as it would on a full device.
    const { put } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.put = function (...record) {
      const request = put.apply(this, record);
      this.transaction.abort();
      return request;
    };
  });
  await app.addBookmark('Mine');
  await expect(app.alert).toContainText('The bookmarks could not be saved');
});
