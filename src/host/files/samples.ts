import { fileStore } from 'host/files/file-store';
import { settings } from 'host/settings';

const FOLDER = 'app_samples';
const NOT_FOUND = 404;

async function download(name: string, signal: AbortSignal): Promise<[path: string, content: Blob][]> {
  const path = `${FOLDER}/${name}`;
  if (await fileStore.stat(path)) return [];
  const response = await fetch(`samples/${name}`, { signal });
  // A deployment may leave samples out.
  if (response.status === NOT_FOUND) return [];
  if (!response.ok) throw new Error(`${response.url} answered ${response.status}.`);
  return [[path, await response.blob()]];
}

/** All or none, because the library knows a sample by its position in the folder. */
async function copyMissingSamples(): Promise<void> {
  const signal = AbortSignal.timeout(settings.sampleTimeoutMs);
  const files = await Promise.all(settings.samples.map((name) => download(name, signal)));
  await fileStore.writeAll(new Map(files.flat()));
}

/** Puts the sample documents on the device, as an installer would. Only a listing of their folder waits for it. */
export function installSamples(): void {
  fileStore.awaitFilling(
    FOLDER,
    copyMissingSamples().catch((error) => console.warn('The sample documents could not be installed.', error)),
  );
}
