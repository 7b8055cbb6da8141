// Runs the benchmarks and prints one table. `npm run bench -- engine` runs just those named.
import { readdirSync } from 'node:fs';
import { chromium } from 'playwright';
import { createServer } from 'vite';
import { launchOptions } from '../tools/chromium.js';
import type { BenchContext, Benchmark, Figure } from './figure';
import { Site } from './site';

const ENDING = '.bench.ts';

const show = (value: number) => value.toLocaleString('en', { maximumSignificantDigits: 3 });

function toRow({ title, unit, value, baseline, limit }: Figure) {
  const judged = baseline ? value / baseline.value : value;
  return {
    figure: title,
    measured: `${show(value)} ${unit}`,
    beside: baseline ? `${baseline.title}: ${show(baseline.value)} ${unit}` : '',
    ratio: baseline ? show(judged) : '',
    limit: limit === undefined ? '' : `${show(limit)} ${judged <= limit ? 'met' : 'MISSED'}`,
  };
}

const asked = process.argv.slice(2);
const files = readdirSync(new URL('.', import.meta.url))
  .filter((file) => file.endsWith(ENDING))
  .filter((file) => asked.length === 0 || asked.includes(file.slice(0, -ENDING.length)));

const server = await (await createServer({ server: { hmr: false }, logLevel: 'warn' })).listen();
const browser = await chromium.launch(launchOptions());
let site: Promise<Site> | undefined;
const context: BenchContext = {
  site: () => (site ??= Site.start(browser)),
  async openPage(path) {
    const page = await browser.newPage({ baseURL: server.resolvedUrls?.local[0] });
    await page.goto(path);
    return page;
  },
};

try {
  const figures: Figure[] = [];
  for (const file of files) {
    console.log(`Measuring ${file}`);
    const benchmark: Benchmark = await import(new URL(file, import.meta.url).href);
    figures.push(...(await benchmark.measure(context)));
  }
  console.table(figures.map(toRow));
} finally {
  await browser.close();
  await server.close();
  await (await site)?.close();
}
