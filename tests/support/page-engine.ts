// Lets journeys see what the app asks of the document engine.
import type { Page } from '@playwright/test';

export interface EngineMessage {
  /** The animation frame in which it was sent, counted from the start of the watch. */
  frame: number;
  /** The actions of a batch, or the one that travelled alone. */
  actions: { action: string; args: unknown[] }[];
}

/** Notes every message to the engine from now on. The answer reads the notes so far. */
export async function watchEngine(page: Page): Promise<() => Promise<EngineMessage[]>> {
  const log = await page.evaluateHandle(() => {
    const bridge = Object(window.orlaniNative?.bridge);
    const { exec } = bridge;
    const messages: EngineMessage[] = [];
    let frame = 0;
    const count = () => {
      frame++;
      requestAnimationFrame(count);
    };
    count();
    bridge.exec = (ok: unknown, fail: unknown, service: string, method: string, message: unknown[]) => {
      if (service === 'OrlaniReport') {
        const [action, args] = JSON.parse(JSON.stringify(message));
        messages.push({ frame, actions: action === 'batch' ? args : [{ action, args }] });
      }
      exec(ok, fail, service, method, message);
    };
    return messages;
  });
  return () => log.jsonValue();
}

/** As `watchEngine`, but answers only the actions, in their order. */
export async function watchActions(page: Page): Promise<() => Promise<EngineMessage['actions']>> {
  const messages = await watchEngine(page);
  return async () => (await messages()).flatMap(({ actions }) => actions);
}
