import { Content } from 'qv/storage/content';
import { VeveravodDetailsViewController } from 'qv/storage/veveravod-details-view-controller';
import { useDeviceHost } from 'support/device';
import { shop } from 'support/document-fixtures';
import { openDocument } from 'support/documents';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, test } from 'vitest';

useDeviceHost();
beforeAll(() => loadStrings());

test('a date without a time is shown as that day, whatever the time zone', async () => {
  const { document } = await openDocument(shop({ dateCreated: '2016-01-01', dateUpdated: '2016-02-01T12:30:00Z' }));
  const { dateCreated, dateModified } = new VeveravodDetailsViewController({
    document,
    content: new Content(),
  }).toJSON();
  expect(dateCreated).toBe('January 1, 2016');
  expect(dateModified).toMatch(/^February 1, 2016 \d+:30 [AP]M$/);
});
