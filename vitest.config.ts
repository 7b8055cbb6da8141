/*
 * Runs the unit tests on top of the app's own Vite config, split into a Node project and a
 * headless Chromium project. Both take the shared timeouts, mock restoring and retries through
 * `extends: true`.
 */
import { playwright } from '@vitest/browser-playwright';
import { defineConfig, mergeConfig } from 'vitest/config';
import { serverCommands, testServersPlugin } from './tests/support/server-host.ts';
import { launchOptions } from './tools/chromium.js';
import viteConfig from './vite.config.ts';

/**
 * One project includes this glob and the other excludes it, so no file runs twice:
 * `tests/unit/engine/a.test.ts` runs in Node, `tests/unit/a.test.ts` in the browser.
 */
const NODE_TESTS = 'tests/unit/{engine,server,tools}/**/*.test.ts';
/**
 * The other limits are multiples: hooks get 30 s, tests 60 s, the browser connection 180 s. A
 * single poll thus gives up well before its test does.
 */
const PATIENCE_MS = 10_000;

/**
 * Merging joins the plugin lists but replaces `cacheDir`, by default with
 * `node_modules/.vite/5173-test`, apart from the dev server's. `mergeConfig` takes objects only,
 * so the Vite config cannot become a function.
 */
export default mergeConfig(
  viteConfig,
  defineConfig({
    cacheDir: `${viteConfig.cacheDir}-test`,
    plugins: [testServersPlugin],
    test: {
      testTimeout: 6 * PATIENCE_MS,
      hookTimeout: 3 * PATIENCE_MS,
      expect: { poll: { timeout: PATIENCE_MS } },
      restoreMocks: true,
      // Real input and real servers can miss a beat on a shared machine. The report names each test that was retried.
      retry: process.env.CI ? 2 : 0,
      projects: [
        { extends: true, test: { name: 'node', include: [NODE_TESTS] } },
        {
          extends: true,
          test: {
            name: 'browser',
            include: ['tests/unit/**/*.test.ts'],
            exclude: [NODE_TESTS],
            browser: {
              enabled: true,
              headless: true,
              provider: playwright({ launchOptions: launchOptions() }),
              instances: [{ browser: 'chromium' }],
              viewport: { width: 1024, height: 768 },
              screenshotFailures: false,
              connectTimeout: 18 * PATIENCE_MS,
              commands: serverCommands,
            },
          },
        },
      ],
    },
  }),
);
