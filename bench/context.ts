import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright';
import { App } from 'support/app';
import { disguiseWebGL } from 'support/webgl';
import { createServer, type PreviewServer, type ViteDevServer } from 'vite';
import { AnalyticsServer } from '../server/analytics-server';
import { publishSamples } from '../server/documents';
import { launchOptions } from '../tools/chromium.js';
import { serveApp } from '../tools/serve';

const BUILD_FOLDER = 'node_modules/.cache/bench';
const VITE = 'node_modules/vite/bin/vite.js';
const TABLET = { viewport: { width: 768, height: 1024 }, hasTouch: true, isMobile: true };
const DESKTOP = { viewport: { width: 1024, height: 768 } };
/** The page makes all its WebGL calls, but no emulator takes the processor from it to play the graphics card. */
const NO_EMULATED_DRAWING = '--disable-gl-drawing-for-tests';
const PATIENCE_MS = 120_000;

/** The app as it is shipped, served with an analytics server on one origin. */
interface Site {
  web: PreviewServer;
  server: AnalyticsServer;
}

/** What a benchmark is given. Its browsers are its own. */
export interface BenchContext {
  /** The developers' page without a specimen, where `/src/...` and `/bench/...` can be imported. */
  openBarePage(options?: { webGL?: boolean }): Promise<Page>;
  /** A tablet with empty storage, on which the built app has not been started yet. */
  newTablet(...browserFlags: string[]): Promise<App>;
  /** The built app's server. */
  server(): Promise<AnalyticsServer>;
  progress(news: string): void;
}

/** Builds the app afresh, unless `DIST` names a build. In this process, the development server would set its mode. */
async function startSite(): Promise<Site> {
  const { DIST } = process.env;
  const env = { ...process.env, NODE_ENV: 'production' };
  if (!DIST) await promisify(execFile)(process.execPath, [VITE, 'build', '--outDir', BUILD_FOLDER], { env });
  const server = new AnalyticsServer();
  await publishSamples(server);
  return { server, web: await serveApp(server.middleware, 0, DIST ?? BUILD_FOLDER) };
}

async function startSources(): Promise<ViteDevServer> {
  return (await createServer({ server: { hmr: false, watch: null }, logLevel: 'warn' })).listen();
}

/** The servers that the benchmarks of a run share. Each is started when it is first needed. */
export class Workbench {
  private site?: Promise<Site>;
  private sources?: Promise<ViteDevServer>;

  createContext(progress: BenchContext['progress']): BenchContext & { close(): Promise<void> } {
    const browsers: Browser[] = [];
    const site = () => (this.site ??= startSite());

    async function newPage(web: PreviewServer | ViteDevServer, device: BrowserContextOptions, flags: string[]) {
      const options = launchOptions();
      const browser = await chromium.launch({ ...options, args: [...options.args, ...flags] });
      browsers.push(browser);
      const page = await browser.newPage({ ...device, baseURL: web.resolvedUrls?.local[0] });
      page.setDefaultTimeout(PATIENCE_MS);
      // tsx wraps named functions in this helper, also in code that is sent to the page.
      await page.addInitScript('globalThis.__name = (named) => named');
      return page;
    }

    return {
      progress,
      server: async () => (await site()).server,
      newTablet: async (...flags) => new App(await newPage((await site()).web, TABLET, flags)),
      openBarePage: async ({ webGL = false } = {}) => {
        this.sources ??= startSources();
        const page = await newPage(await this.sources, DESKTOP, webGL ? [NO_EMULATED_DRAWING] : []);
        if (webGL) await disguiseWebGL(page);
        await page.goto('/dev.html?bare');
        await page.waitForSelector('body[data-ready]');
        return page;
      },
      close: async () => void (await Promise.all(browsers.map((browser) => browser.close()))),
    };
  }

  async close(): Promise<void> {
    await Promise.allSettled([this.sources?.then((web) => web.close()), this.site?.then(({ web }) => web.close())]);
  }
}
