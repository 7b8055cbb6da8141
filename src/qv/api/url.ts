import { findLabelledLink, type LabelledLink } from 'platform/labelled-link';
import { Deployment } from 'qv/api/deployment';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { resolveAddress } from 'qv/utils/addresses';
import { QueryStringUtil } from 'qv/utils/query-string-util';
import { isSafeLink } from 'qv/utils/safe-link';

const DEFAULT_PORTS = new Map([
  ['ftp', '21'],
  ['gopher', '21'],
  ['http', '80'],
  ['https', '443'],
  ['ws', '80'],
  ['wss', '443'],
]);

const PARTS = /^(?:(?<protocol>.*?):\/\/(?<host>[^/?#]*))?(?<path>[^?#]*)(?<search>\?[^#]*)?(?:#(?<fragment>.*))?$/s;
const HOST_PARTS = /^(?<hostname>\[.*\]|[^:]*)(?::(?<port>.*))?$/s;
/** Not a text that merely mentions one. */
const ABSOLUTE_ADDRESS = /^\s*[a-z][a-z\d+.-]*:\/\/\S*\s*$/i;

/** An address of any scheme, taken apart as it is written. A part that is missing is absent. */
export class URL {
  /** The scheme, without "://". */
  protocol?: string;
  /** The host name with its port. */
  host?: string;
  hostname?: string;
  port?: string;
  pathname = '/';
  /** The query with its "?". */
  search?: string;
  fragment?: string;

  private isRelative = false;
  private query?: ReturnType<typeof QueryStringUtil.queryStringToObject>;

  /** A text without "://" is resolved against the page's address. */
  constructor(text?: string | null) {
    if (text) this.href = text;
  }

  /** The link that a cell's value stands for, by the type of its field. Never one that would run in the app. */
  static URLWithContext(value: string, fieldType: unknown): string | undefined {
    const link = linkFor(String(value), fieldType);
    return link !== undefined && isSafeLink(link) ? link : undefined;
  }

  /** The link in a text: a Markdown link, a spreadsheet's HYPERLINK formula, or an absolute address. */
  static ParseMarkDown(text: string | null | undefined): LabelledLink | null {
    if (!text) return null;
    const link = findLabelledLink(text);
    if (link || !ABSOLUTE_ADDRESS.test(text)) return link ?? null;
    const { href } = new URL(text);
    return { label: href, href };
  }

  get href(): string {
    const path = this.pathname === '/' ? '' : this.pathname;
    const fragment = this.fragment ? `#${this.fragment}` : '';
    return `${this.protocol}://${this.host}${path}${this.search ?? ''}${fragment}`;
  }

  set href(value: string) {
    const text = value.trim();
    this.isRelative = !text.includes('://');
    const parts = PARTS.exec(this.isRelative ? (resolveAddress(text)?.href ?? text) : text)?.groups ?? {};
    const hostParts = parts.host === undefined ? undefined : HOST_PARTS.exec(parts.host)?.groups;
    this.protocol = parts.protocol;
    this.host = parts.host;
    this.hostname = hostParts?.hostname;
    this.port = hostParts?.port;
    this.pathname = parts.path || '/';
    this.search = parts.search;
    this.fragment = parts.fragment;
    this.query = undefined;
  }

  /** The query's values by name, not decoded. */
  get queryParams(): ReturnType<typeof QueryStringUtil.queryStringToObject> {
    this.query ??= QueryStringUtil.queryStringToObject(this.search);
    return this.query;
  }

  /** The same text for all addresses that are equal. */
  get key(): string {
    const scheme = this.protocol?.toLowerCase() ?? '';
    const port = this.port || DEFAULT_PORTS.get(scheme) || '';
    return `${scheme}://${this.hostname}:${port}${this.pathname || '/'}${this.search ?? ''}`.toLowerCase();
  }

  /** Compares without regard to case, default ports and fragments. */
  equals(other: URL): boolean {
    return this.key === other.key;
  }

  toString(): string {
    return this.isRelative ? this.pathname : this.href;
  }
}

function linkFor(value: string, fieldType: unknown): string | undefined {
  switch (fieldType) {
    case PkFieldType.URL:
      return /https?:\/\//.test(value) ? value : `http://${value}`;
    case PkFieldType.PHONE:
      return `tel:${value}`;
    case PkFieldType.EMAIL:
      return `mailto:?to=${value}`;
    case PkFieldType.ADDRESS:
      return `https://${Deployment.mapSearchHost}/maps?q=${encodeURIComponent(value)}`;
    case PkFieldType.STRING:
      return URL.ParseMarkDown(value)?.href;
    default:
      return undefined;
  }
}
