import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build, type Plugin, type Rolldown } from 'vite';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const TAGS = /(?<=<script) inline src="(.+?)">/g;

/** A module with all that it imports, as one classic script. */
async function bundle(path: string): Promise<string> {
  const { output } = (await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { alias: { platform: join(ROOT, 'src/platform'), qv: join(ROOT, 'src/qv') } },
    build: { write: false, rolldownOptions: { input: join(ROOT, path), output: { format: 'iife' } } },
  })) as Rolldown.RolldownOutput;
  return output[0].code.trim();
}

/** Writes the script of a page's `<script inline src="...">` into the page, for what must not need another request. */
export function inlineScriptPlugin(): Plugin {
  return {
    name: 'orlani:inline-scripts',
    transformIndexHtml: {
      order: 'pre',
      async handler(page) {
        let result = page;
        for (const [tag, path] of page.matchAll(TAGS)) {
          const code = await bundle(path);
          result = result.replace(tag, () => `>${code}`);
        }
        return result;
      },
    },
  };
}
