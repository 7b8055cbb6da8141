// What a failing server, or something in front of it, sends in place of an answer.
import type { ServerResponse } from 'node:http';

export type BadAnswer = (response: ServerResponse) => void;

const reply = (status: number, type: string, body: string): BadAnswer => {
  return (response) => response.writeHead(status, { 'Content-Type': type }).end(body);
};

export const jsonAnswer = (body: string): BadAnswer => reply(200, 'application/json', body);

/** Repeats the request at the same path of the server, under the name "localhost" or as an address. */
const redirect =
  (toOtherName: boolean, mark = 'moved'): BadAnswer =>
  (response) => {
    const { headers, url } = response.req;
    const [name, port] = (headers.host ?? '').split(':');
    const otherName = name === 'localhost' ? '127.0.0.1' : 'localhost';
    const Location = `http://${toOtherName ? otherName : name}:${port}${url}${url?.includes('?') ? '&' : '?'}${mark}`;
    response.writeHead(307, { Location, 'Access-Control-Allow-Origin': '*' }).end();
  };

/** A redirect for whoever shows a token. Others are refused, or sent to a login page that no script can read. */
const redirectWithToken =
  (toOtherName: boolean): BadAnswer =>
  async (response) => {
    const { method, url, headers } = response.req;
    let body = '';
    for await (const chunk of response.req) body += chunk;
    if (headers.authorization || /_token=/.test(url + body)) redirect(toOtherName)(response);
    else if (method === 'POST' && !body) reply(401, 'text/plain', 'Who are you?')(response);
    else response.writeHead(302, { Location: 'http://localhost:1/login' }).end();
  };

export const BAD_ANSWERS: Record<string, BadAnswer> = {
  'a cut connection': (response) => response.destroy(),
  'half a body': (response) => response.writeHead(200, { 'Content-Length': 999 }).write('{', () => response.destroy()),
  'a redirect': redirect(false),
  // The server looks for a token in the header last.
  'a redirect to where no header is read': redirect(false, 'moved&oauth_token=none'),
  'a redirect to another origin': redirect(true),
  'a redirect of those who show a token': redirectWithToken(false),
  'a redirect to another origin of those who show a token': redirectWithToken(true),
  'not found': reply(404, 'text/plain', 'Not found'),
  'a gateway’s error page': reply(502, 'text/html', '<h1>Bad gateway</h1>'),
  'an empty body': reply(200, 'text/plain', ''),
  'other bytes': reply(200, 'application/octet-stream', 'PK\x03\x04 and no more'),
  'broken JSON': jsonAnswer('{"contents":['),
  'JSON of another shape': jsonAnswer('[1]'),
  'an error as a success': jsonAnswer('{"error":"maintenance"}'),
  'JSON about something else': jsonAnswer('{"status":"maintenance"}'),
  'XML about something else': reply(200, 'text/xml', '<Status code="maintenance"/>'),
  'a script': reply(200, 'text/javascript', 'reportError(new Error("The answer ran"))'),
};
