/*
 * Carries out the account requests of a version-2 server: the user's profile, device registration,
 * recalled items, invitations and the confirmation of a wipe. The settings come from the API's
 * bridge, and the requests run through the inherited request method. A profile is checked against
 * PROFILE before readUser and readAccount turn it into a new User, because accounts missing from
 * it cost the user their documents. The asking user's server URL and token are carried over to the
 * new record.
 */
import type { Account, AccountData } from 'qv/accounts/account';
import { Apps } from 'qv/accounts/apps';
import type { Organization } from 'qv/accounts/organization';
import type { Passcode } from 'qv/accounts/passcode';
import { User } from 'qv/accounts/user';
import {
  AccountRequests,
  type DeviceReply,
  type RecallCheck,
  type RecallReply,
  readRecalls,
  WITHDRAWN,
} from 'qv/api/account-requests';
import { HttpMethod } from 'qv/api/http-method';
import type { RequestFields } from 'qv/api/network-operation';
import { namedOperation } from 'qv/api/promises';
import { PRESENT, requireShape } from 'qv/api/reply-shape';
import { isSameServer } from 'qv/api/same-server';
import type { APIV2 } from 'qv/api/v2/api-v2';
import { ResourcesV2 } from 'qv/api/v2/resources';
import { Environment } from 'qv/environment/environment';
import type { Operation } from 'qv/execution/operation';
import type { PortalData } from 'qv/storage/portal';
import * as v from 'valibot';

interface AccountReply {
  uid: string;
  apps?: Record<string, unknown>;
  organization?: Organization;
  device?: DeviceReply;
  portals: { items: PortalData[] };
  passcode?: Passcode;
  theme_uid?: string;
  theme_download_uri?: string;
}

interface UserReply {
  uid: string;
  name?: string;
  primary_email?: string;
  accounts: AccountReply[];
  device?: DeviceReply;
}

/** The documents of an account that a profile does not list are deleted. */
const PROFILE = v.looseObject({
  uid: PRESENT,
  accounts: v.array(v.looseObject({ uid: PRESENT, portals: v.looseObject({}) })),
});

/** The account requests of a version-2 server. */
export class AccountAPIV2 extends AccountRequests<APIV2> {
  /**
   * Resolves with a new User and leaves the given one as it is. The shape is checked before
   * anything is read, so a malformed profile fails the request instead of passing for a user
   * without accounts.
   */
  getUser(user: User, account?: Account | null, context?: RequestFields): Operation<User> {
    return this.request(
      'getUserV2',
      { user, account, context },
      () => this.api.bridge(user, ResourcesV2.USER),
      (reply: UserReply) => readUser(requireShape(PROFILE, reply), user),
    );
  }

  registerDevice(user: User): Operation<unknown> {
    return this.request('registerDeviceV2', { user }, () =>
      this.api.bridge(user, ResourcesV2.DEVICE, HttpMethod.POST, this.describeDevice()),
    );
  }

  getRecalledItems(user: User, account: Account, check: RecallCheck): Operation<RecallReply | undefined> {
    const name = 'getRecalledItemsV2';
    // A public user has nothing to recall, so the operation gives undefined without a request.
    if (user.isPublic) return namedOperation(name, () => undefined);
    // The check is turned into JSON text so that it travels as a single field.
    const fields = { publish_status: WITHDRAWN, accountUid: account.uid, reports: JSON.stringify(check) };
    const settings = () => {
      const request = this.api.bridge(user, ResourcesV2.STATUS, HttpMethod.POST, fields);
      // The status is sent in the query as well as among the fields. The resource's URL must not
      // have a query of its own, since a question mark is added here.
      return { ...request, url: `${request.url}?publish_status=${WITHDRAWN}` };
    };
    return this.request(name, { user }, settings, readRecalls);
  }

  acceptInvitation(user: User, invitation_uid?: string): Operation<unknown> {
    return this.request('acceptInvitationV2', { user }, () =>
      this.api.bridge(user, ResourcesV2.INVITATION_ACCEPTANCE, HttpMethod.POST, { invitation_uid }),
    );
  }

  confirmWipe(user: User, { uid }: Account): Operation<unknown> {
    // The purpose keeps the proxy from carrying out a wipe order again, should the server refuse
    // this very confirmation with one.
    return this.request('confirmWipeV2', { user, purpose: 'wipe' }, () =>
      this.api.bridge(user, ResourcesV2.DEVICE, HttpMethod.DELETE, { account_uid: uid }),
    );
  }
}

function readUser(reply: UserReply, { serverURL, oauthToken }: User): User {
  // Of its own server's accounts, a hosting page shows the one alone that it names.
  const isHost = Environment.isChrome() && isSameServer({ serverURL }, { serverURL: Environment.serverURL ?? '' });
  // Undefined lets every account through, which is the case outside a hosting page, for another
  // server, or when the page names no account. With accounts A and B and a page that names B, B
  // alone is kept.
  const onlyAccount = isHost ? Environment.accountID : undefined;
  const user = User.fromObject({
    uid: reply.uid,
    serverURL,
    name: reply.name,
    email: reply.primary_email,
    accounts: reply.accounts.filter(({ uid }) => !onlyAccount || uid === onlyAccount).map(readAccount),
    device: { title: reply.device?.title, lockdown: reply.device?.lockdown },
  });
  // The reply has no token field, so without this step the new record would count as signed out.
  return Object.assign(user, { oauthToken });
}

/**
 * Copies chosen fields, so whatever else the server sends is dropped here. An absent organization
 * or passcode stays undefined, whereas device is an object even when the reply has none.
 */
function readAccount(reply: AccountReply): AccountData {
  const { organization, passcode } = reply;
  return {
    uid: reply.uid,
    apps: new Apps().fromObject(reply.apps),
    organization: organization && {
      contact_email: organization.contact_email,
      uid: organization.uid,
      title: organization.title,
    },
    device: { blocked: reply.device?.blocked },
    portals: reply.portals.items,
    passcode: passcode && { status: passcode.status, length: passcode.length },
    themeUID: reply.theme_uid,
    themeDownloadURI: reply.theme_download_uri,
  };
}
