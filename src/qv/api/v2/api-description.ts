import type { HttpMethod } from 'qv/api/http-method';
import type { ResourceAccessType } from 'qv/api/v2/resource-access-type';

/** One resource of a version-2 server. */
export interface ResourceRecord {
  type: ResourceAccessType;
  /** Anything but "optional" counts as required. */
  token_type?: string;
  /** A URL is absolute, or a path below the server URL. A parameter in it is written "{{:name}}". */
  requests?: Partial<Record<HttpMethod, { url: string; params?: { required?: readonly string[] } }>>;
}

/** What a version-2 server says about itself. */
export interface APIDescriptionV2 {
  resources: Readonly<Record<string, ResourceRecord | undefined>>;
}
