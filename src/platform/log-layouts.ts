import type { LoggingEvent } from 'platform/logging';

/** Turns events into text, one by one or in batches. */
export interface Layout {
  /** Whether several events can be joined into one text. */
  readonly allowsBatching: boolean;
  readonly batchHeader: string;
  readonly batchSeparator: string;
  readonly batchFooter: string;
  readonly contentType: string;
  format(event: LoggingEvent): string;
}

/** One line for people: "INFO qv.App - Started". */
export const plainLayout: Layout = {
  allowsBatching: true,
  batchHeader: '',
  batchSeparator: '\n',
  batchFooter: '',
  contentType: 'text/plain',
  format: ({ level, logger, messages }) => `${level.name} ${logger.name} - ${messages.map(String).join(' ')}`,
};

/** A JSON object for each event, and a JSON list for a batch. */
export class JsonLayout implements Layout {
  readonly allowsBatching = true;
  readonly batchHeader = '[';
  readonly batchSeparator = ',';
  readonly batchFooter = ']';
  readonly contentType = 'application/json';
  private readonly customFields = new Map<string, string>();

  /** Adds a member to every event that is formatted from now on. */
  setCustomField(name: string, value: string): void {
    this.customFields.set(name, value);
  }

  format({ logger, timeStamp, level, messages }: LoggingEvent): string {
    return JSON.stringify({
      logger: logger.name,
      timestamp: timeStamp,
      level: level.name,
      message: messages.map(String).join(' '),
      ...Object.fromEntries(this.customFields),
    });
  }
}
