/** An address fit for the log: queries carry tokens and codes. */
export function withoutQuery(address: string | null | undefined): string {
  return String(address).replace(/[?#].*/s, '');
}

/** The address without one trailing slash. */
export function withoutTrailingSlash(address: string): string {
  return address.replace(/\/$/, '');
}

/** The address resolved against another, by default the page's; undefined when it is malformed. */
export function resolveAddress(address: string, base = location.href): globalThis.URL | undefined {
  try {
    return new URL(address, new URL(base, location.href));
  } catch {
    return undefined;
  }
}

/** Scheme, host and port of an address; the empty text when it is malformed. */
export function originOf(address: string): string {
  return resolveAddress(address)?.origin ?? '';
}

/** Whether the address is http or https, as every page that a server sends the user to must be. */
export function isWebAddress(address: string): boolean {
  return /^https?:$/.test(resolveAddress(address)?.protocol ?? '');
}

/** The address with the fields that have a value added to its query, percent-encoded. */
export function withQuery(address: string, fields: Readonly<Record<string, unknown>>): string {
  const query = Object.entries(fields)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    .join('&');
  if (!query) return address;
  return `${address}${address.includes('?') ? '&' : '?'}${query}`;
}

/** The decoded query of an address of any scheme. */
export function queryOf(address: string): URLSearchParams {
  return new URLSearchParams(/\?([^#]*)/.exec(address)?.[1]);
}
