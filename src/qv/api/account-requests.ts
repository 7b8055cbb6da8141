import { native } from 'platform/native';
import type { Account } from 'qv/accounts/account';
import type { User } from 'qv/accounts/user';
import type { RequestFields, RequestSettings } from 'qv/api/network-operation';
import { namedOperation } from 'qv/api/promises';
import { requireShape } from 'qv/api/reply-shape';
import type { RequestScope, VersionedAPI } from 'qv/api/versioned-api';
import { Application } from 'qv/environment/application';
import type { Converter, Operation } from 'qv/execution/operation';
import * as v from 'valibot';

/** The statuses that make a device give up a document. */
export const WITHDRAWN = 'recalled,blocked';

/** The versions of an account's documents that are on the device. */
export interface RecallCheck {
  reports: readonly { version_uid?: string }[];
}

/** The versions that are withdrawn. Version 1 names them by `report_uuid`. */
export interface RecallReply {
  reports: { version_uid?: string; report_uuid?: string }[];
}

const RECALLS = v.optional(v.looseObject({ reports: v.array(v.looseObject({})) }));

export const readRecalls = (reply: RecallReply | undefined) => requireShape(RECALLS, reply);

/** What a user reply says about this device. */
export interface DeviceReply {
  title?: string;
  lockdown?: boolean;
  blocked?: boolean;
}

/** The account requests of one API version. */
export abstract class AccountRequests<Api extends VersionedAPI = VersionedAPI> {
  constructor(
    protected readonly api: Api,
    private readonly unattended = false,
  ) {}

  abstract getUser(user: User, account?: Account | null, tokenParameters?: RequestFields): Operation<User>;
  abstract registerDevice(user: User): Operation<unknown>;
  abstract getRecalledItems(user: User, account: Account, check: RecallCheck): Operation<RecallReply | undefined>;
  abstract acceptInvitation(user: User, invitationUID?: string): Operation<unknown>;
  abstract confirmWipe(user: User, account: Account): Operation<unknown>;

  /** Gives a user who has only a server URL a token, and asks the server who that is. */
  login(user: User): Operation<User> {
    return namedOperation(`loginV${this.api.version}`, () =>
      this.api
        ._associateAccessToken(user)
        .execute()
        .pipe(() => this.getUser(user).execute()),
    );
  }

  protected request<Result, Body = Result>(
    name: string,
    scope: RequestScope,
    settings: () => RequestSettings,
    converter?: Converter<Body, Result>,
  ): Operation<Result> {
    return this.api.request(name, { ...scope, unattended: this.unattended }, settings, converter);
  }

  /** This device and this app, under the names that version 2 uses. */
  protected describeDevice() {
    const { model, platform, version } = native.device ?? {};
    return {
      title: model,
      type: model,
      systemName: platform,
      systemVersion: version,
      appName: Application.appName,
      appVersion: Application.version,
    };
  }
}
