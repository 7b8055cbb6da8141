import type { FileAnswer, FileRequest, FromWorker, ToWorker } from 'engine/worker-messages';
import type { Service } from 'host/bridge';
import { fileStore } from 'host/files/file-store';

interface PendingCall {
  resolve(reply: unknown): void;
  reject(error: Error): void;
}

/** Runs the document engine in a worker, which it starts on first use, and serves it the device's files. */
export class EngineWorker {
  private worker?: Worker;
  private readonly pending = new Map<number, PendingCall>();
  private lastCall = 0;

  execute(action: unknown, args: unknown): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const call = ++this.lastCall;
      this.load().postMessage({ call, action, args } satisfies ToWorker);
      this.pending.set(call, { resolve, reject });
    });
  }

  /** Starts the worker, unless it runs. A page calls it early, so that documents open once the network is gone. */
  load(): Worker {
    this.worker ??= this.start();
    return this.worker;
  }

  /** Ends the worker with all its reports, and fails the calls under way. The next call starts a new one. */
  stop(reason = 'it was shut down'): void {
    this.worker?.terminate();
    this.worker = undefined;
    for (const { reject } of this.pending.values()) reject(new Error(`The document engine stopped: ${reason}`));
    this.pending.clear();
  }

  private start(): Worker {
    const worker = new Worker(new URL('../engine/worker.ts', import.meta.url), { type: 'module', name: 'engine' });
    worker.onmessage = async ({ data }: MessageEvent<FromWorker>) => {
      if ('path' in data) return worker.postMessage(await serveFile(data));
      const call = this.pending.get(data.call);
      this.pending.delete(data.call);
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
