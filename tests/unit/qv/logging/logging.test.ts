/*
 * Tests the loggers from the calls that record an event to the places where it ends up: the
 * developer log, batches for the server, posted requests and a list in the page. The loggers are
 * shared by the whole module, and events logged on the deeper one also reach the appenders of
 * root. Tests therefore attach their appenders to root and destroy it afterwards. A table in the
 * middle fixes how failures of many kinds are put into words, with particular care that texts
 * marked "secret" stay out.
 */
import { describeError, getLogger, Level } from 'platform/logging';
import { Cancel } from 'qv/api/cancel';
import { HttpError } from 'qv/api/http-error';
import { ApiAppender } from 'qv/logging/api-appender';
import { ClientLoggerFactory } from 'qv/logging/client-logger-factory';
import { DevAppender } from 'qv/logging/dev-appender';
import type { LogEvent } from 'qv/logging/log-event';
import { LogLevel } from 'qv/logging/log-level';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';
import { afterEach, describe, expect, test, vi } from 'vitest';

const options = DeveloperOptions.getInstance();
const root = getLogger('test');
const logger = getLogger('test.deep.Writer');

const messagesOf = (log: DevAppender) => JSON.parse(log.toJSON()).map((event: LogEvent) => event.message);

/** The developer log as a new start of the app would make it. */
function restart(): DevAppender {
  // Detaches the earlier appender first, or it would go on collecting and storing beside the new
  // one. The new appender picks up stored events by itself if persistence is on.
  root.destroy();
  const log = new DevAppender();
  root.addAppender(log);
  return log;
}

afterEach(() => {
  // Both the option and the logger outlive a test, so a later one would otherwise start with old
  // events or appenders.
  options.persistentLogging = false;
  root.destroy();
  vi.useRealTimers();
});

test('levels have bands', () => {
  // A level belongs to the band that starts at or below it: 59999 is still ERROR, and 9999 lies
  // below the first band. The method is passed on its own, so it must work without its class as
  // this.
  expect([9999, 20000, 59999, 70000].map(LogLevel.fromNumeric)).toEqual([undefined, 'DEBUG', 'ERROR', 'FATAL']);
});

describe('the developer log', () => {
  test('lists the events of descendant loggers that reach the level, one to a line', () => {
    // Stops the clock at 5, which is the time expected in each line.
    vi.useFakeTimers({ now: 5 });
    const log = restart();
    expect(log.toJSON()).toBe('[\n]');
    logger.trace('too fine');
    // The error's text is "secret", but the line shows just its status. The warning after it has
    // no arguments and is written as "-".
    logger.info('first', new HttpError('secret'));
    root.warn();
    expect(log.toJSON().split('\n')).toEqual([
      '[',
      '',
      '{"level":30000,"time":5,"message":"first: HTTP error 403","category":"test.deep.Writer"},',
      '{"level":40000,"time":5,"message":"-","category":"test"}',
      ']',
    ]);
  });

  test('keeps the last 2000 events across a restart, until persistence is turned off', () => {
    restart();
    // These events are logged before persistence is on and must be stored all the same. Number
    // 2001 then pushes out number 1, so the new log holds 2 to 2001.
    for (let count = 1; count <= 2000; count++) logger.info(count);
    options.persistentLogging = true;
    logger.info(2001);

    const log = restart();
    expect(messagesOf(log)).toEqual(Array.from({ length: 2000 }, (_, index) => index + 2));
    // Turning the option off empties the log in memory as well as the store.
    options.persistentLogging = false;
    expect([log.events, localStorage.getItem(DevAppender.LOCAL_STORAGE_KEY)]).toEqual([[], '']);
  });

  test('survives an event that has no JSON form, and a damaged store', () => {
    vi.spyOn(console, 'error').mockReturnValue();
    options.persistentLogging = true;
    // This is not valid JSON, so the appender has to begin with no events instead of failing at
    // the start.
    localStorage.setItem(DevAppender.LOCAL_STORAGE_KEY, '[{');
    restart();
    // The window refers to itself and cannot be turned into JSON. A placeholder takes the event's
    // place, so that the error logged next is still stored.
    logger.info({ window });
    logger.error(new Error('Broken'));
    expect(messagesOf(restart())).toEqual(['Unstringifiable LogEvent', expect.stringContaining('Error: Broken')]);
  });
});

