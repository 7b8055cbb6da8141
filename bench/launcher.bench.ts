import { gzipSync } from 'node:zlib';
import { sum } from 'es-toolkit';
import type { BenchContext } from './context';
import type { Figure } from './figure';

export const kind = 'count';

const LIMIT_KB = 15;

/** What the host page fetches before it can show its splash: the scripts that its markup names or preloads. */
export async function measure({ newTablet }: BenchContext): Promise<Figure[]> {
  const { request } = (await newTablet()).page;
  const markup = await (await request.get('/chrome/client.html')).text();
  const paths = markup.match(/\/assets\/[^"]+\.js/g);
  if (!paths) throw new Error('The build has no launcher.');
  const sizes = await Promise.all(paths.map(async (path) => gzipSync(await (await request.get(path)).body()).length));
  return [{ title: "The launcher's script, gzipped", unit: 'KB', value: sum(sizes) / 1024, limit: LIMIT_KB }];
}
