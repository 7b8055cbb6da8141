import { fileURLToPath } from 'node:url';
import { normalizePath, type Rolldown } from 'vite';

const fromRoot = (path: string) => normalizePath(fileURLToPath(new URL(`../${path}`, import.meta.url)));

const CLIENT = fromRoot('src/qv/veveravod/client/main.ts');
const LAUNCHER = fromRoot('chrome/client.html');
const TOUR = fromRoot('tour/tabletSquareTour-crossPlatform.html');

/** A module and all that it imports without `import()`. */
function importedBy(root: string, graph: Rolldown.ChunkingContext): Set<string> {
  const modules = new Set([root]);
  for (const id of modules) for (const imported of graph.getModuleInfo(id)?.importedIds ?? []) modules.add(imported);
  return modules;
}

/** The chunk of the modules that every one of the roots imports. */
function sharedBy(name: string, ...roots: string[]): Rolldown.CodeSplittingGroup {
  let imports: Set<string>[] | undefined;
  return {
    debugName: name,
    name(id, graph) {
      imports ??= roots.map((root) => importedBy(root, graph));
      return imports.every((modules) => modules.has(id)) ? name : null;
    },
  };
}

/**
 * The client in three chunks: what the launcher needs of it, what the tour needs besides, and the rest. Left to itself,
 * the bundler makes a small chunk for every combination of pages and views, and the first screen needs dozens.
 */
export function sharedChunks(): Rolldown.CodeSplittingGroup[] {
  return [sharedBy('site', CLIENT, LAUNCHER), sharedBy('framework', CLIENT, TOUR), sharedBy('main', CLIENT)];
}
