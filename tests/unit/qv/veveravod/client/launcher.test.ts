/*
 * Runs the start of the client from the first splash label to the first document, with scripts,
 * page events and time under the test's control. The start helper passes fake scripts to launch
 * and hands back the means to open a document, while the tests advance a fake clock and dispatch
 * the events that report progress. A wasm flag set before every test selects the browser path, and
 * the packaged-app tests clear it and put plain elements in the place of the native modules. The
 * remaining tests cover browser support and the links built for an enterprise server.
 */
import { createEmbedBridge } from 'launcher/embed-bridge';
import { native } from 'platform/native';
import { Environment } from 'qv/environment/environment';
import { isSupported } from 'qv/veveravod/client/appService/browser-support';
import { BRIDGE_EMBED, type Embed, ENGINE_EMBED, publishEmbeds } from 'qv/veveravod/client/appService/embeds';
import { LaunchSplashScreen } from 'qv/veveravod/client/appService/launch-splash-screen';
import { pageLink } from 'qv/veveravod/client/appService/page-link';
import type { LauncherScripts } from 'qv/veveravod/client/chrome-client';
import { launch } from 'qv/veveravod/client/naClApp';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

const CHROME_43 = 'Mozilla/5.0 Chrome/43.0.1';
const FIREFOX = 'Mozilla/5.0 Firefox/120.0';

/**
 * A promise that stays pending holds the start at the stage that waits for it.
 */
const never = () => new Promise<never>(() => {});
/**
 * The asynchronous variant also lets promise callbacks run between timers, which a start made of
 * awaited steps needs in order to move on.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
const splash = () => LaunchSplashScreen.getInstance();

let holder: HTMLElement;

beforeEach(() => {
  vi.useFakeTimers();
  // The splash is a singleton, so without this reset a test would get the instance, label and
  // timers of the one before, tied to a holder that has been removed.
  Reflect.set(LaunchSplashScreen, 'instance', undefined);
  holder = document.body.appendChild(Object.assign(document.createElement('div'), { id: 'holder' }));
  window.globalFeatures = { wasm: true };
});

afterEach(() => {
  vi.useRealTimers();
  holder.remove();
  localStorage.clear();
});

/** A client that builds its first screen as soon as it may, and scripts that load at once unless `changes` differ. */
function start(changes: Partial<LauncherScripts> = {}) {
  const client = {
    raiseReady: () => void document.dispatchEvent(new Event('UILoaded')),
    openPageLink: vi.fn(() => null),
    onFirstDocument: vi.fn<(callback: () => void) => void>(),
  };
  const loaded = async () => undefined;
  const scripts = { bridges: { browser: loaded, chrome: loaded }, engine: vi.fn(loaded) };
  // The changes are spread last, so a test can replace the main script, the engine or the bridges
  // one by one.
  const launcher = launch({ ...scripts, main: async () => ({ LauncherHandles: client }), ...changes });
  // Opening a document means calling the callback that the launcher registered last. Before any
  // registration this does nothing, so a test has to let the start proceed first.
  return { launcher, client, scripts, openDocument: () => client.onFirstDocument.mock.lastCall?.[0]() };
}

/**
 * An empty mimeTypes object plays a browser without the module type that the default one lists.
 */
function playBrowser(agent: string, mimeTypes: object = { 'application/x-pnacl': {} }): void {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent);
  vi.spyOn(navigator, 'appVersion', 'get').mockReturnValue(agent);
  vi.spyOn(navigator, 'mimeTypes', 'get').mockReturnValue(mimeTypes as MimeTypeArray);
}

// On the chrome platform version 43 passes and 42 does not, and the module type is needed as well.
// On the browser platform Firefox depends on the multiBrowser flag, while Chrome passes without
// it.
test.each([
  { platform: 'chrome', agent: CHROME_43, supported: true },
  { platform: 'chrome', agent: 'Mozilla/5.0 Chrome/42.0.1', supported: false },
  { platform: 'chrome', agent: CHROME_43, mimeTypes: {}, supported: false },
  { platform: 'browser', agent: FIREFOX, multiBrowser: true, supported: true },
  { platform: 'browser', agent: FIREFOX, supported: false },
  { platform: 'browser', agent: CHROME_43, supported: true },
] as const)('support of %j', ({ platform, agent, mimeTypes, multiBrowser = false, supported }) => {
  playBrowser(agent, mimeTypes);
  expect(isSupported(platform, multiBrowser)).toBe(supported);
});

