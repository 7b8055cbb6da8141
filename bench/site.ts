import type { Browser } from 'playwright';
import { App } from 'support/app';
import { build, type PreviewServer } from 'vite';
import { AnalyticsServer } from '../server/analytics-server';
import { publishSamples } from '../server/documents';
import { serveApp } from '../tools/serve';

const BUILD_FOLDER = 'node_modules/.cache/bench';
const TABLET = { viewport: { width: 768, height: 1024 }, hasTouch: true, isMobile: true };

/** The app as it is shipped, served with an analytics server on one origin. */
export class Site {
  private constructor(
    private readonly browser: Browser,
    private readonly web: PreviewServer,
    readonly server: AnalyticsServer,
  ) {}

  /** Builds the app afresh, unless `DIST` names a build. */
  static async start(browser: Browser): Promise<Site> {
    const { DIST } = process.env;
    if (!DIST) {
      // The development server has set this, and the build would follow it.
      process.env.NODE_ENV = 'production';
      await build({ logLevel: 'error', build: { outDir: BUILD_FOLDER, emptyOutDir: true } });
    }
    const server = new AnalyticsServer();
    await publishSamples(server);
    return new Site(browser, await serveApp(server.middleware, 0, DIST ?? BUILD_FOLDER), server);
  }

  /** A tablet with empty storage, on which the app has not been started yet. */
  async newTablet(): Promise<App> {
    const page = await this.browser.newPage({ ...TABLET, baseURL: this.web.resolvedUrls?.local[0] });
    // tsx wraps named functions in this helper, also in code that is sent to the page.
    await page.addInitScript('globalThis.__name = (named) => named');
    return new App(page);
  }

  close(): Promise<void> {
    return this.web.close();
  }
}
