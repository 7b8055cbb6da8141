import { createHash } from 'node:crypto';
import { cpSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build, type Plugin, type ResolvedConfig } from 'vite';
import manifest from '../package.json' with { type: 'json' };
import type { Asset } from '../src/platform/offline-cache.ts';

const SOURCES = fileURLToPath(new URL('../src/', import.meta.url));
const SERVICE_WORKER = 'service-worker.js';

const PAGE = 'chrome/client.html';
/** A plain file server has the page only at its file's address. */
const PAGE_ADDRESSES: Asset = ['/chrome/client', `/${PAGE}`];
/**
 * What the client does without: source maps, the device's pages, the samples (the library keeps those that are wanted), and
 * string bundles that no browser asks for.
 */
const NOT_WANTED = /\.map$|^(index|open)\.html$|^(www\/)?samples\/|^i18n\/(kk|zz)/;
/** Files whose addresses change with their contents, and the client's page. */
const HAS_OWN_ADDRESS = /^(assets|chrome|release-\w+)\//;
/** What the client asks for. Its style sheets name their pictures from the root. */
const IS_CACHED = /^(assets|chrome|image|login|release-\w+)\//;
const BASE = /(?<=<base href=")[^"]*/;

function listFiles(outDir: string): string[] {
  return readdirSync(outDir, { recursive: true, encoding: 'utf8' })
    .map((file) => file.replaceAll(sep, '/'))
    .filter((file) => file !== SERVICE_WORKER && !NOT_WANTED.test(file) && statSync(join(outDir, file)).isFile())
    .sort();
}

function hashOf(outDir: string, files: readonly string[]): string {
  const hash = createHash('sha256');
  for (const file of files) hash.update(file).update(readFileSync(join(outDir, file)));
  return hash.digest('hex').slice(0, 12);
}

/**
 * Copies all files without a hash in their names into a folder that has one, and makes that the base of the hosted
 * client's page. So a page gets its own release's texts, be they stored or not, while another release serves other tabs.
 */
export function addReleaseFolder(outDir: string): void {
  const files = listFiles(outDir).filter((file) => !HAS_OWN_ADDRESS.test(file));
  const folder = `release-${hashOf(outDir, files)}`;
  for (const file of files) cpSync(join(outDir, file), join(outDir, folder, file));
  const page = join(outDir, PAGE);
  writeFileSync(page, readFileSync(page, 'utf8').replace(BASE, `/${folder}/`));
}

/** What the offline cache keeps of a build, and a version that changes with any byte of that. */
function describeRelease(outDir: string): { version: string; cache: Asset[] } {
  const files = listFiles(outDir).filter((file) => IS_CACHED.test(file));
  return {
    version: `${manifest.version}-${hashOf(outDir, files)}`,
    cache: files.map((file) => (file === PAGE ? PAGE_ADDRESSES : `/${file}`)),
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

/** Adds the hosted client's release folder and its service worker. */
export function hostedClientPlugin(): Plugin {
  let config: ResolvedConfig;
  return {
    name: 'hosted-client',
    configResolved(resolved) {
      config = resolved;
    },
    async writeBundle() {
      const outDir = resolve(config.root, config.build.outDir);
      addReleaseFolder(outDir);
      await writeServiceWorker(outDir);
    },
  };
}
