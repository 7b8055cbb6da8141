import type { Account, AccountData } from 'qv/accounts/account';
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
import { namedOperation } from 'qv/api/promises';
import { PRESENT, requireShape } from 'qv/api/reply-shape';
import type { APIV1 } from 'qv/api/v1/api-v1';
import { ResourcesV1 } from 'qv/api/v1/resources';
import { Environment } from 'qv/environment/environment';
import type { Operation } from 'qv/execution/operation';
import { rejected } from 'qv/execution/settled';
import type { PortalData } from 'qv/storage/portal';
import * as v from 'valibot';

interface UserReply {
  uid: string;
  given_name?: string;
  family_name?: string;
  primary_email?: string;
  organization: {
    uid: string;
    title?: string;
    logos?: { large?: string };
    passcode?: Passcode;
    theme_uid?: string | number | null;
    /** Paths on the server by file name. */
    theme?: { files?: Record<string, string> };
  };
  portals: { items: PortalData[] };
  device?: DeviceReply;
}

const PROFILE = v.looseObject({ uid: PRESENT, organization: v.looseObject({}), portals: v.looseObject({}) });

/** The account requests of a version-1 server, which knows one account per user. */
export class AccountAPIV1 extends AccountRequests<APIV1> {
  getUser(user: User): Operation<User> {
    return this.request(
      'getUserV1',
      { user },
      () => this.api.bridge(user, ResourcesV1.USER, HttpMethod.GET, { resources: 'organization,portals,device' }),
      (reply: UserReply) => readUser(requireShape(PROFILE, reply), user),
    );
  }

  registerDevice(user: User): Operation<unknown> {
    const { title, type, systemName, systemVersion, appName, appVersion } = this.describeDevice();
    return this.request('registerDeviceV1', { user }, () =>
      this.api.bridge(user, ResourcesV1.DEVICE, HttpMethod.POST, {
        title,
        type,
        system_name: systemName,
        system_version: systemVersion,
        app_name: appName,
        app_version: appVersion,
        access_token: user.oauthToken?.accessToken,
      }),
    );
  }

  getRecalledItems(user: User, account: Account, { reports }: RecallCheck): Operation<RecallReply | undefined> {
    const parameters = { publish_status: WITHDRAWN, accountUid: account.uid };
    const settings = () => ({
      ...this.api.bridge(user, ResourcesV1.STATUS, HttpMethod.POST, parameters),
      data: JSON.stringify({ reports: reports.map(({ version_uid }) => ({ report_uuid: version_uid })) }),
      contentType: 'application/json;charset=utf-8',
    });
    return this.request('getRecalledItemsV1', { user }, settings, readRecalls);
  }

  acceptInvitation(): Operation<unknown> {
    this.api.logger.warn('Attempted to accept invitation for V1 API user.');
    return namedOperation('acceptInvitationV1', () => rejected());
  }

  confirmWipe(user: User): Operation<unknown> {
    return this.request('confirmWipeV1', { user, purpose: 'wipe' }, () =>
      this.api.bridge(user, ResourcesV1.DEVICE, HttpMethod.DELETE, { access_token: user.oauthToken?.accessToken }),
    );
  }
}

function readUser(reply: UserReply, { serverURL, oauthToken }: User): User {
  const user = User.fromObject({
    uid: reply.uid,
    serverURL,
    name: [reply.given_name, reply.family_name].filter(Boolean).join(' '),
    email: reply.primary_email,
    accounts: [readAccount(reply)],
    device: { title: reply.device?.title, lockdown: reply.device?.lockdown },
  });
  return Object.assign(user, { oauthToken });
}

function readAccount({ uid, organization, portals, device }: UserReply): AccountData {
  const { title, logos, passcode, theme, theme_uid } = organization;
  return {
    uid: Environment.isHostedOnES ? organization.uid : uid,
    organization: { uid: organization.uid, title, logos },
    device: { blocked: device?.blocked },
    portals: portals.items,
    passcode: passcode && { status: passcode.status, length: passcode.length },
    themeUID: String(theme_uid ?? ''),
    themeDownloadURI: Object.entries(theme?.files ?? {}).find(([name]) => name.endsWith('.zip'))?.[1],
  };
}
