import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import manifest from './package.json' with { type: 'json' };
import { hostedClientPlugin } from './tools/hosted-client-plugin.ts';
import { inlineScriptPlugin } from './tools/inline-script-plugin.ts';
import { HOST } from './tools/one-origin.ts';
import { serverPlugin } from './tools/server-plugin.ts';
import { sharedChunks } from './tools/shared-chunks.ts';
import { templatePlugin } from './tools/template-plugin.ts';
import tsconfig from './tsconfig.json' with { type: 'json' };

const fromRoot = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The import roots (`qv/`, `platform/`, ...) are declared once, in tsconfig.json. */
const alias = Object.entries(tsconfig.compilerOptions.paths).map(([root, [folder]]) => ({
  find: new RegExp(`^${root.replace('*', '')}`),
  replacement: fromRoot(folder.replace('*', '')),
}));

/** Prebundled at the start. A library that Vite meets only later makes it reload the page, or a test halfway. */
const libraries = [
  ...Object.keys(manifest.dependencies).filter((name) => name !== '@noble/hashes'),
  ...['advancedFormat', 'dayOfYear', 'localizedFormat', 'utc', 'weekOfYear'].map((name) => `dayjs/plugin/${name}`),
  ...'de es fr it ja ko pt ru tr zh-cn zh-tw'.split(' ').map((name) => `dayjs/locale/${name}`),
  'es-toolkit/compat',
];

const port = Number(process.env.PORT ?? 5173);

export default defineConfig({
  // No fallback page: the app takes any HTML answer to an API request for a sign-in page.
  appType: 'mpa',
  // Servers that run side by side must not rewrite each other's prebundled dependencies.
  cacheDir: `node_modules/.vite/${port}`,
  resolve: { alias },
  optimizeDeps: { include: libraries, exclude: ['@noble/hashes'] },
  plugins: [templatePlugin(), inlineScriptPlugin(), serverPlugin(), hostedClientPlugin()],
  server: { host: HOST, port },
  worker: { format: 'es' },
  build: {
    sourcemap: true,
    target: 'es2023',
    chunkSizeWarningLimit: 700,
    rolldownOptions: {
      input: {
        index: fromRoot('index.html'),
        naClApp: fromRoot('chrome/client.html'),
        tour: fromRoot('tour/tabletSquareTour-crossPlatform.html'),
      },
      output: { codeSplitting: { groups: sharedChunks() } },
    },
  },
});
