/*
 * Turns a resource name, a method and parameters into request settings, guided by the server's
 * description of itself. generateRequest finds the resource's record, checks the required
 * parameters, fills the URL template, adds the token and finally the headers. The token rule is
 * read by tokenTypeOf, which also serves callers that have a description but no user.
 */
import type { User } from 'qv/accounts/user';
import { HttpMethod } from 'qv/api/http-method';
import type { RequestFields, RequestSettings } from 'qv/api/network-operation';
import { clientHeaders } from 'qv/api/request-headers';
import { fillTemplate, givenFields, missing, type TemplateSyntax } from 'qv/api/url-template';
import type { APIDescriptionV2, ResourceRecord } from 'qv/api/v2/api-description';
import { ResourceAccessType } from 'qv/api/v2/resource-access-type';
import { TokenType } from 'qv/api/v2/token-type';
import { withoutTrailingSlash } from 'qv/utils/addresses';

/**
 * Values are escaped for use within a URL: "a/b" is filled in as "a%2Fb" and cannot add a path
 * segment.
 */
const SYNTAX: TemplateSyntax = { pattern: /\{\{:(\w+)\}\}/g, encode: encodeURIComponent };

/** The token rule of a resource; null when it takes no token. Throws when the description lacks the resource. */
export function tokenTypeOf(description: APIDescriptionV2, resource: string): TokenType | null {
  const { type, token_type } = recordOf(description, resource);
  if (type !== ResourceAccessType.TOKEN) return null;
  // An absent or unfamiliar rule counts as required, so a token is never left out by mistake.
  return token_type === TokenType.OPTIONAL ? TokenType.OPTIONAL : TokenType.REQUIRED;
}

function recordOf({ resources }: APIDescriptionV2, resource: string): ResourceRecord {
  const record = resources[resource];
  if (!record) throw new Error(`Invalid API v2 Resource: ${resource}`);
  return record;
}

/** Builds a user's requests from a version-2 description. */
export class APIBridgeV2 {
  static readonly UNKNOWN_RESOURCE = 'UNKNOWN_RESOURCE';
  static readonly MISSING_PARAMETERS = 'MISSING_PARAMETERS';

  constructor(
    public user: User,
    public apiDescription: APIDescriptionV2,
  ) {}

  /** Throws when the resource or the method is unknown, or a parameter or a needed token is missing. */
  generateRequest(
    resource: string,
    method: HttpMethod = HttpMethod.GET,
    parameters: RequestFields = {},
  ): RequestSettings & { data: RequestFields } {
    const { requests } = recordOf(this.apiDescription, resource);
    if (!requests) throw new Error(`Invalid API v2 Resource: ${resource}.  Missing "requests" info.`);
    const request = requests[method];
    if (!request) throw new Error(`Invalid method, ${method}for API v2 Resource: ${resource}`);

    const fields = givenFields(parameters);
    // Tests whether the name is present, not what its value is.
    const absent = request.params?.required?.find((name) => !(name in fields));
    if (absent) throw missing(absent, resource);
    const { url: address, data } = fillTemplate(request.url, SYNTAX, fields, resource);
    // A path has to bring its own leading slash. The server URL loses its trailing one, so that
    // the two do not double.
    const url = address.includes('://') ? address : withoutTrailingSlash(this.user.serverURL) + address;

    const tokenType = this.tokenType(resource);
    const accessToken = this.user.oauthToken?.accessToken;
    // A resource without a token rule gets no token even if the user has one. With the optional
    // rule a request goes out without one, and with the required rule it fails here before it is
    // sent.
    if (tokenType && accessToken) data.access_token = accessToken;
    else if (tokenType === TokenType.REQUIRED) throw missing('token', resource);

    const headers = clientHeaders(url);
    // The time is in milliseconds: 86400000 becomes "Fri, 02 Jan 1970 00:00:00 GMT". With 0 or no
    // time the header is left out.
    if (fields.lastModified) headers['If-Modified-Since'] = new Date(Number(fields.lastModified)).toUTCString();
    return { url, headers, data, type: method };
  }

  tokenType(resource: string, _method?: HttpMethod): TokenType | null {
    return tokenTypeOf(this.apiDescription, resource);
  }
}
