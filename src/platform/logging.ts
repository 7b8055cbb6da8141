/** A severity. Levels compare by `level`, the higher the graver. */
export interface Level {
  readonly name: 'TRACE' | 'DEBUG' | 'INFO' | 'WARN' | 'ERROR' | 'FATAL';
  readonly level: number;
}

export const Level = {
  TRACE: { name: 'TRACE', level: 10000 },
  DEBUG: { name: 'DEBUG', level: 20000 },
  INFO: { name: 'INFO', level: 30000 },
  WARN: { name: 'WARN', level: 40000 },
  ERROR: { name: 'ERROR', level: 50000 },
  FATAL: { name: 'FATAL', level: 60000 },
} as const satisfies Record<Level['name'], Level>;

/** One call of a logger. */
export interface LoggingEvent {
  readonly logger: Logger;
  readonly level: Level;
  /** Milliseconds since 1970. */
  readonly timeStamp: number;
  readonly messages: readonly unknown[];
}

/** A destination of logging events. */
export abstract class Appender {
  threshold: Level = Level.TRACE;

  /** Receives each event that reaches the threshold. */
  abstract append(event: LoggingEvent): void;

  /** Releases timers and page elements. Called when the appender's logger is destroyed. */
  destroy(): void {}
}

const DEFAULT_LEVEL = Level.DEBUG;
/** What may be told of a failure that is a record: a server's answer, an event, or a plain object. */
const TELLING_MEMBERS = ['name', 'message', 'type', 'status', 'error', 'target'];
const ADDRESS_WITH_QUERY = /(\w:\/\/[^\s?#]+)[?#]\S+/g;
const loggers = new Map<string, Logger>();

/** A named source of events, which also reach the appenders of its ancestors: "qv.api" writes to "qv". */
export class Logger {
  /** The least level that is logged. Without one, the nearest ancestor's holds. */
  level?: Level;
  private readonly destinations = new Set<Appender>();

  constructor(
    readonly name: string,
    private readonly parent?: Logger,
  ) {}

  get effectiveLevel(): Level {
    return this.level ?? this.parent?.effectiveLevel ?? DEFAULT_LEVEL;
  }

  addAppender(appender: Appender): void {
    this.destinations.add(appender);
  }

  trace(...messages: unknown[]): void {
    this.log(Level.TRACE, messages);
  }

  debug(...messages: unknown[]): void {
    this.log(Level.DEBUG, messages);
  }

  info(...messages: unknown[]): void {
    this.log(Level.INFO, messages);
  }

  warn(...messages: unknown[]): void {
    this.log(Level.WARN, messages);
  }

  error(...messages: unknown[]): void {
    this.log(Level.ERROR, messages);
  }

  fatal(...messages: unknown[]): void {
    this.log(Level.FATAL, messages);
  }

  /** What follows the first message are reasons, which join it: the developer log keeps one message of an event. */
  log(level: Level, [message, ...reasons]: readonly unknown[]): void {
    if (level.level < this.effectiveLevel.level) return;
    const text = reasons.length > 0 ? [message, ...reasons.map(describeError)].join(': ') : message;
    this.deliver({ logger: this, level, timeStamp: Date.now(), messages: [text] });
  }

  /** Destroys the appenders and forgets the level. The logger keeps its place, since its children write through it. */
  destroy(): void {
    for (const appender of this.destinations) appender.destroy();
    this.destinations.clear();
    this.level = undefined;
  }

  private deliver(event: LoggingEvent): void {
    for (const appender of this.destinations) {
      if (event.level.level < appender.threshold.level) continue;
      try {
        appender.append(event);
      } catch (error) {
        // Writing a log line must never break the code that wrote it.
        console.error('A log appender failed.', error);
      }
    }
    this.parent?.deliver(event);
  }
}

/**
 * The reason of any failure, for the log: of an error, its message, stack and cause. Secrets stay out: those in the
 * queries of addresses, and whatever else a server's answer holds.
 */
export function describeError(error: unknown): string {
  if (error == null) return 'no reason given';
  const text = String(error);
  if (text.startsWith('[object ')) return JSON.stringify(error, TELLING_MEMBERS);
  const summary = text.replace(ADDRESS_WITH_QUERY, '$1');
  if (!(error instanceof Error)) return summary;
  const { stack = '', cause } = error;
  // Not every browser begins the stack with the message.
  const trace = stack.startsWith(text) ? stack.slice(text.length) : stack && `\n${stack}`;
  return `${summary}${trace}${cause === undefined ? '' : `\nCaused by ${describeError(cause)}`}`;
}

/** The one logger of a dotted name, such as "qv.library.DownloadManager". */
export function getLogger(name: string): Logger {
  let logger = loggers.get(name);
  if (!logger) {
    const dot = name.lastIndexOf('.');
    logger = new Logger(name, dot < 0 ? undefined : getLogger(name.slice(0, dot)));
    loggers.set(name, logger);
  }
  return logger;
}
