// Opens documents in the real engine, for tests that run in the browser.
import { memoize } from 'es-toolkit';
import { fileStore } from 'host/files/file-store';
import type { ReportId } from 'platform/engine-protocol/actions';
import type { DocumentRecord } from 'platform/engine-protocol/document';
import { native } from 'platform/native';
import { OrlaniData } from 'qv/data/orlani-data';
import { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { installTestDevice } from 'support/device';
import { type Fixture, packFixture } from 'support/document-fixtures';
import { packSample, SAMPLES, type SampleType } from '../../samples/catalog';

export interface OpenDocument {
  reportID: ReportId;
  document: DocumentRecord;
  widgetMetadata: WidgetMetadata;
}

const sampleBytes = memoize((type: SampleType) => packSample(SAMPLES[type]));

/** The file of a sample, named by its view type, or of a fixture. */
export function documentFile(source: SampleType | Fixture): Blob {
  return new Blob([typeof source === 'string' ? sampleBytes(source) : packFixture(source)]);
}

/** Puts a document on the device, and returns its path. */
export async function storeDocument(source: SampleType | Fixture, path = `/documents/${crypto.randomUUID()}.zpx`) {
  await fileStore.write(path, documentFile(source));
  return path;
}

/** Opens a document as the current report, installing the test device if there is none. */
export async function openDocument(source: SampleType | Fixture): Promise<OpenDocument> {
  if (!native.bridge) installTestDevice();
  const reportID = await OrlaniData.openReport(await storeDocument(source));
  const document = await OrlaniData.document(reportID);
  return { reportID, document, widgetMetadata: new WidgetMetadata(document.metadata) };
}
