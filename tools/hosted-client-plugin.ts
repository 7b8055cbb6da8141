import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, statSync } from 'node:fs';
import { join, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build, type Plugin, type ResolvedConfig } from 'vite';
import manifest from '../package.json' with { type: 'json' };
import type { Asset } from '../src/platform/offline-cache.ts';

const SOURCES = fileURLToPath(new URL('../src/', import.meta.url));
const ENGINE_SCRIPT = { fileName: 'orlani.js', id: join(SOURCES, 'launcher/engine-script.ts') };
const SERVICE_WORKER = 'service-worker.js';

/** The pages that are asked for by another address than their file's. A plain file server has the client's only there. */
const PAGES: Record<string, Asset> = {
  'index.html': '/',
  'chrome/client.html': ['/chrome/client', '/chrome/client.html'],
};
/** Source maps, the samples (the library keeps those that are wanted), and string bundles that no browser asks for. */
const NOT_CACHED = /\.map$|^(www\/)?samples\/|^i18n\/(kk|zz)/;

/** What the offline cache keeps of a build, and a version that changes with any byte of that. */
export function describeRelease(outDir: string): { version: string; cache: Asset[] } {
  const files = readdirSync(outDir, { recursive: true, encoding: 'utf8' })
    .map((file) => file.replaceAll(sep, '/'))
    .filter((file) => file !== SERVICE_WORKER && !NOT_CACHED.test(file) && statSync(join(outDir, file)).isFile())
    .sort();
  const hash = createHash('sha256');
  for (const file of files) hash.update(file).update(readFileSync(join(outDir, file)));
  return {
    version: `${manifest.version}-${hash.digest('hex').slice(0, 12)}`,
    cache: files.map((file) => PAGES[file] ?? `/${file}`),
  };
}

/** Writes the service worker of a finished build into its folder. */
export async function writeServiceWorker(outDir: string): Promise<void> {
  const { version, cache } = describeRelease(outDir);
  await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { alias: { platform: join(SOURCES, 'platform') } },
    define: { APP_VERSION: JSON.stringify(version), APP_ASSETS: JSON.stringify(cache) },
    build: {
      outDir,
      emptyOutDir: false,
      rolldownOptions: {
        input: join(SOURCES, 'qv/workers/service-worker.ts'),
        output: { format: 'iife', entryFileNames: SERVICE_WORKER },
      },
    },
  });
}

/** Adds the two scripts that the hosted client asks for by fixed names: the engine's and the service worker. */
export function hostedClientPlugin(): Plugin {
  let config: ResolvedConfig;
  return {
    name: 'hosted-client',
    configResolved(resolved) {
      config = resolved;
    },
    resolveId: (id) => (id === `/${ENGINE_SCRIPT.fileName}` ? ENGINE_SCRIPT.id : undefined),
    buildStart() {
      if (config.command === 'build') this.emitFile({ type: 'chunk', ...ENGINE_SCRIPT });
    },
    writeBundle: () => writeServiceWorker(resolve(config.root, config.build.outDir)),
  };
}
