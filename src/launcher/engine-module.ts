// How the engine script and the browser's bridge script find each other, whichever runs first.
import { nextEvent } from 'platform/next-event';

/** The running document engine. */
export interface EngineModule {
  execute(action: unknown, args: unknown): Promise<unknown>;
}

const PUBLISHED = 'engineModulePublished';

const page: Window & { Module?: EngineModule } = window;

/** Makes the engine the page's `Module`. */
export function publishEngine(engine: EngineModule): void {
  page.Module = engine;
  document.dispatchEvent(new Event(PUBLISHED));
}

/** The page's `Module`, as soon as there is one. */
export async function whenEngineRuns(): Promise<EngineModule> {
  while (!page.Module) await nextEvent(document, PUBLISHED);
  return page.Module;
}
