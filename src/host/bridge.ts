import type { NativeBridge } from 'platform/native/plugins';

/**
 * A native service: its actions by name. An action gets the call's arguments, which it must check, and returns the
 * answer or a promise of it. What it throws goes to the caller's failure callback; of an error, only the message.
 */
export type Service = Readonly<Record<string, (...args: unknown[]) => unknown>>;

export type ServiceTable = Readonly<Record<string, Service>>;

function throughJSON<T>(value: T): T | undefined {
  const text: string | undefined = JSON.stringify(value);
  return text === undefined ? undefined : JSON.parse(text);
}

/** A bridge that is answered inside the page. Actions start in the order of the calls, with copies of the arguments. */
export function createBridge(services: ServiceTable, exitApp: () => void): NativeBridge {
  async function run(service: string, action: string, args: readonly unknown[]): Promise<unknown> {
    const actions = Object.hasOwn(services, service) ? services[service] : undefined;
    if (!actions) throw new Error(`Unknown service: ${service}`);
    const perform = Object.hasOwn(actions, action) ? actions[action] : undefined;
    if (!perform) throw new Error(`Unknown action of ${service}: ${action}`);
    return throughJSON(await perform.apply(actions, throughJSON([...args]) ?? []));
  }

  return {
    exec(success, failure, service, action, args) {
      run(service, action, args).then(success, (reason) => failure(reason instanceof Error ? reason.message : reason));
    },
    exitApp,
  };
}
