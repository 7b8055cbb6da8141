import { AccountManager } from 'qv/accounts/account-manager';
import { findAccount, User } from 'qv/accounts/user';
import { API } from 'qv/api/api';
import { Deployment } from 'qv/api/deployment';
import { ShareAPIV1 } from 'qv/api/v1/share-api-v1';
import { ShareAPIV2 } from 'qv/api/v2/share-api-v2';
import type { OperationPromise } from 'qv/execution/operation';

/** What a share link needs to know of a library item. */
export interface SharedItem {
  id?: string;
  serverURL?: string;
  userID?: string;
  accountID?: string;
  portalID?: string;
}

/** Links to documents on their servers. */
export const ShareAPI = {
  /** The page for recipients who do not have the app. */
  APP_URL: Deployment.appURL,

  /** The item's link. Only the server's description is fetched; fails when that has no share resource. */
  url(item: SharedItem): OperationPromise<string> {
    const owner = User.fromObject({ uid: item.userID, serverURL: item.serverURL });
    const user = AccountManager.getInstance().findUser(owner) ?? owner;
    const account = findAccount(user, item.accountID);
    return API.call('', { user, account, portal: item.portalID }, (api) =>
      api.version === '1' ? ShareAPIV1.url(api, item, user) : ShareAPIV2.url(api, item, user),
    );
  },
};
