/** What a version-1 server says about itself. */
export interface APIDescriptionV1 {
  /** URL templates by resource name: absolute, or paths on the server's origin. A parameter is written ":name". */
  resources: Readonly<Record<string, string | undefined>>;
  /** The path of the authorization page. */
  auth_uri: string;
  /** The portals whose documents are downloaded without a token. */
  public_portals: readonly { uid: string }[];
  auth_methods: readonly string[];
}
