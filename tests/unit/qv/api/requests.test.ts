/*
 * Checks how requests are addressed, how answers and failures are read, and how a download goes on
 * after an answer that is not yet the file. Most answers are built by hand, as native failure
 * reports or data: URLs, so that one status, header or body can be varied at a time. The download
 * tests share one settings object: the table compares downloadRetry's result with those settings
 * plus the changed fields, and the later tests run FileDownloadOperation over a fake
 * native.fileTransfer to count transfers and see what is sent. Platform checks are spied on where
 * the outcome depends on the host.
 */
import { native } from 'platform/native';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { Account } from 'qv/accounts/account';
import { User } from 'qv/accounts/user';
import { AjaxOperation } from 'qv/api/ajax-operation';
import { APIError } from 'qv/api/api-error';
import { downloadRetry } from 'qv/api/download-retry';
import { FileDownloadOperation } from 'qv/api/filedownload-operation';
import { NativeHttpError } from 'qv/api/native-http-error';
import { NetworkOperation, type RequestSettings } from 'qv/api/network-operation';
import { URL } from 'qv/api/url';
import { APIV1 } from 'qv/api/v1/api-v1';
import { StorageAPIV1 } from 'qv/api/v1/storage-api-v1';
import { APIV2 } from 'qv/api/v2/api-v2';
import { StorageAPIV2 } from 'qv/api/v2/storage-api-v2';
import { Environment } from 'qv/environment/environment';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { failureOf } from 'support/accounts';
import { useDeviceHost } from 'support/device';
import { startServer } from 'support/server';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

useDeviceHost();

/**
 * The headers are given as a JSON string, not as an object, because that is the form in which the
 * failure readers get them from a transfer.
 */
const report = (http_status: number, headers: object = {}, body = '') => ({
  code: 5,
  source: '',
  target: '',
  http_status,
  headers: JSON.stringify(headers),
  body,
});
const answer = (...parts: Parameters<typeof report>) => new NativeHttpError(report(...parts));
const JSON_TYPE = { 'content-type': 'application/json; charset=utf-8' };

describe('URL', () => {
  // Equality ignores case, even in the path, as well as the fragment, a trailing slash and the
  // scheme's default port, 80 or 443. The query and other ports count, so x=1 differs from x=2 and
  // port 8443 differs from none.
  test.each([
    ['HTTP://Host:80/Path', 'http://host/path', true],
    ['https://h/', 'https://h', true],
    ['https://h/a#x', 'https://h/a#y', true],
    ['https://h:443?x=1', 'https://h/?x=1', true],
    ['https://h?x=1', 'https://h?x=2', false],
    ['https://h:8443', 'https://h', false],
  ])('%s equals %s: %s', (a, b, equal) => {
    expect(new URL(a).equals(new URL(b))).toBe(equal);
  });

  // The first link in the text wins, and brackets in a label or parentheses in an address are kept
  // when they are balanced. A bare address counts as a link when it is the entire text, not when
  // it stands inside a sentence.
  test.each([
    ['See [Sales](https://h/x) here', { label: 'Sales', href: 'https://h/x' }],
    ['[1]\n[a [b]](https://h/(x))', { label: 'a [b]', href: 'https://h/(x)' }],
    ['HYPERLINK("https://h/x", "Sales")', { label: 'Sales', href: 'https://h/x' }],
    ['[Tea](https://h/t) or [Milk](https://h/m)', { label: 'Tea', href: 'https://h/t' }],
    ['https://h/x', { label: 'https://h/x', href: 'https://h/x' }],
    ['Sales (2025) [sic]', null],
    ['As on https://h/x today', null],
  ])('the link in %j', (text, link) => {
    expect(URL.ParseMarkDown(text)).toEqual(link);
  });

  test('a long text that keeps beginning a link is read at once', () => {
    // The last three characters, or fewer for a shorter start, are repeated 100,000 times, so
    // nearly every position looks like the beginning of a link that is never finished. A parser
    // that searched to the end from each of them would run into the test's time limit.
    for (const start of ['[](', '[', '](', 'HYPERLINK("","']) {
      expect(URL.ParseMarkDown(start + start.slice(-3).repeat(100_000))).toBeNull();
    }
  });

  test('takes apart addresses without a path, and relative ones', () => {
    const url = new URL(' orlani://h:8080?a=x%20y#top ');
    // The surrounding blanks are dropped. The pathname reads as a slash although the address has
    // none, while href below keeps the address as it was written.
    expect(url).toMatchObject({ protocol: 'orlani', hostname: 'h', port: '8080', pathname: '/', fragment: 'top' });
    // Query values stay encoded, so a caller that wants the blank in x%20y has to decode it.
    expect(url.queryParams).toEqual({ a: 'x%20y' });
    expect(url.href).toBe('orlani://h:8080?a=x%20y#top');
    expect(String(new URL('/help?x=1'))).toBe('/help');
  });

  test.each([
    [PkFieldType.URL, 'example.com', 'http://example.com'],
    [PkFieldType.URL, 'javascript:alert(1)//https://', undefined],
    [PkFieldType.PHONE, '555', 'tel:555'],
    [PkFieldType.EMAIL, 'a@b', 'mailto:?to=a@b'],
    [PkFieldType.ADDRESS, '1 Main & 2nd', 'https://maps.example.com/maps?q=1%20Main%20%26%202nd'],
    [PkFieldType.STRING, 'See [Sales](https://h/x).', 'https://h/x'],
    [PkFieldType.STRING, 'HYPERLINK("orlani://h?type=document", "Open")', 'orlani://h?type=document'],
    [PkFieldType.STRING, '[x](javascript:alert(1))', undefined],
    [PkFieldType.STRING, 'plain', undefined],
  ])('the link of a cell of type %s holding %s', (type, value, link) => {
    expect(URL.URLWithContext(value, type)).toBe(link);
  });
});

