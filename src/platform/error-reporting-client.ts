/** What the page hands over: the thrown value, or a record of the page's error hook, and its circumstances. */
export interface Notice {
  error: unknown;
  params?: object;
  environment?: object;
}

/** A notice as filters and reporters see it, and as it is posted. */
export interface Report {
  errors: { type?: string; message: string; backtrace?: string }[];
  context: { environment?: string; userAgent: string };
  params?: object;
  environment?: object;
}

export interface ClientSettings {
  /** The address that reports are posted to. */
  destination: string;
  projectId?: string;
  projectKey?: string;
  environmentName?: string;
}

/** Answers whether a report may leave the page. */
export type Filter = (report: Report) => boolean;
export type Reporter = (report: Report) => void;

function describe(error: unknown): Report['errors'][number] {
  if (typeof error !== 'object' || error === null) return { message: String(error) };
  const text = (member: string) => Reflect.get(error, member)?.toString();
  const place = text('fileName') && `${text('fileName')}:${text('lineNumber')}:${text('columnNumber')}`;
  return { type: text('name'), message: text('message') ?? '', backtrace: text('stack') ?? place };
}

/** Posts error reports to a collecting service as JSON. */
export class ErrorReportingClient {
  readonly consoleReporter: Reporter = ({ errors: [error] }) => console.error(error.message, error.backtrace);
  private readonly filters: Filter[] = [];
  private readonly reporters: Reporter[] = [(report) => void this.post(report)];

  constructor(private readonly settings: ClientSettings) {}

  addFilter(filter: Filter): void {
    this.filters.push(filter);
  }

  addReporter(reporter: Reporter): void {
    this.reporters.push(reporter);
  }

  push({ error, params, environment }: Notice): void {
    // The page's address is left out: sign-in links carry tokens.
    const context = { environment: this.settings.environmentName, userAgent: navigator.userAgent };
    const report = { errors: [describe(error)], context, params, environment };
    if (!this.filters.every((filter) => filter(report))) return;
    for (const reporter of this.reporters) reporter(report);
  }

  private async post(report: Report): Promise<void> {
    const { destination, projectId, projectKey } = this.settings;
    try {
      await fetch(destination, {
        method: 'POST',
        credentials: 'omit',
        headers: { 'Content-Type': 'application/json', ...(projectKey && { Authorization: `Bearer ${projectKey}` }) },
        body: JSON.stringify({ projectId, ...report }),
      });
    } catch (error) {
      console.warn('An error report could not be sent.', error);
    }
  }
}
