import { toModuleId } from 'platform/module-id';
import { Modules } from 'qv/core/modules';

type Package = Record<string, unknown>;

/**
 * Publishes a value under a dotted class path ("qv.ui.Alert") on the global object, creating the packages on the way.
 * From then on markup can name it. Without a value it only makes sure that the path exists.
 */
export function register(classPath: string, value?: unknown): void {
  if (value) Modules.define(toModuleId(classPath), value);
  const segments = classPath.split('.');
  let owner: Package = globalThis;
  for (const [index, segment] of segments.entries()) {
    if (value && index === segments.length - 1) owner[segment] = value;
    owner[segment] ??= {};
    owner = owner[segment] as Package;
  }
}

register('qv.utils.register', register);
