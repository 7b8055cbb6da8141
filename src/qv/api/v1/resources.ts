/** The names of the resources of a version-1 server. */
export const ResourcesV1 = {
  AUTHORIZATION: 'authorization',
  CONTENTS: 'contents',
  PORTAL: 'portal',
  PORTALS: 'portals',
  TOKEN: 'token',
  USER: 'user',
  DEVICE: 'device',
  DOWNLOAD: 'orlani_download',
  SHARE: 'analytic',
  STATUS: 'orlani_status',
  SSO: 'sso',
} as const;
