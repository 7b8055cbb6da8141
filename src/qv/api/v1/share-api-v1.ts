import type { User } from 'qv/accounts/user';
import { HttpMethod } from 'qv/api/http-method';
import type { SharedItem } from 'qv/api/share-api';
import type { APIV1 } from 'qv/api/v1/api-v1';
import { ResourcesV1 } from 'qv/api/v1/resources';

/** Share links of a version-1 server, which name the portal as well. */
export const ShareAPIV1 = {
  url(api: APIV1, item: SharedItem, user: User): string {
    const { url } = api.bridge(user, ResourcesV1.SHARE, HttpMethod.GET, { analytic_uid: item.id });
    return `${url}?portal_uid=${item.portalID}`;
  },
};
