import type { NativeBridge } from 'platform/native/plugins';
import { BRIDGE_EMBED, type Embed, ENGINE_EMBED, listenerOf, whenLoaded } from 'qv/veveravod/client/appService/embeds';

/** What an embedded module answers to the message `{ call, service, action, args }`. */
type Answer = { call: number; reply?: unknown; error?: string };

/** A bridge that sends the engine's calls to the engine's embed and all others to the bridge's, once that has loaded. */
export function createEmbedBridge(): NativeBridge {
  const pending = new Map<number, (answer: Answer) => void>();
  let lastCall = 0;

  function onMessage(event: Event): void {
    if (!(event instanceof MessageEvent)) return;
    pending.get(event.data.call)?.(event.data);
    pending.delete(event.data.call);
  }

  async function post(embed: Embed, message: object): Promise<void> {
    await whenLoaded(embed);
    window[embed.global]?.postMessage(message);
  }

  for (const embed of [ENGINE_EMBED, BRIDGE_EMBED]) listenerOf(embed).addEventListener('message', onMessage, true);

  return {
    exec(success, failure, service, action, args) {
      const call = ++lastCall;
      pending.set(call, ({ reply, error }) => (error === undefined ? success(reply) : failure(error)));
      post(service === 'OrlaniReport' ? ENGINE_EMBED : BRIDGE_EMBED, { call, service, action, args }).catch(failure);
    },
    exitApp: () => window.close(),
  };
}
