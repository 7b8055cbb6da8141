import type { User } from 'qv/accounts/user';
import { HttpMethod } from 'qv/api/http-method';
import type { SharedItem } from 'qv/api/share-api';
import type { APIV2 } from 'qv/api/v2/api-v2';
import { ResourcesV2 } from 'qv/api/v2/resources';

/** Share links of a version-2 server. The request's fields, the token among them, are no part of the link. */
export const ShareAPIV2 = {
  url(api: APIV2, item: SharedItem, user: User): string {
    return api.bridge(user, ResourcesV2.SHARE, HttpMethod.GET, { veveravod_uid: item.id }).url;
  },
};
