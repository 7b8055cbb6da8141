import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import tsconfig from './tsconfig.json' with { type: 'json' };

const fromRoot = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** The import roots (`qv/`, `platform/`, ...) are declared once, in tsconfig.json. */
const alias = Object.entries(tsconfig.compilerOptions.paths).map(([root, [folder]]) => ({
  find: new RegExp(`^${root.replace('*', '')}`),
  replacement: fromRoot(folder.replace('*', '')),
}));

const port = Number(process.env.PORT ?? 5173);

export default defineConfig({
  // No fallback page: the app takes any HTML answer to an API request for a sign-in page.
  appType: 'mpa',
  // Servers that run side by side must not rewrite each other's prebundled dependencies.
  cacheDir: `node_modules/.vite/${port}`,
  resolve: { alias },
  server: { host: '127.0.0.1', port },
  worker: { format: 'es' },
  build: { sourcemap: true, target: 'es2023' },
});
