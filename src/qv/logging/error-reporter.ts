// Importing this module puts a guard around every handler and callback of the page library, and reports the exceptions
// that no promise of either kind passes on to anybody. A start page does so first.
import { debounce } from 'es-toolkit';
import type { ErrorReportingClient, Filter, Notice } from 'platform/error-reporting-client';
import { describeError, getLogger } from 'platform/logging';
import { type Callback, guardCallbacks } from 'platform/page-guard';
import { watchDeferreds } from 'platform/unheard-failures';
import { Environment } from 'qv/environment/environment';
import { cutCopy } from 'qv/logging/cut-copy';

declare global {
  var errorReporter: typeof ErrorReporter | undefined;
  /** A host page's own logger, whose fields are added to every notice. */
  var GlobalClientLogger: { createCustomFields(): { properties: object } } | undefined;
}

const PRODUCTION = 'prod1';
const BURST_MS = 5000;
const MINUTE_MS = 60_000;

const logger = getLogger('qv.logging.ErrorReporter');

/** Set once the client has loaded. */
let notify: ((notice: Notice) => void) | undefined;

/** A host page names the project and the environment on an element. */
function pageSettings(): DOMStringMap {
  return document.querySelector<HTMLElement>('[data-airbrake-project-id]')?.dataset ?? {};
}

/** Lets a message that contains one of the texts through once in a while, and any other always. */
function throttled(texts: readonly string[], quietMs: number): Filter {
  let lastLetThrough = Number.NEGATIVE_INFINITY;
  return ({ errors: [{ message }] }) => {
    if (!texts.some((text) => message.includes(text))) return true;
    if (Date.now() - lastLetThrough < quietMs) return false;
    lastLetThrough = Date.now();
    return true;
  };
}

function createFilters(): Filter[] {
  return [
    throttled(["(evaluating 'r.dataRange=i.dataRange')", 'this._view.get_model'], 10 * MINUTE_MS),
    throttled(['Error: Item is already in the collection'], 5 * MINUTE_MS),
    ({ errors: [{ message }] }) => message.trim() !== 'Error:' && message !== 'Script error.',
    ({ errors: [{ message }] }) => !message.includes("Cannot read property 'get_selection' of null"),
  ];
}

/** The arguments of the failing call stay out of the notice: a sign-in alert's callback is given the password. */
function report(error: unknown): void {
  if (error instanceof Object && '_isHandledError' in error && error._isHandledError) return;
  logger.error(describeError(error));
  if (!notify) {
    console.error(error);
    return;
  }
  const notice: Notice = { error, environment: globalThis.GlobalClientLogger?.createCustomFields().properties };
  notify(pageSettings().airbrakeEnvironmentName === PRODUCTION ? (cutCopy(notice) as Notice) : notice);
}

/** Reports an exception that nobody dealt with. Any other failure, such as a server's refusal, is an ordinary answer. */
function reportUnheard(failure: unknown): void {
  if (failure instanceof Error && failure.name !== 'AbortError') report(failure);
}

/** Keeps an exception in one callback from stopping the others, logs it and, where a deployment asks, reports it. */
export const ErrorReporter = {
  /** The function, made to report what it throws and to return nothing then. */
  wrap<Args extends unknown[], Result>(callback: Callback<Args, Result>): Callback<Args, Result | undefined> {
    function guarded(this: unknown, ...args: Args): Result | undefined {
      try {
        return callback.apply(this, args);
      } catch (error) {
        report(error);
        return undefined;
      }
    }
    return Object.assign(guarded, { guid: callback.guid });
  },

  /** Takes the client into use. Of a burst of notices, it gets the first and the last. */
  onload(client: ErrorReportingClient): void {
    notify = debounce((notice: Notice) => client.push(notice), BURST_MS, { edges: ['leading', 'trailing'] });
    for (const filter of createFilters()) client.addFilter(filter);
    client.addReporter(client.consoleReporter);
  },
};

/** Nothing leaves the page unless the deployment names a destination, and never from an enterprise server. */
async function loadClient(): Promise<void> {
  const page = pageSettings();
  const destination = page.airbrakeDestination ?? import.meta.env.VITE_ERROR_REPORT_URL;
  if (!destination || Environment.isHostedOnES) return;
  const { ErrorReportingClient } = await import('platform/error-reporting-client');
  ErrorReporter.onload(
    new ErrorReportingClient({
      destination,
      projectId: page.airbrakeProjectId,
      projectKey: page.airbrakeProjectKey,
      environmentName: page.airbrakeEnvironmentName,
    }),
  );
}

function startLoadingClient(): void {
  loadClient().catch((error) => logger.warn('The error-reporting client could not be loaded', error));
}

globalThis.errorReporter = ErrorReporter;
guardCallbacks(ErrorReporter.wrap);
watchDeferreds(reportUnheard);
addEventListener('unhandledrejection', (event) => {
  // The report takes the place of the browser's own message.
  event.preventDefault();
  reportUnheard(event.reason);
});
window.onerror = (message, fileName, lineNumber, columnNumber = 0, error) => {
  notify?.({ error: error ?? { message, fileName, lineNumber, columnNumber } });
};
if (document.readyState === 'complete') startLoadingClient();
else addEventListener('load', startLoadingClient);
