import { noop } from 'es-toolkit';
import type { Account } from 'qv/accounts/account';
import { type AccountEntry, AccountManager } from 'qv/accounts/account-manager';
import type { User } from 'qv/accounts/user';
import { API } from 'qv/api/api';
import { after } from 'qv/api/promises';
import { ClientEventsAPIV2 } from 'qv/api/v2/client-events-api-v2';
import { rejected, resolved } from 'qv/execution/settled';

const SEND_DELAY_MS = 1000;

/** What the app tells servers about its use. */
export const ClientEventTypes = {
  APP_START_UP: 'veveravod_app_startup',
  ZPX_OPEN: 'app_zpx_open',
  ZPX_CLOSE: 'app_zpx_close',
  ZPX_REFRESH: 'app_zpx_refresh',
} as const;
export type ClientEventType = (typeof ClientEventTypes)[keyof typeof ClientEventTypes];

/** One usage event, as the server receives it. */
export interface ClientEvent {
  /** Seconds since 1970. */
  timestamp: number;
  account_uid: string;
  event_type: ClientEventType;
  zpx_uid?: string;
  version_uid?: string;
}

/** One user's unsent events, and the send that is waiting or running for them. */
interface Outbox {
  events: ClientEvent[];
  sending?: JQuery.Promise<void>;
}

const outboxes = new Map<string, Outbox>();

/** A failed send keeps its events for the next one. Those that arrive during a request get a send of their own. */
function startSending(outbox: Outbox, user: User, account: Account): JQuery.Promise<void> {
  let sentCount = 0;
  const sending = API.call<void>('veveravodClientEvent', { user, account, unattended: true }, (api) =>
    after(SEND_DELAY_MS).pipe(() => {
      sentCount = outbox.events.length;
      if (api.version === '2') return ClientEventsAPIV2.send(api, user, account, [...outbox.events]).execute();
      // A version-1 server never takes them.
      outbox.events = [];
      return rejected();
    }),
  );
  outbox.sending = sending;
  return (
    sending
      .always(() => {
        outbox.sending = undefined;
      })
      // Nobody who does something worth counting has to care whether it was counted.
      .fail(noop)
      .done(() => {
        outbox.events.splice(0, sentCount);
        if (outbox.events.length > 0) startSending(outbox, user, account);
      })
  );
}

/** Usage events. Those of one user within a second go in one request, and one request per user runs at a time. */
export const ClientEventsAPI = {
  /** Reports the app's start to every account. */
  appStartup(entries: readonly AccountEntry[] = AccountManager.getInstance().accounts): void {
    for (const { user, account } of entries) ClientEventsAPI.send(ClientEventTypes.APP_START_UP, user, account);
  },

  /** Queues an event and returns the promise of the user's current send. Public users report nothing. */
  send(
    type: ClientEventType,
    user: User,
    account: Account,
    zpxUID?: string,
    versionUID?: string,
  ): JQuery.Promise<void> {
    if (user.isPublic) return resolved(undefined);
    const outbox = outboxes.get(user.key) ?? { events: [] };
    outboxes.set(user.key, outbox);
    outbox.events.push({
      timestamp: Date.now() / 1000,
      account_uid: account.uid,
      event_type: type,
      zpx_uid: zpxUID,
      version_uid: versionUID,
    });
    return outbox.sending ?? startSending(outbox, user, account);
  },
};
