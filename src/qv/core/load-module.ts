// Apart from the registry, which workers use too: their bundles must not reach the controls.
import { Modules } from 'qv/core/modules';

/** The main export of a known module or of any control (`qv/ui/...`), which is fetched when needed. */
export async function loadModule(id: string): Promise<unknown> {
  if (!Modules.has(id)) {
    const { controls } = await import('qv/core/control-catalog');
    const exports = controls.get(id);
    if (!exports) throw new Error(`There is no module '${id}'.`);
    Modules.defineExports(id, exports);
  }
  return Modules.get(id);
}
