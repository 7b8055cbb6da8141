// The script that a new user waits for. All others are withheld, so the figure fails if the first screen needs more.
import { gzipSync } from 'node:zlib';
import { sum } from 'es-toolkit';
import type { BenchContext } from './context';
import type { Figure } from './figure';

export const kind = 'count';

const LIMIT_KB = 450;
/** At the first start it reads the samples' titles for the Gallery. */
const ENGINE = /\/worker-[^/]+$/;

export async function measure({ newTablet }: BenchContext): Promise<Figure[]> {
  const app = await newTablet();
  const { page } = app;
  const markup = await (await page.request.get('/')).text();
  const sizes: number[] = [];
  await page.route('**/*.js', async (route) => {
    const { pathname } = new URL(route.request().url());
    if (!markup.includes(pathname) && !ENGINE.test(pathname)) return route.abort();
    const response = await route.fetch();
    sizes.push(gzipSync(await response.body()).length);
    await route.fulfill({ response });
  });
  await app.start();
  await app.showTab('Gallery');
  await app.manager.locator('.document-row').filter({ visible: true }).first().waitFor();
  return [
    {
      title: "The first screen's script with the engine, gzipped",
      unit: 'KB',
      value: sum(sizes) / 1024,
      limit: LIMIT_KB,
    },
  ];
}
