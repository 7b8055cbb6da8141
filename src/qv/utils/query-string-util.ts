/** A name without "=" has no value. */
export type Query = Record<string, string | undefined>;

/** Query strings to objects and back. With `encoded`, values (never names) are percent-encoded. */
export const QueryStringUtil = {
  /** Throws a `URIError` for an encoded value that is malformed. Of repeated names the last wins. */
  queryStringToObject(text: string | null | undefined, encoded = false): Query {
    const decode = (value: string) => (encoded ? decodeURIComponent(value.replaceAll('+', ' ')) : value);
    const pieces = (text ?? '').replace(/^\?/, '').split('&').filter(Boolean);
    return Object.fromEntries(
      pieces.map((piece) => {
        const equals = piece.indexOf('=');
        return equals < 0 ? [piece, undefined] : [piece.slice(0, equals), decode(piece.slice(equals + 1))];
      }),
    );
  },

  /** Begins with "?", unless the object is empty. */
  objectToQueryString(object: object | null | undefined, encoded = false): string {
    const pieces = Object.entries(object ?? {}).map(
      ([name, value]) => `${name}=${encoded ? encodeURIComponent(value) : value}`,
    );
    return pieces.length > 0 ? `?${pieces.join('&')}` : '';
  },

  /** What follows the first "?"; the whole address when it has none. */
  queryStringFromURL(address: string): string {
    return address.slice(address.indexOf('?') + 1);
  },

  urlToObject(address: string, encoded = false): Query {
    return QueryStringUtil.queryStringToObject(QueryStringUtil.queryStringFromURL(address), encoded);
  },
};