describe('the splash', () => {
  test('keeps talking during a long start', async () => {
    start({ main: never });
    const labels = [splash().label];
    // The waits add up to 2000, 7999, 8000, 12000, 16000, 20000 and 80000 ms. The pair 5999 and 1
    // pins the third label to exactly 8 seconds, and the long last wait shows that the final label
    // stays.
    for (const wait of [2000, 5999, 1, 4000, 4000, 4000, 60_000])
      labels.push(await pass(wait).then(() => splash().label));
    expect(labels).toEqual([
      "Give us a few moments, we're loading large data sets...",
      'Loading Orlani infrastructure...',
      'Loading Orlani infrastructure...',
      'Starting the Zaderudar engine...',
      'Checking browser capabilities...',
      'Your data is just about ready...',
      'Almost there...',
      'Almost there...',
    ]);
  });

  test('shows the last of the waiting labels, even after a forced one', async () => {
    // The first label shows at once and the other two have to wait, where the later one replaces
    // the earlier. The forced label jumps the queue without clearing it, so 2000 ms after the
    // start the waiting label still gets its turn.
    for (const label of ['first', 'dropped', 'waiting']) LaunchSplashScreen.showLabelWhenReady(label);
    await pass(500);
    expect(splash().label).toBe('first');
    LaunchSplashScreen.showLabelWhenReady('forced', true);
    expect(splash().label).toBe('forced');
    await pass(1500);
    expect(splash().label).toBe('waiting');
  });

  test('stays when it is shown again while fading', async () => {
    LaunchSplashScreen.show();
    LaunchSplashScreen.hide();
    LaunchSplashScreen.show();
    // A full second gives a fade left over from hide the time to remove the splash, if show had
    // not cancelled it.
    await pass(1000);
    expect(holder.querySelector('.splash-screen.fade-in:not(.fadeOut)')).not.toBeNull();
  });

  test.each(['main', 'engine'])('says for good that loading has failed, when the %s script does', async (script) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // The computed key replaces either script with one that rejects. A minute then passes, so that
    // the timed labels would have overwritten the failure message if they were still running, and
    // started must resolve to false instead of rejecting.
    const { launcher } = start({ [script]: () => Promise.reject(new Error('no network')) });
    await pass(60_000);
    expect(await launcher.started).toBe(false);
    expect(holder.textContent).toContain('Loading failed');
  });
});

describe('in a browser', () => {
  test('the records are in place before the client is asked for', () => {
    localStorage.OrlaniTourManager = '{"tourDisabled":true}';
    // The expectations run inside the main script, at the moment launch asks for the client, and
    // the pending promise stops the start there.
    const main = vi.fn(() => {
      expect(native.appinfo).toMatchObject({ platform: 'browser', versionName: '1.5.0.4.' });
      expect(document.querySelector('script[data-airbrake-project-id]')).not.toBeNull();
      expect(localStorage.OrlaniTourManager).toBe('{"lastTourTaken":1}');
      return never();
    });
    start({ main });
    // A failed expectation would make main throw, and a call that throws does not count as
    // returned. No time has passed, so main must have been called synchronously.
    expect(main).toHaveReturned();
  });

  test('a document that opens before the engine runs waits behind the splash', async () => {
    const { openDocument, scripts } = start();
    // With the first screen built the splash has gone, although no event has yet said that the
    // engine runs. Opening a document then brings it back until WASMLoaded arrives.
    await pass(5000);
    expect(holder.children).toHaveLength(0);
    openDocument();
    await pass(5000);
    expect(holder.textContent).toContain('Fine-tuning the engine. Please hold.');
    document.dispatchEvent(new Event('WASMLoaded'));
    await pass(300);
    expect(holder.children).toHaveLength(0);
    expect(scripts.engine).toHaveBeenCalledOnce();
  });
});

