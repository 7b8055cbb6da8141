import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { isPlainObject } from 'es-toolkit';

const MEGABYTE = 1024 * 1024;
const MAX_UPLOAD_BYTES = 32 * MEGABYTE;
/** JSON and forms are taken apart before anybody has signed in, which costs many times their size. */
const MAX_TEXT_BYTES = 4 * MEGABYTE;

/** A request, read whole. */
export interface Call {
  method: string;
  /** Scheme and host, as the client addressed the server. */
  origin: string;
  /** Path and query, as sent. */
  url: string;
  headers: IncomingHttpHeaders;
  /** Path parameters, form fields, the texts of a JSON body and the query; the first of a name wins. */
  fields: URLSearchParams;
  /** The members of a JSON body; empty for any other body. */
  json: Record<string, unknown>;
  body: Buffer;
}

/** An answer. A body given in pieces is sent as they come, and the connection is cut if they end in an error. */
export interface Reply {
  status: number;
  headers?: Record<string, string>;
  body?: string | Uint8Array | AsyncIterable<Uint8Array>;
}

/** Thrown by a check to answer the request in place of its route. */
export class Refusal extends Error {
  constructor(readonly reply: Reply) {
    super(`Refused with status ${reply.status}`);
  }
}

function typed(contentType: string) {
  return (body: string, status = 200, headers: Record<string, string> = {}): Reply => ({
    status,
    headers: { 'Content-Type': `${contentType}; charset=utf-8`, ...headers },
    body,
  });
}

/** An HTML answer. Clients take one in place of data as a request to sign in. */
export const html = typed('text/html');

/** An XML answer. */
export const xml = typed('text/xml');

/** A JSON answer. */
export function json(value: unknown, status = 200, headers: Record<string, string> = {}): Reply {
  return typed('application/json')(JSON.stringify(value), status, headers);
}

/** Sends the client to another address with a GET. */
export function redirect(location: string, headers: Record<string, string> = {}): Reply {
  return { status: 302, headers: { Location: location, ...headers } };
}

/** Ends the request with an error body in the form that both API versions use. */
export function refuse(status: number, error: string, description: string, more: object = {}): never {
  throw new Refusal(json({ error, error_description: description, ...more }, status));
}

/** Makes a text safe as content or as an attribute value, in HTML and in XML. */
export function escapeMarkup(text: string): string {
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}

/** The value of a request's cookie. */
export function cookie(call: Call, name: string): string | undefined {
  const pairs = (call.headers.cookie ?? '').split(';').map((pair) => pair.trim().split('='));
  return pairs.find(([key]) => key === name)?.[1];
}

/** The value of a JSON text; anything else is a bad request. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return refuse(400, 'invalid_request', 'Malformed JSON.');
  }
}

/** The members of a JSON object; anything else is a bad request. */
export function parseObject(text: string): Record<string, unknown> {
  const value = parseJson(text);
  return isPlainObject(value) ? value : refuse(400, 'invalid_request', 'A JSON object is expected.');
}

/** The address, resolved against another; a malformed one is a bad request. */
export function parseAddress(address: string, base: string): URL {
  return URL.canParse(address, base) ? new URL(address, base) : refuse(400, 'invalid_request', 'Malformed address.');
}

/** The values of a pattern's ":name" segments in a path, still encoded; undefined when the path is another. */
export function matchPath(pattern: string, path: string): Record<string, string> | undefined {
  const expression = pattern.replaceAll('.', '\\.').replace(/:(\w+)/g, '(?<$1>[^/]+)');
  const match = new RegExp(`^${expression}$`).exec(path);
  return match ? { ...match.groups } : undefined;
}

/** Reads a request's body and gathers its fields. */
export async function readCall(request: IncomingMessage): Promise<Call> {
  const { method = 'GET', url = '/', headers } = request;
  const type = headers['content-type'] ?? '';
  const isJson = type.includes('application/json');
  const isForm = type.includes('x-www-form-urlencoded');
  const body = await readBody(request, isJson || isForm ? MAX_TEXT_BYTES : MAX_UPLOAD_BYTES);
  const origin = `http://${headers.host}`;
  const { searchParams } = parseAddress(url, origin);
  const members = isJson ? parseObject(body.toString()) : {};

  const fields = new URLSearchParams(isForm ? body.toString() : '');
  for (const [name, value] of [...Object.entries(members), ...searchParams]) {
    if (typeof value === 'string') fields.append(name, value);
  }
  return { method, origin, url, headers, fields, json: members, body };
}

/** What is too much is read all the same, and dropped: a client hears no answer while it is still sending. */
async function readBody(request: IncomingMessage, maxBytes: number): Promise<Buffer> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of request) {
    size += piece.length;
    if (size <= maxBytes) pieces.push(piece);
  }
  return size <= maxBytes ? Buffer.concat(pieces) : refuse(413, 'invalid_request', 'The request is too large.');
}

/** Writes an answer. Nothing that this server says may be cached. */
export async function send(response: ServerResponse, { status, headers, body }: Reply): Promise<void> {
  response.writeHead(status, { 'Cache-Control': 'no-store', 'X-Content-Type-Options': 'nosniff', ...headers });
  if (body === undefined || typeof body === 'string' || body instanceof Uint8Array) {
    response.end(body);
    return;
  }
  // A client that hangs up and a body that is cut on purpose both end with a closed connection.
  await pipeline(Readable.from(body), response).catch(() => response.destroy());
}
