/** The methods of HTTP. */
export const HttpMethod = {
  GET: 'GET',
  HEAD: 'HEAD',
  POST: 'POST',
  PUT: 'PUT',
  DELETE: 'DELETE',
  TRACE: 'TRACE',
  OPTIONS: 'OPTIONS',
} as const;
/**
 * Taken from the object's values, so a method added there is accepted here.
 */
export type HttpMethod = (typeof HttpMethod)[keyof typeof HttpMethod];
