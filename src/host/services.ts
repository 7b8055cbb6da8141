import { orlaniEvent } from 'host/app-events';
import type { ServiceTable } from 'host/bridge';
import { orlaniReport } from 'host/engine-worker';
import { extractZipFile } from 'host/extract-zip-file';
import { secureStorage } from 'host/secure-storage';
import { settings } from 'host/settings';

/** The native services, by the names that the app calls them. */
export const services: ServiceTable = {
  OrlaniEvent: orlaniEvent,
  OrlaniReport: orlaniReport,
  ExtractZipFile: extractZipFile,
  OrlaniApiClient: { getClientId: () => settings.clientID, getClientSecret: () => settings.clientSecret },
  SecureStorage: secureStorage,
};