// The refusal and the 404 answer keep their status and lose their text. In the address, everything
// from the question mark to the next space goes, including the comma: "b?oauth_token=secret,
// sorry" becomes "b sorry".
test.each([
  { kind: 'an error', failure: new TypeError('Broken'), reason: /^TypeError: Broken\n +at / },
  {
    kind: 'an error with a cause',
    failure: new Error('Failed to open', { cause: new RangeError('Too new') }),
    reason: /^Error: Failed to open\n[\s\S]*\nCaused by RangeError: Too new\n/,
  },
  {
    kind: 'a DOM exception',
    failure: new DOMException('Full', 'QuotaExceededError'),
    reason: /^QuotaExceededError: Full/,
  },
  {
    kind: 'an event of a failed request',
    failure: Object.defineProperty(new Event('error'), 'target', { value: { error: new RangeError('Too new') } }),
    reason: /"type":"error","target":{"error":{"name":"RangeError","message":"Too new"}}/,
  },
  { kind: 'a refusal', failure: new HttpError('secret'), reason: /^HTTP error 403$/ },
  { kind: "the page library's answer", failure: { status: 404, responseText: 'secret' }, reason: /^{"status":404}$/ },
  { kind: "a user's change of mind", failure: new Cancel(), reason: /Cancel/ },
  {
    kind: 'a text with an address',
    failure: 'No route to https://a.example/b?oauth_token=secret, sorry',
    reason: /^No route to https:\/\/a.example\/b sorry$/,
  },
  { kind: 'nothing', failure: undefined, reason: /^no reason given$/ },
])('the reason for the log can be told from $kind', ({ failure, reason }) => {
  expect(describeError(failure)).toMatch(reason);
});

describe('the API appender', () => {
  test('sends at intervals, the last events together, and cuts long batches', () => {
    vi.useFakeTimers();
    const batches: string[] = [];
    const appender = new ApiAppender((text) => batches.push(text));
    appender.setOption('timed', true);
    appender.setOption('batchSize', '2');
    root.addAppender(appender);

    // Four events give three batches: the long one cut to 4000 characters, "a" alone, and "b" with
    // "c" as the last two. Nothing is sent until the timer fires.
    for (const message of ['x'.repeat(5000), 'a', 'b', 'c']) logger.info(message);
    expect(batches).toEqual([]);
    vi.advanceTimersByTime(1000);

    expect(batches[0]).toHaveLength(4000);
    expect(batches.slice(1).map((text) => JSON.parse(text))).toMatchObject([
      [{ message: 'a' }],
      [{ message: 'b' }, { message: 'c' }],
    ]);
    // An appender that is already in use refuses a change of this option.
    expect(() => appender.setOption('timed', false)).toThrow("option 'timed' may not be set");
  });
});

describe('a factory logger', () => {
  test('posts its tags and custom fields, and gains those of a second factory', () => {
    const fetch = vi.spyOn(window, 'fetch').mockResolvedValue(new Response());
    // Tags may come as text with commas or as an array. The second factory returns the same
    // logger, skips the unknown type and adds "c", while "b" is not repeated.
    const made = new ClientLoggerFactory('test', { type: 'ajax', target: '/log', threshold: Level.INFO }, 'a, b');
    expect(new ClientLoggerFactory('test', [{ type: 'inPage' }, { type: 'unknown' }], ['b', 'c'])).toBe(root);

    made.debug('quiet');
    // The event's own tag comes before those of the logger, and the number 2 is posted as text.
    // The debug call is below the ajax threshold, so there is one request, yet the list in the
    // page shows both.
    made.warn('loud', null, null, { tags: 'own', page: 2 });

    expect(fetch).toHaveBeenCalledOnce();
    expect(JSON.parse(String(fetch.mock.calls[0][1]?.body))).toMatchObject([
      { message: 'loud', level: 'WARN', tags: '["own","a","b","c"]', page: '2', loadId: expect.any(String) },
    ]);
    expect(Object.keys(made.appenders)).toEqual(['ajax', 'inPage']);
    expect(document.querySelector('#in-page-logger')?.textContent).toMatch(/quiet.*loud/s);
    made.destroy();
    expect(document.querySelector('#in-page-logger')).toBeNull();
  });

  test('sends client events to the server', () => {
    const send = vi.spyOn(XMLHttpRequest.prototype, 'send').mockReturnValue();
    new ClientLoggerFactory('test', { type: 'api', target: 'clientEvents' }).info('hello');
    // Parsed twice because the events travel as JSON text inside a JSON body.
    expect(JSON.parse(JSON.parse(String(send.mock.calls[0][0])).events)).toMatchObject([{ message: 'hello' }]);
  });

  test('refuses an incomplete configuration', () => {
    // Without a target the ajax type has nowhere to post, so the constructor throws at once,
    // naming the parameter "url".
    expect(() => new ClientLoggerFactory('test', { type: 'ajax' })).toThrow(/MissingParameterError.*"url"/);
  });
});
