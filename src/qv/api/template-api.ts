import { omit } from 'es-toolkit';
import type { HttpRequestRecord } from 'platform/engine-protocol/actions';
import { AjaxOperation } from 'qv/api/ajax-operation';
import type { AjaxSuccess } from 'qv/api/ajax-success';
import { HttpMethod } from 'qv/api/http-method';

export const TemplateAPI = {
  /** Fetches what the engine needs for a template, with the cookies that the user has for that server. */
  requestData({ url, headers }: HttpRequestRecord, execute = true): AjaxOperation<AjaxSuccess<string>> {
    const operation = new AjaxOperation<AjaxSuccess<string>>({
      url,
      type: HttpMethod.GET,
      dataType: 'text',
      // Browsers keep this header to themselves.
      headers: omit(headers, ['accept-charset']),
      xhrFields: { withCredentials: true },
    });
    operation.name = 'TemplateAPI requestData';
    operation.unwrap = false;
    if (execute) operation.execute();
    return operation;
  },
};
