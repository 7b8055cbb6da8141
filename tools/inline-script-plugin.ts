import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build, type Plugin, type Rolldown } from 'vite';

const ROOT = fileURLToPath(new URL('..', import.meta.url));
const TAG = /(?<=<script) inline src="(.+?)">/;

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
        const [tag, path] = TAG.exec(page) ?? [];
        if (!tag) return page;
        const code = await bundle(path);
        return page.replace(tag, () => `>${code}`);
      },
    },
  };
}
