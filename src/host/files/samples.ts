import { debounce, retry } from 'es-toolkit';
import { fileStore } from 'host/files/file-store';
import { settings } from 'host/settings';

const FOLDER = 'app_samples';
const NOT_FOUND = 404;
/** What a phone may need to change from one network to another. */
const RETRY_DELAY_MS = 5000;

const pathOf = (name: string) => `${FOLDER}/${name}`;

/** Takes as long as the line needs, unless that falls silent. */
async function download(name: string): Promise<Blob | undefined> {
  const line = new AbortController();
  const awaitMore = debounce(() => line.abort(), settings.sampleSilenceMs);
  awaitMore();
  try {
    const response = await fetch(`samples/${name}`, { signal: line.signal });
    // A deployment may leave samples out.
    if (response.status === NOT_FOUND) return undefined;
    if (!response.ok) throw new Error(`${response.url} answered ${response.status}.`);
    const arriving = new TransformStream({
      transform(piece, controller) {
        awaitMore();
        controller.enqueue(piece);
      },
    });
    return await new Response(response.body?.pipeThrough(arriving)).blob();
  } finally {
    awaitMore.cancel();
  }
}

/**
 * All or none, because the library knows a sample by its position in the folder. They come one after the other, so that
 * none falls silent because others have the line.
 */
async function copyMissingSamples(): Promise<void> {
  const present = await Promise.all(settings.samples.map((name) => fileStore.stat(pathOf(name))));
  const files = new Map<string, Blob>();
  for (const name of settings.samples.filter((_, index) => !present[index])) {
    const content = await retry(() => download(name), { retries: 1, delay: RETRY_DELAY_MS });
    if (content) files.set(pathOf(name), content);
  }
  await fileStore.writeAll(files);
}

/** Puts the sample documents on the device, as an installer would. Only a listing of their folder waits for it. */
export function installSamples(): void {
  fileStore.awaitFilling(
    FOLDER,
    copyMissingSamples().catch((error) => console.warn('The sample documents could not be installed.', error)),
  );
}