describe('answers that are not data', () => {
  // The same page is read in two ways: a GET can be repeated in a web view, so its address is
  // passed on as context, whereas a request without a type fails with AUTH_SSO and no context.
  test.each([
    { type: 'GET', failure: { code: 'WEB_VIEW' }, hasContext: true },
    { type: undefined, failure: { code: 'AUTH_SSO' }, hasContext: false },
  ] as const)('a page in answer to $type is $failure.code', async ({ type, failure, hasContext }) => {
    const url = `${(await startServer()).url[2]}/sso/session`;
    const error = await failureOf(new AjaxOperation({ url, type }).execute());
    expect(error).toEqual(new APIError(failure.code, { origin: url, context: hasContext ? url : undefined }));
  });

  test('an instruction names the page to open', async () => {
    const data = { openWindow: 'https://idp/login', callback: 'done' };
    // A data: URL serves as the answer, so the JSON is read by the real request code without a
    // server.
    const url = `data:application/json,${JSON.stringify(data)}`;
    const error = await failureOf(new AjaxOperation({ url, type: 'GET' }).execute());
    // The context is the page to open, not the address that was asked, and the whole instruction
    // is kept in data so that the callback name is not lost.
    expect(error).toMatchObject({ code: 'WEB_VIEW', context: data.openWindow, data });
  });

  test('a binary request can still read the text of a 401', async () => {
    const server = await startServer();
    await server.set({ gate: 'workflow' });
    // Asking for binary data changes how the reply's body can be read, yet the failure must still
    // be recognised as a workflow and carry its realm.
    const error = await failureOf(new AjaxOperation({ url: `${server.url[2]}/api`, dataType: 'binary' }).execute());
    expect(error).toMatchObject({ code: 'AUTH_WORKFLOW', context: { realm: 'Orlani' } });
  });
});

describe('a folder listing', () => {
  const list = (version: 1 | 2, body: string) => {
    // The body is encoded because characters such as a hash or a percent sign would otherwise
    // change the data: URL and with it the answer under test.
    const url = `data:${version === 1 ? 'text/xml' : 'application/json'},${encodeURIComponent(body)}`;
    const api = version === 1 ? APIV1.fromResponse({}) : APIV2.fromResponse({});
    // Only the address is replaced. The request, the parsing and the check of the answer are the
    // real ones of the chosen version.
    vi.spyOn(api, 'bridge').mockReturnValue({ url, data: {} });
    const user = User.fromObject({ oauthToken: { accessToken: 'T' } });
    const storage = api.version === '1' ? new StorageAPIV1(api) : new StorageAPIV2(api);
    return storage.getContents({ user, account: new Account() }, { zpx_only: true, show_recalled: true }).execute();
  };

  // Missing contents, null contents and a count of zero all mean an empty folder, in contrast to
  // the answers refused below.
  test.each([
    [1, '<Contents/>'],
    [1, '<Response> <ContentList count="0"/> </Response>'],
    [2, '{}'],
    [2, '{"contents":null,"total":0}'],
  ] as const)('of version %i is empty: %s', async (version, body) => {
    expect(await list(version, body)).toEqual([]);
  });

  // An answer with an error, with stray text or with an entry that has no fields must fail. Read
  // as an empty list, it would make a server's trouble look like a folder without documents.
  test.each([
    [1, '<Error/>'],
    [1, '<Contents>Try again later</Contents>'],
    [1, '<Page><Content>Try again later</Content></Page>'],
    [2, '{"contents":""}'],
    [2, '{"contents":[{}]}'],
    [2, '{"contents":[],"error":"timeout"}'],
  ] as const)('of version %i is refused: %s', async (version, body) => {
    expect(await failureOf(list(version, body))).toEqual(new Error('The answer is not a folder listing'));
  });
});

