import { JsonLayout, type Layout, plainLayout } from 'platform/log-layouts';
import { Appender, type Level, type LoggingEvent } from 'platform/logging';
import { setProperties } from 'platform/set-properties';

const CONSOLE_METHODS: Record<Level['name'], 'debug' | 'info' | 'warn' | 'error'> = {
  TRACE: 'debug',
  DEBUG: 'debug',
  INFO: 'info',
  WARN: 'warn',
  ERROR: 'error',
  FATAL: 'error',
};

/** Writes to the browser's console, where objects can be inspected. */
export class BrowserConsoleAppender extends Appender {
  append({ level, messages }: LoggingEvent): void {
    console[CONSOLE_METHODS[level.name]](...messages);
  }
}

const PANEL_STYLE =
  'box-sizing:border-box;height:100%;margin:0;padding:8px;overflow:auto;background:Canvas;color:CanvasText';

function createPanel(owner: Document): HTMLElement {
  const panel = owner.createElement('pre');
  panel.style.cssText = PANEL_STYLE;
  panel.role = 'log';
  return panel;
}

/** Shows events in the page: in the given container, or in a strip along the bottom. */
export class InPageAppender extends Appender {
  layout: Layout = plainLayout;
  private readonly panel = createPanel(document);

  constructor(readonly container?: HTMLElement) {
    super();
    if (!container) this.panel.style.cssText += ';position:fixed;inset:auto 0 0;height:240px;z-index:2147483647';
    (container ?? document.body).append(this.panel);
  }

  append(event: LoggingEvent): void {
    this.panel.append(`${this.layout.format(event)}\n`);
    this.panel.scrollTop = this.panel.scrollHeight;
  }

  override destroy(): void {
    (this.container ?? this.panel).remove();
  }
}

/** Shows events in a window of their own, the newest at the top. While pop-ups are blocked, events are lost. */
export class PopUpAppender extends Appender {
  layout: Layout = plainLayout;
  private popUp?: { window: Window; panel: HTMLElement };

  append(event: LoggingEvent): void {
    if (!this.popUp || this.popUp.window.closed) this.open();
    this.popUp?.panel.prepend(`${this.layout.format(event)}\n`);
    this.popUp?.window.focus();
  }

  override destroy(): void {
    this.popUp?.window.close();
  }

  private open(): void {
    const opened = window.open('', '_blank', 'width=720,height=480');
    this.popUp = opened
      ? { window: opened, panel: opened.document.body.appendChild(createPanel(opened.document)) }
      : undefined;
  }
}

export interface BatchOptions {
  /** Send at intervals, rather than whenever `batchSize` events wait. */
  timed: boolean;
  timerInterval: number;
  batchSize: number;
  /** Send a batch only when the one before it is through. */
  waitForResponse: boolean;
  sendAllOnUnload: boolean;
}

const DEFAULT_OPTIONS: Readonly<BatchOptions> = {
  timed: false,
  timerInterval: 1000,
  batchSize: 1,
  waitForResponse: false,
  sendAllOnUnload: false,
};

function readOption(value: unknown, fallback: boolean | number): boolean | number {
  if (value === undefined) return fallback;
  if (typeof fallback === 'boolean') return Boolean(value);
  const whole = Number.parseInt(String(value), 10);
  if (Number.isNaN(whole)) console.warn(`Invalid int param ${value}`);
  return Number.isNaN(whole) ? fallback : whole;
}

/** The last `size` entries travel together, and each earlier one alone. */
function toBatches<T>(entries: readonly T[], size: number): T[][] {
  const lastStart = Math.max(0, entries.length - size);
  const batches = [...entries.slice(0, lastStart).map((entry) => [entry]), entries.slice(lastStart)];
  return batches.filter((batch) => batch.length > 0);
}

/** Queues events and hands them over as the texts of batches. It starts with its first event. */
export abstract class BatchingAppender extends Appender {
  layout: Layout = new JsonLayout();
  private readonly options = { ...DEFAULT_OPTIONS };
  private readonly waiting: LoggingEvent[] = [];
  private started = false;
  private timer?: number;
  private inFlight?: Promise<unknown>;

  /** Options can be set only before the first event. */
  setOption(name: keyof BatchOptions, value: unknown): void {
    if (this.started) {
      throw new Error(
        `AjaxAppender: configuration option '${name}' may not be set after the appender has been initialized`,
      );
    }
    setProperties(this.options, { [name]: readOption(value, DEFAULT_OPTIONS[name]) });
  }

  append(event: LoggingEvent): void {
    if (!this.started) this.start();
    this.waiting.push(event);
    if (!this.options.timed && this.waiting.length >= this.batchSize) this.sendAll();
  }

  /** Sends what waits, and tells whether there was anything. */
  sendAll(): boolean {
    const { batchHeader, batchSeparator, batchFooter } = this.layout;
    const batches = toBatches(this.waiting.splice(0), this.batchSize);
    for (const batch of batches) {
      const text = batchHeader + batch.map((event) => this.layout.format(event)).join(batchSeparator) + batchFooter;
      const mustWait = this.options.waitForResponse && this.inFlight;
      this.inFlight = mustWait ? mustWait.then(() => this.send(text)) : this.send(text);
    }
    return batches.length > 0;
  }

  override destroy(): void {
    clearInterval(this.timer);
    this.sendAll();
  }

  /** Returns a promise, which never rejects, when there is a response to wait for. */
  protected abstract send(text: string): Promise<unknown> | undefined;

  private get batchSize(): number {
    return this.layout.allowsBatching ? this.options.batchSize : 1;
  }

  private start(): void {
    this.started = true;
    if (this.options.timed) this.timer = window.setInterval(() => this.sendAll(), this.options.timerInterval);
    if (!this.options.sendAllOnUnload) return;
    const earlierHook = window.onbeforeunload;
    window.onbeforeunload = (event) => {
      const earlierAnswer = earlierHook?.call(window, event);
      return this.sendAll() ? 'Sending log messages' : earlierAnswer;
    };
  }
}

/** Posts batches to an address. */
export class AjaxAppender extends BatchingAppender {
  constructor(private readonly url: string) {
    super();
  }

  protected send(body: string): Promise<unknown> {
    return fetch(this.url, { method: 'POST', headers: { 'Content-Type': this.layout.contentType }, body }).catch(
      // Logging this failure would only cause another.
      (error) => console.warn(`Log events could not be sent to ${this.url}.`, error),
    );
  }
}
