import type { Thread } from 'qv/execution/thread';

/** Steps the started threads in rotation, for a part of each animation frame. It asks for no frames while idle. */
export class ThreadManager {
  private static instance?: ThreadManager;

  /** The frames per second that the page should keep up while threads run. */
  frameRate = 24;
  /** The milliseconds of each frame that are left to the rest of the page. */
  systemTime = 5;

  private readonly threads: Thread[] = [];
  private cursor = 0;
  private frameRequest?: number;

  static getInstance(): ThreadManager {
    ThreadManager.instance ??= new ThreadManager();
    return ThreadManager.instance;
  }

  register(thread: Thread): void {
    if (!this.threads.includes(thread)) this.threads.push(thread);
    this.requestFrame();
  }

  unregister(thread: Thread): void {
    const index = this.threads.indexOf(thread);
    if (index >= 0) this.threads.splice(index, 1);
    if (this.threads.length > 0 || this.frameRequest === undefined) return;
    cancelAnimationFrame(this.frameRequest);
    this.frameRequest = undefined;
  }

  private requestFrame(): void {
    if (this.threads.length > 0) this.frameRequest ??= requestAnimationFrame(() => this.tick());
  }

  private tick(): void {
    this.frameRequest = undefined;
    const deadline = performance.now() + 1000 / this.frameRate - this.systemTime;
    do {
      this.cursor = this.cursor + 1 < this.threads.length ? this.cursor + 1 : 0;
      this.stepThread(this.threads[this.cursor]);
    } while (this.threads.length > 0 && performance.now() < deadline);
    this.requestFrame();
  }

  private stepThread(thread: Thread): void {
    try {
      if (thread.step()) this.unregister(thread);
    } catch (error) {
      // One broken job must not stall the others.
      reportError(error);
      thread.cancel();
    }
  }
}
