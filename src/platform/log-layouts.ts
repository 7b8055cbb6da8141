import { describeError, type LoggingEvent } from 'platform/logging';

/** Turns events into text, one by one or in batches. */
export interface Layout {
  /** Whether several events can be joined into one text. */
  readonly allowsBatching: boolean;
  /** Whether `format` leaves the event's error out, so that the appender has to add it. */
  readonly ignoresErrors: boolean;
  readonly batchHeader: string;
  readonly batchSeparator: string;
  readonly batchFooter: string;
  readonly contentType: string;
  format(event: LoggingEvent): string;
}

/** An event's text by a layout, with its error even when the layout has no place for it. */
export function formatEvent(layout: Layout, event: LoggingEvent): string {
  const text = layout.format(event);
  return layout.ignoresErrors && event.exception ? `${text}\n${describeError(event.exception)}` : text;
}

/** One line for people: "INFO qv.App - Started". */
export const plainLayout: Layout = {
  allowsBatching: true,
  ignoresErrors: true,
  batchHeader: '',
  batchSeparator: '\n',
  batchFooter: '',
  contentType: 'text/plain',
  format: ({ level, logger, messages }) => `${level.name} ${logger.name} - ${messages.map(String).join(' ')}`,
};

/** A JSON object for each event, and a JSON list for a batch. */
export class JsonLayout implements Layout {
  readonly allowsBatching = true;
  readonly ignoresErrors = false;
  readonly batchHeader = '[';
  readonly batchSeparator = ',';
  readonly batchFooter = ']';
  readonly contentType = 'application/json';
  private readonly customFields = new Map<string, string>();

  /** Adds a member to every event that is formatted from now on. */
  setCustomField(name: string, value: string): void {
    this.customFields.set(name, value);
  }

  format({ logger, timeStamp, level, messages, exception }: LoggingEvent): string {
    return JSON.stringify({
      logger: logger.name,
      timestamp: timeStamp,
      level: level.name,
      message: messages.map(String).join(' '),
      exception: exception && describeError(exception),
      ...Object.fromEntries(this.customFields),
    });
  }
}