describe('reading a failure', () => {
  const [v1, v2] = [APIV1.fromResponse({}), APIV2.fromResponse({})];
  // The last two columns are the codes for version 1 and version 2. They differ twice: a 401 that
  // mentions an invalid device is device_blocked for version 1 but stays invalid_token for version
  // 2, and a bare 403 means something to version 2 only. An HTML content type or status 500 gives
  // no code, whatever the body says.
  test.each([
    [400, {}, { error: 'invalid_grant' }, 'invalid_grant', 'invalid_grant'],
    [400, {}, { error: 'invalid_grant', error_reason: 'revoked' }, 'device_blocked', 'device_blocked'],
    [400, {}, { error: 'invalid_grant', error_description: 'device is locked' }, 'device_locked', 'device_locked'],
    [
      401,
      JSON_TYPE,
      { error: 'invalid_token', error_description: 'Invalid Device' },
      'device_blocked',
      'invalid_token',
    ],
    [401, { 'content-type': 'text/html' }, { error: 'invalid_token' }, undefined, undefined],
    [403, {}, {}, undefined, 'access_denied'],
    [500, JSON_TYPE, { error: 'device_wipe' }, undefined, undefined],
  ])('%i %j %j', (status, headers, body, code1, code2) => {
    const error = answer(status, headers, JSON.stringify(body));
    expect([v1.parseFail(error)?.code, v2.parseFail(error)?.code]).toEqual([code1, code2]);
  });
});

describe('building requests', () => {
  const serverURL = 'https://h/app/';
  const user = User.fromObject({ serverURL, oauthToken: { accessToken: 'T' } });
  // This user has no token, which separates the requests that insist on one from those that do
  // not.
  const stranger = User.fromObject({ serverURL });

  test('version 1 puts templates on the origin and its fixed paths below the server URL', () => {
    const api = APIV1.fromResponse({ resources: { user: '/u', portal: '/p/:portal_uid' }, auth_methods: ['bearer'] });
    const setRequestHeader = vi.fn();
    const get = api.bridge(user, 'user');
    // The token of a GET travels in a header that is set just before sending, so the data stays
    // empty. The POST below carries it in its data instead.
    get.beforeSend?.({ setRequestHeader });
    expect([get.url, get.data]).toEqual(['https://h/u', {}]);
    expect(setRequestHeader).toHaveBeenCalledWith('Authorization', 'Bearer T');
    expect(api.bridge(user, 'user', 'POST').data).toEqual({ access_token: 'T' });

    // The document's uid is already encoded and must go into the path unchanged; encoding it again
    // would turn %20 into %2520.
    const ids = { portalUid: 'P', orlaniUid: 'D%201' };
    const download = api.bridge(stranger, 'orlani_download', 'POST', ids);
    expect(download).toEqual({ url: 'https://h/app/SourceManager/P/D%201', type: 'POST', data: ids });
    expect(() => api.bridge(stranger, 'user')).toThrow('Missing token for request to user');
    expect(() => api.bridge(user, 'portal')).toThrow('Missing portal_uid for request to portal');
  });

  // In version 2 the server describes each method of a resource separately, with its own path
  // template and required parameters, so a method that is not listed cannot be built.
  const requests = { GET: { url: '/d/{{:uid}}', params: { required: ['uid'] } } };
  const api = APIV2.fromResponse({ resources: { file: { type: 'token', requests } } });

  test('version 2 encodes what goes into a path and says what is missing', () => {
    // The slash and the question mark in the uid are encoded so that they cannot split the path or
    // start a query. The time is in milliseconds: 784887151000 becomes 08:12:31 GMT on 15 November
    // 1994 in the header.
    expect(api.bridge(user, 'file', 'GET', { uid: 'a/b?c', lastModified: 784887151000 })).toMatchObject({
      url: 'https://h/app/d/a%2Fb%3Fc',
      data: { access_token: 'T', lastModified: 784887151000 },
      headers: { 'If-Modified-Since': 'Tue, 15 Nov 1994 08:12:31 GMT', 'X-Orlani-Capabilities': expect.any(String) },
    });
    expect(() => api.bridge(user, 'file')).toThrow('Missing uid for request to file');
    expect(() => api.bridge(stranger, 'file', 'GET', { uid: 1 })).toThrow('Missing token for request to file');
    expect(() => api.bridge(user, 'file', 'PUT')).toThrow('Invalid method, PUTfor API v2 Resource: file');
  });

  test("a hosting page's CSRF token goes to that page's server only", () => {
    native.appinfo = { platform: 'browser' };
    $.ajaxSetup({ 'X-CSRF-Token': 'C' });
    // ajaxSetup changes defaults for the entire page, so the token has to be emptied again before
    // other tests build requests.
    onTestFinished(() => void $.ajaxSetup({ 'X-CSRF-Token': '' }));
    const own = User.fromObject({ serverURL: location.origin, oauthToken: { accessToken: 'T' } });
    // The exact comparison also shows that the capabilities header of the previous test is not
    // sent in the browser host.
    expect(api.bridge(own, 'file', 'GET', { uid: 1 }).headers).toEqual({ 'X-CSRF-Token': 'C' });
    expect(api.bridge(user, 'file', 'GET', { uid: 1 }).headers).toEqual({});
  });
});

