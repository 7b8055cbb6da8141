import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { normalizePath, type Plugin } from 'vite';
import { scanTemplate } from '../src/platform/template-scan.ts';

const FOLDER = normalizePath(fileURLToPath(new URL('../src/templates/', import.meta.url)));
const NAME_PREFIX = 'QV_TEMPLATES/';
const ENDING = '.html';
// The id has no ".html" at its end, or Vite would take the template for a page.
const ID_PREFIX = '\0template:';

function moduleSource(path: string, text: string): string {
  const { templates, classes } = scanTemplate(text);
  const quote = JSON.stringify;
  return [
    "import { Modules } from 'qv/core/modules';",
    "import { defineTemplate } from 'qv/core/template';",
    ...templates
      .filter((name) => name.startsWith(NAME_PREFIX))
      .map((name) => `import ${quote(`templates/${name.slice(NAME_PREFIX.length)}${ENDING}`)};`),
    ...classes.map(
      (id, i) => `import * as class${i} from ${quote(id)}; Modules.defineExports(${quote(id)}, class${i});`,
    ),
    `export default defineTemplate(${quote(NAME_PREFIX + path)}, ${quote(text)});`,
  ].join('\n');
}

/** Turns each file of src/templates into a module that imports what the template needs and exports its render function. */
export function templatePlugin(): Plugin {
  return {
    name: 'orlani:templates',
    enforce: 'pre',
    async resolveId(source, importer) {
      if (!source.endsWith(ENDING)) return null;
      const file = (await this.resolve(source, importer))?.id;
      return file?.startsWith(FOLDER) ? ID_PREFIX + file.slice(FOLDER.length, -ENDING.length) : null;
    },
    async load(id) {
      if (!id.startsWith(ID_PREFIX)) return null;
      const path = id.slice(ID_PREFIX.length);
      const file = FOLDER + path + ENDING;
      this.addWatchFile(file);
      // Trimming also drops a byte-order mark, and keeps blank text nodes from around the rendered element.
      return moduleSource(path, (await readFile(file, 'utf8')).trim());
    },
    hotUpdate({ file }) {
      if (!file.startsWith(FOLDER)) return;
      const module = this.environment.moduleGraph.getModuleById(ID_PREFIX + file.slice(FOLDER.length, -ENDING.length));
      return module ? [module] : [];
    },
  };
}
