import type { FileAnswer, FileRequest, FromWorker, ToWorker } from 'engine/worker-messages';
import type { Service } from 'host/bridge';
import { fileStore } from 'host/files/file-store';

interface PendingCall {
  resolve(reply: unknown): void;
  reject(error: Error): void;
}

/**
 * How long the engine may be silent while questions wait, once it has loaded: that takes as long as the network and the
 * device need. Its own limits keep every document well below this; a worker that is stuck all the same, or has died
 * without a word, is given up.
 */
const PATIENCE_SECONDS = 15;

/** Runs the document engine in a worker, which it starts on first use, and serves it the device's files. */
export class EngineWorker {
  private worker?: Worker;
  private isListening = false;
  private readonly pending = new Map<number, PendingCall>();
  private lastCall = 0;
  private clock?: number;
  private silentSeconds = 0;

  execute(action: unknown, args: unknown): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const call = ++this.lastCall;
      this.load().postMessage({ call, action, args } satisfies ToWorker);
      this.pending.set(call, { resolve, reject });
      if (this.pending.size === 1) this.listen();
    });
  }

  /** Starts the worker, unless it runs. A page calls it early, so that documents open once the network is gone. */
  load(): Worker {
    this.worker ??= this.start();
    return this.worker;
  }

  /** Ends the worker with all its reports, and fails the calls under way. The next call starts a new one. */
  stop(reason = 'it was shut down'): void {
    clearInterval(this.clock);
    this.worker?.terminate();
    this.worker = undefined;
    for (const { reject } of this.pending.values()) reject(new Error(`The document engine stopped: ${reason}`));
    this.pending.clear();
  }

  /** Starts to count the silence anew. Ticks are counted, not the time: a device may sleep while both sides wait. */
  private listen(): void {
    clearInterval(this.clock);
    this.silentSeconds = 0;
    if (!this.isListening || this.pending.size === 0) return;
    this.clock = window.setInterval(() => {
      if (++this.silentSeconds >= PATIENCE_SECONDS) this.stop(`it was silent for ${PATIENCE_SECONDS} seconds`);
    }, 1000);
  }

  private start(): Worker {
    this.isListening = false;
    const worker = new Worker(new URL('../engine/worker.ts', import.meta.url), { type: 'module', name: 'engine' });
    worker.onmessage = async ({ data }: MessageEvent<FromWorker>) => {
      if ('isListening' in data) {
        this.isListening = true;
        this.listen();
        return;
      }
      if ('path' in data) {
        // Now the engine waits for the page.
        clearInterval(this.clock);
        worker.postMessage(await serveFile(data));
        if (worker === this.worker) this.listen();
        return;
      }
      const call = this.pending.get(data.call);
      this.pending.delete(data.call);
      this.listen();
      if ('error' in data) call?.reject(new Error(data.error));
      else call?.resolve(data.reply);
    };
    worker.onerror = (event) => {
      // The callers hear of it; the page's crash handler need not.
      event.preventDefault();
      this.stop(event.message || 'it could not be loaded');
    };
    return worker;
  }
}

async function serveFile({ path, bytes }: FileRequest): Promise<FileAnswer> {
  try {
    if (!bytes) return { file: await fileStore.read(path) };
    await fileStore.write(path, new Blob([bytes]));
    return {};
  } catch (error) {
    return { fileError: error instanceof Error ? error.message : String(error) };
  }
}

/** The page's one engine. */
export const engine = new EngineWorker();

/** The service "OrlaniReport". */
export const orlaniReport: Service = { execute: (action, args) => engine.execute(action, args) };