describe('the steps of a download', () => {
  // Token, Authorization and CSRF token are credentials; the refresh fields and If-Modified-Since
  // are not. The tests below rely on this mix to see which part survives a change of origin.
  const data = { access_token: 'T', refresh: true, last_refresh_date: 5 };
  const headers = { Authorization: 'basic x', 'X-CSRF-Token': 'C', 'If-Modified-Since': 'then' };
  const settings: RequestSettings = { url: 'https://h/P/D', type: 'POST', data, headers };

  // A 202 means wait and ask again. The address comes from the job or the Location header, and the
  // delay from the retry value: without one, or with 0, it is 1 second, and 9999999 is cut to
  // 3600. A job's status address is fetched with GET, while a plain Location keeps the POST.
  test.each([
    {
      error: answer(202, JSON_TYPE, '{"job":{"retry_after":5,"status_uri":"/jobs/1"}}'),
      next: { url: 'https://h/jobs/1', type: 'GET', data },
      delaySeconds: 5,
    },
    {
      error: answer(202, { location: '/later', 'retry-after': '2' }),
      next: { url: 'https://h/later' },
      delaySeconds: 2,
    },
    { error: answer(202), next: {}, delaySeconds: 1 },
    { error: answer(202, { 'retry-after': '0' }), next: {}, delaySeconds: 1 },
    { error: answer(202, { 'retry-after': '9999999' }), next: {}, delaySeconds: 3600 },
    { error: answer(201), next: { data: { access_token: 'T' } }, delaySeconds: 0 },
    {
      error: answer(200, {}, '<R><TaskId>42</TaskId></R>'),
      next: { url: 'https://h/P/42', data: { zpx_only: true, access_token: 'T' } },
      delaySeconds: 0,
    },
    {
      error: answer(200, {}, '<R><TaskId>D</TaskId></R>'),
      next: { data: { zpx_only: true, access_token: 'T' } },
      delaySeconds: 1,
    },
    {
      error: answer(303, { Location: 'https://elsewhere/f' }),
      next: {
        url: 'https://elsewhere/f',
        type: 'GET',
        data: { refresh: true, last_refresh_date: 5 },
        headers: { 'If-Modified-Since': 'then' },
      },
      delaySeconds: 1,
    },
  ])('$error.status goes on with $next', ({ error, next, delaySeconds }) => {
    const retry = downloadRetry(settings, error);
    expect([retry?.settings, retry?.delaySeconds]).toEqual([{ ...settings, ...next }, delaySeconds]);
  });

  test('a job on another origin is polled after a second, without the credentials', async () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const download = vi.fn();
    // Only the first transfer fails. The second one is left unanswered, so the polling stops there
    // and its arguments can be read. The address without a scheme takes https from the request.
    download.mockImplementationOnce((_source, _target, _success, fail) => fail(report(202, { Location: '//far/job' })));
    native.fileTransfer = { create: () => ({ download, abort: vi.fn() }) };
    new FileDownloadOperation(settings, null, null, 'file').execute();
    // The delay is pinned from both sides: after 999 milliseconds there is still one transfer, and
    // one millisecond more starts the second.
    await vi.advanceTimersByTimeAsync(999);
    expect(download).toHaveBeenCalledOnce();
    await vi.advanceTimersByTimeAsync(1);
    const [source, , , , , options] = download.mock.calls[1];
    expect([source, options.headers, options.body]).toEqual([
      'https://far/job',
      { 'If-Modified-Since': 'then' },
      { refresh: true, last_refresh_date: 5 },
    ]);
  });

  const toProvider = (query: string) => report(302, { Location: `https://idp/${query}`, 'Content-Type': 'text/html' });
  // The transfers column tells a failure that ends at once from one that is retried. The first 201
  // leads to a second transfer, and a 201 in answer to that ends the download. A redirect to a
  // provider becomes AUTH_SSO, or WEB_VIEW with the return address as origin if the provider's
  // query names one.
  test.each([
    {
      name: 'a full disk',
      given: { code: 1, source: '', target: '', errorThrown: 'No room' },
      transfers: 1,
      failure: new Error('The download could not be saved: No room'),
    },
    { name: 'a repeated 201', given: report(201), transfers: 2, failure: { status: 201 } },
    { name: 'an unreadable job', given: report(202, JSON_TYPE, '?'), transfers: 1, failure: { status: 202 } },
    { name: 'Digest', given: report(401, { 'www-authenticate': 'Digest' }), transfers: 1, failure: { status: 401 } },
    { name: 'a provider, on Windows', given: toProvider(''), transfers: 1, failure: { code: 'AUTH_SSO' } },
    {
      name: 'a provider that returns, on Windows',
      given: toProvider('?redirect_uri=https%3A%2F%2Fh%2Fback'),
      transfers: 1,
      failure: { code: 'WEB_VIEW', origin: 'https://h/back' },
    },
  ])('$name ends the download', async ({ name, given, transfers, failure }) => {
    // The case's name decides the platform: a name that ends in Windows turns the check on, so
    // renaming a case can change what it tests.
    vi.spyOn(Environment, 'isWindows').mockReturnValue(name.endsWith('Windows'));
    // The failure is reported in a microtask, after download has returned, as a real transfer
    // would report it.
    const download = vi.fn((_source, _target, _success, fail) => queueMicrotask(() => fail(given)));
    native.fileTransfer = { create: () => ({ download, abort: vi.fn() }) };
    expect(await failureOf(new FileDownloadOperation(settings, null, null, 'file').execute())).toMatchObject(failure);
    expect(download).toHaveBeenCalledTimes(transfers);
  });

  test('a redirect that nobody waits for asks for no password in the hosted client', async () => {
    vi.spyOn(Environment, 'isChrome').mockReturnValue(true);
    const prompt = vi.spyOn(NetworkOperation, '_authenticationPrompt');
    // The follow-up request is met by a Basic challenge, which would lead to the password prompt
    // if prompting were allowed.
    vi.spyOn($, 'ajax').mockReturnValue(
      $.Deferred().reject({ status: 401, getResponseHeader: () => 'Basic realm="x"' }, 'error', '') as never,
    );
    const download = vi.fn((_source, _target, _success, fail) => queueMicrotask(() => fail(report(302))));
    native.fileTransfer = { create: () => ({ download, abort: vi.fn() }) };
    // The flag has to be set before execute, since the challenge is handled while the operation
    // runs.
    const unattended = setProperties(new FileDownloadOperation(settings, null, null, 'file'), { mayPrompt: false });
    // The caller sees the transfer's own 302, not the 401 that came up while following it.
    expect(await failureOf(unattended.execute())).toMatchObject({ status: 302 });
    expect(prompt).not.toHaveBeenCalled();
  });
});
