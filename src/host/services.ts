import { orlaniEvent } from 'host/app-events';
import type { ServiceTable } from 'host/bridge';
import { orlaniReport } from 'host/engine-worker';
import { extractZipFile } from 'host/extract-zip-file';

/** The native services, by the names that the app calls them. */
export const services: ServiceTable = {
  OrlaniEvent: orlaniEvent,
  OrlaniReport: orlaniReport,
  ExtractZipFile: extractZipFile,
};