describe('in a packaged app', () => {
  /** No current browser has these modules, so plain elements play them. */
  function embed({ id, listenerId }: Embed) {
    // The element sits inside a parent with the listener's id. The events dispatched on it do not
    // bubble, so a listener on the parent sees them only in the capture phase.
    const listener = holder.appendChild(Object.assign(document.createElement('div'), { id: listenerId }));
    const element = Object.assign(document.createElement('div'), { id, readyState: '1', postMessage: vi.fn() });
    listener.append(element);
    return Object.assign(element, {
      load() {
        // The state changes before the event goes out, so a handler that reads readyState finds
        // the module loaded.
        element.readyState = '4';
        element.dispatchEvent(new Event('load'));
      },
    });
  }

  beforeEach(() => {
    // The outer hook runs first and sets the wasm flag, so clearing it here puts launch on the
    // path with modules.
    window.globalFeatures = undefined;
  });

  test('an old browser is told what it needs', async () => {
    playBrowser(FIREFOX);
    expect(await start().launcher.started).toBe(false);
    expect(holder.querySelector('h3')?.textContent).toBe('This Orlani View Requires Google Chrome Browser');
    expect(holder.querySelector('.splash-screen')).toBeNull();
  });

  test('the start waits for the bridge, a document for the engine, and a crash offers a restart', async () => {
    playBrowser(CHROME_43);
    const [engine, bridge] = [embed(ENGINE_EMBED), embed(BRIDGE_EMBED)];
    const { client, openDocument } = start();
    // Five seconds without a loaded bridge must not let the client open its page link. Once the
    // bridge has loaded the splash goes, although the engine is still loading.
    await pass(5000);
    expect(client.openPageLink).not.toHaveBeenCalled();
    bridge.load();
    await pass(1000);
    expect(splash().el.isConnected).toBe(false);

    // From here it is the engine that counts: the document brings the splash back, and the
    // engine's load event takes it away.
    openDocument();
    await pass(1000);
    expect(splash().el.isConnected).toBe(true);
    engine.load();
    await pass(300);
    expect(splash().el.isConnected).toBe(false);

    const confirm = vi.spyOn(window, 'confirm').mockReturnValue(false);
    // Preventing the default marks the error as handled, so the test run does not count it as an
    // uncaught one.
    const onError = vi.fn((event: ErrorEvent) => event.preventDefault());
    addEventListener('error', onError, { once: true });
    engine.dispatchEvent(new Event('crash'));
    // The error is read right after the dispatch, so it has to be raised synchronously, whereas
    // the question about a restart may come up to 500 ms later.
    expect(onError.mock.lastCall?.[0].error.message).toBe('pelisk module did crash');
    await pass(500);
    expect(confirm).toHaveBeenCalledOnce();
  });

  test('a call goes to its module once that has loaded, and the answer to its caller', async () => {
    const [engine, bridge] = [embed(ENGINE_EMBED), embed(BRIDGE_EMBED)];
    publishEmbeds();
    const [success, failure] = [vi.fn(), vi.fn()];
    const { exec } = createEmbedBridge();
    // Both calls are made before either module has loaded, so they have to be kept. The first
    // belongs to the engine and the second to the bridge.
    exec(success, failure, 'OrlaniReport', 'execute', ['batch', []]);
    exec(success, failure, 'OrlaniEvent', 'nonsense', []);
    await pass(0);
    expect(engine.postMessage).not.toHaveBeenCalled();

    // The bridge answers first although it was called second. The answer repeats the call value
    // from the posted message, which is what ties it to its caller.
    for (const [element, answer] of [
      [bridge, { error: 'unknown' }],
      [engine, { reply: [] }],
    ] as const) {
      element.load();
      await pass(0);
      const { call } = element.postMessage.mock.calls[0][0];
      element.dispatchEvent(new MessageEvent('message', { data: { call, ...answer } }));
    }
    // One call with one argument, the empty list that the engine replied with.
    expect(success.mock.calls).toEqual([[[]]]);
    expect(failure.mock.calls).toEqual([['unknown']]);
  });
});

describe("an enterprise server's link", () => {
  function linkFor(search: string, serverURL = 'http://reports.example/base') {
    // The environment is shared by all tests, so its fields are copied here and put back when the
    // test ends.
    const before = { ...Environment };
    onTestFinished(() => void Object.assign(Environment, before));
    Object.assign(Environment, { isHostedOnES: true, serverURL });
    return pageLink({ href: `${serverURL}/chrome/client${search}`, search });
  }

  // A plain http server keeps its scheme inside the link's own, as orlani-http, while https
  // becomes orlani alone. The escaped space in the uid stays escaped.
  test.each([
    ['http://reports.example/base', 'orlani-http://reports.example/base/SourceManager/P/D%20E'],
    ['https://reports.example', 'orlani://reports.example/SourceManager/P/D%20E'],
  ])('from %s is %s', (server, link) => {
    expect(linkFor('?portal_uid=P&analytic_uid=D%20E', server)).toBe(link);
  });

  // Each uid would change the path instead of naming one segment of it: empty, a dot segment, or
  // holding a separator, also when escaped once or twice. The last one decodes to two dots around
  // a tab, which URL parsing drops, leaving "..".
  test.each(['', '..', '.', 'a/b', 'a?b', 'a\\b', '%2e%2E', 'a%2Fb', 'a%252fb', 'a%23b', '.%09.'])(
    'is not made with the uid "%s"',
    (uid) => {
      expect(linkFor(`?portal_uid=${uid}&analytic_uid=D`)).toBeUndefined();
      expect(linkFor(`?portal_uid=P&analytic_uid=${uid}`)).toBeUndefined();
    },
  );
});
