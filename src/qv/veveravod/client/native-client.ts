import { onShellEvent } from 'platform/native/events';
import { $ } from 'platform/page';
import { EventSource, type EventType } from 'qv/events/event-source';

const CONSTRUCTION_TOKEN = Symbol('NativeClient');

/** Where the native shell speaks first: it says when it is ready, and hands over the links that opened the app. */
export class NativeClient extends EventSource {
  static readonly EVENT_READY: EventType = 'READY';
  static readonly EVENT_INTENT: EventType<[link: string]> = 'INTENT';
  static readonly EVENT_TRIM_MEMORY: EventType = 'TRIM_MEMORY';

  private static instance?: NativeClient;

  private readonly readyCallbacks = $.Deferred<void>();
  private readonly readyDeferred = $.Deferred<void>();

  static getInstance(): NativeClient {
    NativeClient.instance ??= new NativeClient(CONSTRUCTION_TOKEN);
    return NativeClient.instance;
  }

  private constructor(token: symbol) {
    if (token !== CONSTRUCTION_TOKEN) {
      throw new Error('This class cannot be instantiated manually.  Use static getInstance()');
    }
    super();
    this.on(NativeClient.EVENT_READY, () => {
      this.off(NativeClient.EVENT_READY);
      this.readyCallbacks.resolve();
      this.readyDeferred.resolve();
    });
  }

  /** Runs the callback once the shell is ready, at once if it is. The promise resolves after all such callbacks. */
  ready(callback?: () => void): JQuery.Promise<void> {
    if (callback) this.readyCallbacks.done(callback);
    return this.readyDeferred.promise();
  }
}

onShellEvent((type, ...data) => NativeClient.getInstance().trigger(type, ...data));
