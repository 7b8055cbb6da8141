import { apiErrorIn } from 'qv/api/api-error';
import { Cancel } from 'qv/api/cancel';
import { HttpError } from 'qv/api/http-error';
import { failOnCancel } from 'qv/api/promises';
import { explainRefusal } from 'qv/data/refusal';
import { TEMPLATES_UNAVAILABLE, TemplateImportManager } from 'qv/data/template-import-manager';
import { ImportOperation } from 'qv/storage/import-operation';
import { Alert } from 'qv/ui/alert';
import { clientText, getString } from 'qv/utils/localization-string-handler';

/** How the error page of a gateway begins, or data that is meant for programs. */
const FOR_MACHINES = /^\s*[<{]/;
const TOO_LARGE = 413;
const REFUSALS = [401, 403];
const NO_ANSWER = 'The connection to the server failed Please check your connection and try again later';

/** The downloads that the user waits for. */
const awaited = new Set<ImportOperation>();
/** The failures that were explained since there were none of them. */
const explained = new Set<string>();

/** Whether something arrived that is no use on this device, so that it would hardly help to fetch it again. */
export function isUnusable(failure: unknown): boolean {
  if (failure instanceof HttpError) return failure.getStatus() === TOO_LARGE;
  return failure === ImportOperation.ERROR_UNSUPPORTED_VIEW_TYPE || explainRefusal(failure) !== undefined;
}

/** What to tell the user of a failed download; nothing if they called it off themselves. */
export function explanationOf(failure: unknown): string | undefined {
  if (failure === undefined || failure === TEMPLATES_UNAVAILABLE || failure instanceof Cancel) return undefined;
  if (failure === ImportOperation.ERROR_UNSUPPORTED_VIEW_TYPE) {
    return clientText('This type of report cannot be opened with this version of Orlani');
  }
  if (!(failure instanceof HttpError)) {
    const message = clientText('The document could not be downloaded or saved');
    // Why a template could not be filled in comes as a mere text, which its author needs to know.
    return explainRefusal(failure) ?? (typeof failure === 'string' ? `${message}\n\n${failure}` : message);
  }
  const { code, description } = apiErrorIn(failure);
  if (code && description) return description;
  const text = failure.getResponseText();
  if (text && !FOR_MACHINES.test(text)) return text;
  return REFUSALS.includes(failure.getStatus()) ? clientText('Access Denied') : getString(NO_ANSWER);
}

function showFailure(message: string): void {
  Alert.show({ title: clientText('Download Failed'), message });
}

export function showDownloadFailure(failure: unknown): void {
  const message = explanationOf(failure);
  if (message) showFailure(message);
}

/**
 * Sees a download through that the user asked for: fills in a template, and explains a failure. When several fail
 * together, as they do when the connection breaks, the same is said only once.
 */
export async function seeThrough(job: ImportOperation): Promise<void> {
  if (awaited.size === 0) explained.clear();
  awaited.add(job);
  try {
    await failOnCancel(TemplateImportManager.getInstance().import(await failOnCancel(job)));
  } catch (failure) {
    const message = explanationOf(failure);
    if (message && !explained.has(message)) showFailure(message);
    if (message) explained.add(message);
  }
  awaited.delete(job);
}
