import 'qv/api/binary-transport';
import 'qv/api/discreet-transport';
import { $ } from 'platform/page';
import { AjaxError } from 'qv/api/ajax-error';
import { AjaxSuccess } from 'qv/api/ajax-success';
import { APIError, type SignInInstruction } from 'qv/api/api-error';
import { Cancel } from 'qv/api/cancel';
import { HttpMethod } from 'qv/api/http-method';
import {
  isPage,
  NetworkOperation,
  type RequestSettings,
  WORKFLOW_AUTHENTICATION,
  workflowFailure,
} from 'qv/api/network-operation';
import type { ExceptionHandler, Precondition } from 'qv/execution/operation';

/**
 * One request. Fails with an `AjaxError`, with `Cancel`, or with an `APIError` when the answer asks for a sign-in.
 * `Body` is what the converter receives: the parsed body, or the whole `AjaxSuccess` when `unwrap` is off.
 */
export class AjaxOperation<Result = unknown, Body = Result> extends NetworkOperation<Result, Body> {
  unwrap = true;

  private request?: JQuery.jqXHR;

  constructor(
    settings?: RequestSettings | null,
    preconditions?: Precondition[] | null,
    exceptionHandler?: ExceptionHandler | null,
  ) {
    super(settings, preconditions, exceptionHandler);
    this.executionFunction = () => {
      const outcome = $.Deferred();
      this.send(this.settingsForRun(), outcome, this.mayPrompt);
      return outcome.promise();
    };
  }

  override cancel(): void {
    super.cancel();
    this.request?.abort();
  }

  /** The work gives the whole `AjaxSuccess`, which proxies inspect; it is unwrapped only here. */
  override handleResult(raw: Body): void {
    super.handleResult(this.unwrap && raw instanceof AjaxSuccess ? raw.data : raw);
  }

  private send(settings: RequestSettings, outcome: JQuery.Deferred<unknown>, mayPrompt: boolean): void {
    this.request = $.ajax(settings);
    this.request
      .done((data: unknown, textStatus, reply) => {
        const instruction = isInstruction(data) ? data : undefined;
        if (instruction || isPage(reply)) outcome.reject(signInFailure(settings, instruction));
        else outcome.resolve(new AjaxSuccess(data, textStatus, reply));
      })
      .fail((reply, textStatus, errorThrown) => {
        if (textStatus === 'abort') return;
        const error = new AjaxError(reply, textStatus, errorThrown);
        const method = mayPrompt && reply.status === 401 ? this.authenticationMethod(error) : null;
        if (method === 'basic' || method === 'digest') this.sendWithCredentials(settings, outcome, error);
        else if (method === WORKFLOW_AUTHENTICATION) outcome.reject(workflowFailure(error));
        // A page is no less a sign-in page for not being the JSON that was asked for.
        else if (textStatus === 'parsererror' && isPage(reply)) outcome.reject(signInFailure(settings));
        else outcome.reject(error);
      });
  }

  private sendWithCredentials(settings: RequestSettings, outcome: JQuery.Deferred<unknown>, error: AjaxError): void {
    NetworkOperation._authenticationPrompt(this.authenticationRealm(error)).done((button, [username, password]) => {
      const xhrFields = { ...settings.xhrFields, withCredentials: true };
      if (button === 0) this.send({ ...settings, username, password, xhrFields }, outcome, false);
      else outcome.reject(new Cancel());
    });
  }
}

function isInstruction(body: unknown): body is SignInInstruction {
  return typeof body === 'object' && body !== null && 'openWindow' in body && 'callback' in body;
}

/** Only the address of a GET can be shown to the user as it is. */
function signInFailure({ type, url }: RequestSettings, data?: SignInInstruction): APIError {
  const origin = data?.openWindow ?? url;
  return type === HttpMethod.GET
    ? new APIError(APIError.WEB_VIEW, { context: origin, origin, data })
    : new APIError(APIError.AUTH_SSO, { origin, data });
}
