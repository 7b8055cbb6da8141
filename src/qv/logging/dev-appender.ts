import { deviceStorage } from 'platform/device-storage';
import { Appender, type LoggingEvent } from 'platform/logging';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { LogEvent } from 'qv/logging/log-event';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';

const CAPACITY = 2000;
const UNSTRINGIFIABLE = 'Unstringifiable LogEvent';

type Entry = LoggingEvent | LogEvent;

function stringify(entry: Entry): string {
  const record = 'timeStamp' in entry ? LogEvent.fromLoggingEvent(entry) : entry;
  try {
    return JSON.stringify(record);
  } catch {
    console.error(UNSTRINGIFIABLE, record);
    return JSON.stringify({ ...record, message: UNSTRINGIFIABLE });
  }
}

function readStored(): LogEvent[] {
  try {
    const stored: unknown = JSON.parse(deviceStorage.getItem(DevAppender.LOCAL_STORAGE_KEY) ?? '');
    return Array.isArray(stored) ? stored.filter((record) => record instanceof Object) : [];
  } catch {
    return [];
  }
}

/** The developer log: the latest events, kept across restarts while the option `persistentLogging` is on. */
export class DevAppender extends Appender {
  static readonly LOCAL_STORAGE_KEY = 'OrlaniDeveloperLog';
  private static instance?: DevAppender;

  /** Oldest first. Those of earlier runs are stored records. */
  events: Entry[] = [];
  private persistent = false;
  /** The whole log is stored after every event, so each is turned into text only once. */
  private readonly texts = new WeakMap<Entry, string>();

  constructor(private readonly options = DeveloperOptions.getInstance()) {
    super();
    options.on(PropertyChangeEvent.PROPERTY_CHANGE, this.followOptions, this);
    if (options.persistentLogging) this.events = readStored();
    this.followOptions();
  }

  static getInstance(): DevAppender {
    DevAppender.instance ??= new DevAppender();
    return DevAppender.instance;
  }

  get persistentLogging(): boolean {
    return this.persistent;
  }

  /** Turning it off also empties the log. */
  set persistentLogging(value: boolean) {
    if (value === this.persistent) return;
    this.persistent = value;
    if (value) this.store(this.toJSON());
    else this.clear();
  }

  clear(): void {
    this.events = [];
    this.store('');
  }

  append(event: LoggingEvent): void {
    this.events.push(event);
    this.events.splice(0, this.events.length - CAPACITY);
    if (this.persistent) this.store(this.toJSON());
  }

  /** The log as a JSON list, with one record to a line. */
  toJSON(): string {
    const lines = this.events.map((entry) => this.textOf(entry));
    return lines.length > 0 ? `[\n\n${lines.join(',\n')}\n]` : '[\n]';
  }

  override destroy(): void {
    this.options.off(PropertyChangeEvent.PROPERTY_CHANGE, this.followOptions, this);
  }

  private followOptions(): void {
    this.persistentLogging = this.options.persistentLogging;
  }

  private textOf(entry: Entry): string {
    const text = this.texts.get(entry) ?? stringify(entry);
    this.texts.set(entry, text);
    return text;
  }

  private store(text: string): void {
    deviceStorage.setItem(DevAppender.LOCAL_STORAGE_KEY, text);
  }
}
