/*
 * Sends a batch of usage events in the background. An outer operation looks up the token rule,
 * then builds and executes the guarded request, whose outcome becomes its own.
 */
import type { Account } from 'qv/accounts/account';
import type { User } from 'qv/accounts/user';
import type { ClientEvent } from 'qv/api/client-events-api';
import { HttpMethod } from 'qv/api/http-method';
import { namedOperation } from 'qv/api/promises';
import type { APIV2 } from 'qv/api/v2/api-v2';
import { ResourcesV2 } from 'qv/api/v2/resources';
import type { Operation } from 'qv/execution/operation';

/** Usage events on a version-2 server. */
export const ClientEventsAPIV2 = {
  /** Posts the events, with the token, as one JSON body. Fails when the server takes none. */
  send(api: APIV2, user: User, account: Account, events: readonly ClientEvent[]): Operation<void> {
    return namedOperation('clientEventsV2', () => {
      // Throws when the description lacks the resource, so nothing is sent to such a server.
      const tokenType = api.tokenType(ResourcesV2.CLIENT_EVENTS, HttpMethod.POST);
      const scope = { user, account, tokenType, unattended: true };
      const request = api.request<void>('ajax_clientEventsV2', scope, () => {
        const settings = api.bridge(user, ResourcesV2.CLIENT_EVENTS, HttpMethod.POST, { events });
        // The bridge has to run first, as it puts the token into the data that becomes text here.
        return { ...settings, data: JSON.stringify(settings.data), contentType: 'application/json', dataType: 'json' };
      });
      return request.execute();
    });
  },
};
