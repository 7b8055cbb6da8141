/** The names of the resources of a version-2 server. */
export const ResourcesV2 = {
  AUTHORIZATION: 'authorization',
  CONTENTS: 'contents',
  PORTALS: 'portals',
  TOKEN: 'token',
  USER: 'user',
  DEVICE: 'device',
  DOWNLOAD: 'orlani_download',
  RESOURCE_INFO: 'resource_info',
  STATUS: 'orlani_status',
  SHARE: 'veveravod_share',
  INVITATION_ACCEPTANCE: 'invitation_acceptance',
  CLIENT_EVENTS: 'client_events',
} as const;
