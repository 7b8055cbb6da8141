import { clientText } from 'qv/utils/localization-string-handler';

/** The engine puts its action and the document's path in front of the reason. */
const REFUSAL = /^openReport: .*?: (.+)/s;

/**
 * Tells the user that the engine could not read a document, and why, which its author needs to know. Undefined for any
 * other failure.
 */
export function explainRefusal(failure: unknown): string | undefined {
  const [, reason] = REFUSAL.exec(String(failure)) ?? [];
  return reason && `${clientText('This Orlani could not be opened')}\n\n${reason}`;
}
