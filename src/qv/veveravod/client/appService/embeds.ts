// The two modules that the page of a packaged browser app embeds.
import { nextEvent } from 'platform/next-event';

/** The element of an embedded module. */
export interface EmbedElement extends HTMLElement {
  readyState?: number | string;
  postMessage(message: unknown): void;
}

declare global {
  interface Window {
    peliskModule?: EmbedElement | null;
    bridgeModule?: EmbedElement | null;
  }
}

/** Where a module is found in the page. */
export interface Embed {
  id: string;
  /** The element around it, which hears its "load", "message" and "crash" while capturing. */
  listenerId: string;
  /** The page global by which the bridge script reaches it. */
  global: 'peliskModule' | 'bridgeModule';
}

export const ENGINE_EMBED: Embed = { id: 'peliskId', listenerId: 'PeliskListener', global: 'peliskModule' };
export const BRIDGE_EMBED: Embed = { id: 'bridgeId', listenerId: 'BridgeListener', global: 'bridgeModule' };

const READY_STATE_DONE = 4;

const elementOf = (id: string) => document.querySelector<EmbedElement>(`#${id}`);

/** Whether the module with that element id runs. */
export function _moduleLoaded(id: string): boolean {
  return Number(elementOf(id)?.readyState) === READY_STATE_DONE;
}

/** Throws when the page has no such element. */
export function listenerOf({ listenerId }: Embed): HTMLElement {
  const listener = document.getElementById(listenerId);
  if (!listener) throw new Error(`The page has no element "${listenerId}".`);
  return listener;
}

/** Resolves once the module runs, and fails when it cannot be loaded. */
export async function whenLoaded(embed: Embed): Promise<void> {
  if (_moduleLoaded(embed.id)) return;
  const { type } = await Promise.race(['load', 'error'].map((type) => nextEvent(listenerOf(embed), type)));
  if (type === 'error') throw new Error(`The module "${embed.id}" could not be loaded.`);
}

/** Sets both page globals. */
export function publishEmbeds(): void {
  for (const { id, global } of [ENGINE_EMBED, BRIDGE_EMBED]) window[global] = elementOf(id);
}
