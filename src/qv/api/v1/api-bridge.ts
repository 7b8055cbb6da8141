import type { User } from 'qv/accounts/user';
import { HttpMethod } from 'qv/api/http-method';
import type { RequestFields, RequestSettings } from 'qv/api/network-operation';
import { fillTemplate, givenFields, missing, type TemplateSyntax } from 'qv/api/url-template';
import type { APIDescriptionV1 } from 'qv/api/v1/api-description';
import { ResourcesV1 } from 'qv/api/v1/resources';
import { originOf, resolveAddress, withoutTrailingSlash, withQuery } from 'qv/utils/addresses';

/** Version-1 ids reach the app already encoded, so they go into paths as they are. */
const SYNTAX: TemplateSyntax = { pattern: /:([A-Za-z_,]\w*)/g, encode: (value) => value };

const TOKEN_RESOURCES: readonly string[] = [
  ResourcesV1.USER,
  ResourcesV1.PORTALS,
  ResourcesV1.CONTENTS,
  ResourcesV1.DOWNLOAD,
];

/** Builds a user's requests from a version-1 description. */
export class APIBridgeV1 {
  static readonly UNKNOWN_RESOURCE = 'UNKNOWN_RESOURCE';
  static readonly MISSING_PARAMETERS = 'MISSING_PARAMETERS';
  static readonly AUTH_METHOD_BEARER = 'bearer';

  /** `addAccessToken` needs no description. */
  constructor(
    public user: User,
    public apiDescription?: APIDescriptionV1,
  ) {}

  /** Throws when the resource is unknown, or a parameter or a needed token is missing. */
  generateRequest(
    resource: string,
    method: HttpMethod = HttpMethod.GET,
    parameters: RequestFields = {},
  ): RequestSettings & { data: RequestFields } {
    const { url, data } = this.address(resource, givenFields(parameters));
    const settings = { url: url.includes('://') ? url : originOf(this.user.serverURL) + url, type: method, data };

    if (TOKEN_RESOURCES.includes(resource)) {
      if (this.accessToken) this.addAccessToken(settings);
      else if (resource !== ResourcesV1.DOWNLOAD) throw missing('token', resource);
    }
    // The status request has a JSON body, so on a Bearer server the header is its only way to carry the token.
    const takesHeader = method === HttpMethod.GET || resource === ResourcesV1.STATUS;
    if (!takesHeader || !this.usesBearer || !this.user.oauthToken) return settings;

    delete data.access_token;
    return {
      ...settings,
      beforeSend: (request) => request.setRequestHeader('Authorization', `Bearer ${this.accessToken}`),
    };
  }

  /** Puts the user's token among a request's fields. */
  addAccessToken(settings: { data: RequestFields }): void {
    settings.data.access_token = this.accessToken;
  }

  private get accessToken(): string | undefined {
    return this.user.oauthToken?.accessToken ?? undefined;
  }

  private get usesBearer(): boolean {
    return this.apiDescription?.auth_methods.includes(APIBridgeV1.AUTH_METHOD_BEARER) ?? false;
  }

  /** Three resources have fixed paths below the server URL, and their parameters are sent as fields as well. */
  private address(resource: string, data: RequestFields): { url: string; data: RequestFields } {
    const prefix = withoutTrailingSlash(resolveAddress(this.user.serverURL)?.pathname ?? '');
    const portal = `${prefix}/SourceManager/${data.portalUid}`;
    const template = this.apiDescription?.resources[resource];

    if (resource === ResourcesV1.DOWNLOAD) return { url: `${portal}/${data.orlaniUid}`, data };
    if (resource === ResourcesV1.CONTENTS && !template) return { url: `${portal}/${data.parent_id ?? ''}`, data };
    if (resource === ResourcesV1.STATUS) {
      const url = `${prefix}/reports/publish_status?publish_status=${data.publish_status}`;
      return { url: this.usesBearer ? url : withQuery(url, { access_token: this.accessToken }), data };
    }
    if (!template) throw new Error('');
    return fillTemplate(template, SYNTAX, data, resource);
  }
}
