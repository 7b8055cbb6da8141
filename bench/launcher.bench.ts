import { gzipSync } from 'node:zlib';
import { build, type Rolldown } from 'vite';
import type { Figure } from './figure';

const LIMIT_KB = 15;

/** What the host page fetches before it can show its splash: its script and all that this imports directly. */
export async function measure(): Promise<Figure[]> {
  const { output } = (await build({
    logLevel: 'error',
    build: { write: false, sourcemap: false },
  })) as Rolldown.RolldownOutput;
  const chunks = output.filter((file) => file.type === 'chunk');

  const needed = new Set(chunks.filter(({ isEntry, name }) => isEntry && name === 'naClApp'));
  if (needed.size === 0) throw new Error('The build has no launcher.');
  for (const { imports } of needed) {
    for (const chunk of chunks) if (imports.includes(chunk.fileName)) needed.add(chunk);
  }
  const bytes = [...needed].reduce((sum, { code }) => sum + gzipSync(code).length, 0);
  return [{ title: "The launcher's script, gzipped", unit: 'KB', value: bytes / 1024, limit: LIMIT_KB }];
}
