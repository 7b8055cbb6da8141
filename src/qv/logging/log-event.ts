import { describeError, type LoggingEvent } from 'platform/logging';

/** An event as the developer log stores it. */
export class LogEvent {
  constructor(
    /** The level's number. */
    public level = 0,
    public time = 0,
    public message: unknown = '-',
    /** The logger's name. */
    public category = '',
  ) {}

  static fromLoggingEvent({ level, timeStamp, messages, logger }: Partial<LoggingEvent>): LogEvent {
    const message = messages?.[0];
    // The JSON of an error is empty.
    return new LogEvent(
      level?.level,
      timeStamp,
      message instanceof Error ? describeError(message) : message,
      logger?.name,
    );
  }
}
