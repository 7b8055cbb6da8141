/*
 * Follows a sign-in page from opening to its result in three hosts: the in-app browser with its
 * iframe, the browser host with a window of its own, and the Windows broker. Each host learns the
 * outcome differently, by messages, by a global function or by a final address, and the tests feed
 * in right and forged ones to see which are taken. The last test turns to the delegate that queues
 * several challenges and shows one page at a time.
 */
import { native } from 'platform/native';
import type { WebAuthenticationBroker } from 'platform/native/web-authentication';
import { $ } from 'platform/page';
import { User } from 'qv/accounts/user';
import { AccountAPI } from 'qv/api/account-api';
import { API } from 'qv/api/api';
import { APILoginHelper } from 'qv/api/api-login-helper';
import { AuthenticationChallenge } from 'qv/api/authentication-challenge';
import { AuthenticationDelegate } from 'qv/api/authentication-delegate';
import { Cancel } from 'qv/api/cancel';
import { ProtectionSpace } from 'qv/api/protection-space';
import { Environment } from 'qv/environment/environment';
import { failureOf, useAccounts } from 'support/accounts';
import { signInForm, startServer } from 'support/server';
import { describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

useAccounts();

const REDIRECT = 'orlani://authorize/callback';

const frames = () => [...document.querySelectorAll<HTMLIFrameElement>('.host-browser iframe')];
/**
 * The event is made by hand because a real postMessage fixes source and origin itself, and the
 * tests need to forge both.
 */
const post = (source: Window | null, data: unknown, origin = location.origin) =>
  dispatchEvent(new MessageEvent('message', { source, origin, data }));

describe('in the in-app browser', () => {
  async function openPage() {
    const outcome = new APILoginHelper().open(`${(await startServer()).url[2]}/sign-in`, REDIRECT, true);
    // The form must have loaded before frames() is read, or there would be no content window to
    // send from.
    await signInForm();
    const { contentWindow } = frames()[0];
    const goTo = (url: string, source = contentWindow, origin?: string) =>
      post(source, { type: 'orlani:navigate', url }, origin);
    return { outcome, goTo, contentWindow };
  }

  test('the code is taken from the redirect URI only, and only when the page itself sends it', async () => {
    const { outcome, goTo, contentWindow } = await openPage();
    // None of these four may settle the sign-in: another address, the redirect URI merely
    // mentioned in a query, a message from the app's own window, and one from a foreign origin.
    goTo('https://idp.example/callback?code=theirs');
    goTo(`https://idp.example/?next=${REDIRECT}?code=mentioned`);
    goTo(`${REDIRECT}?code=forged`, window);
    goTo(`${REDIRECT}?code=foreign`, contentWindow, 'https://elsewhere.example');
    expect(outcome.state()).toBe('pending');

    // The code is decoded on the way out, a%2Fb%3D becoming a/b=, and the page is taken away with
    // it.
    goTo(`${REDIRECT}?code=a%2Fb%3D`);
    expect(await outcome).toBe('a/b=');
    expect(frames()).toEqual([]);
  });

  // A user who denied access knows why the sign-in ended, so no alert is shown, whereas
  // invalid_client brings up one.
  test.each([
    ['access_denied', 0],
    ['invalid_client', 1],
  ])('the error %s fails the sign-in and shows %i alerts', async (error, alerts) => {
    const { outcome, goTo } = await openPage();
    goTo(`${REDIRECT}?error=${error}`);
    expect(await failureOf(outcome)).toBeUndefined();
    expect(page.getByText('Update Required').elements()).toHaveLength(alerts);
  });

  test("the device's back button closes the page", async () => {
    const { outcome } = await openPage();
    document.dispatchEvent(new Event('backbutton'));
    expect(await failureOf(outcome)).toBeInstanceOf(Cancel);
  });
});

describe('in the browser host', () => {
  async function openWindow<T>(start: (serverURL: string) => T) {
    native.appinfo = { platform: 'browser' };
    const server = await startServer();
    const open = vi.spyOn(window, 'open');
    const outcome = start(server.url[2]);
    // The window is opened after this click, so start must have run first and its outcome is still
    // open here.
    await page.getByRole('button', { name: 'OK' }).click();
    // The spy lets the call through, so its first result is the real window. Its document can be
    // read because it has the origin of the test page.
    const opened: Window = open.mock.results[0].value;
    const form = await vi.waitUntil(() => opened.document.querySelector('form'), { timeout: 20_000 });
    return { server, outcome, opened, form };
  }

  test("the server's page signs in from a window of its own, and other windows' messages are ignored", async () => {
    const { server, outcome, opened, form } = await openWindow(AccountAPI.login);
    // The first message has the wrong source and the second the wrong origin. If either were
    // taken, the form below would no longer decide who is signed in.
    post(window, 'code=forged');
    post(opened, 'nothing', 'https://elsewhere.example');
    form.username.value = 'sam';
    form.password.value = server.password;
    form.requestSubmit();
    expect((await outcome).uid).toBe('sam');
    await expect.poll(() => opened.closed).toBe(true);
  });

  test('closing the window cancels', async () => {
    const { outcome, opened } = await openWindow(AccountAPI.login);
    opened.close();
    expect(await failureOf(outcome)).toBeInstanceOf(Cancel);
  });

  test('a page may end by calling a global function, which is then removed', async () => {
    const { outcome } = await openWindow((url) => new APILoginHelper().open(`${url}/sign-in`, null, true, 'signedIn'));
    // The page's final call is imitated on the opener's window. The function's name must be free
    // again afterwards, so that a later sign-in can use it.
    Reflect.get(window, 'signedIn')('abc');
    expect(await outcome).toBe('abc');
    expect('signedIn' in window).toBe(false);
  });

  test('a script link in place of a page opens no window', async () => {
    native.appinfo = { platform: 'browser' };
    // The address has a host like a web address, so a check for one would not be enough; the
    // scheme itself has to be refused. No OK button is pressed here because the failure comes
    // before the question.
    expect(await failureOf(new APILoginHelper().open('javascript://h/%0Aalert(1)'))).toBeInstanceOf(Error);
  });

  test('a blocked window fails', async () => {
    native.appinfo = { platform: 'browser' };
    vi.spyOn(window, 'open').mockReturnValue(null);
    // The failure is awaited only after the click, but the handler is attached before it, so the
    // rejection is not missed.
    const failing = failureOf(new APILoginHelper().open('/sign-in'));
    await page.getByRole('button', { name: 'OK' }).click();
    expect(await failing).toBeInstanceOf(Error);
  });
});

describe('on Windows', () => {
  function useBroker(finalAddress: string) {
    vi.spyOn(Environment, 'isWindows').mockReturnValue(true);
    const broker = { callbackURI: 'ms-app://id', authenticate: vi.fn(async () => finalAddress), setCookie: vi.fn() };
    native.webAuthentication = broker satisfies WebAuthenticationBroker;
    return broker;
  }

  // On the corporate network the broker gets that option in place of the end address, and the code
  // is still read from the address it returns.
  test.each([
    [false, { endURI: REDIRECT }],
    [true, { corporateNetwork: true }],
  ])('with the corporate network %s the broker is run with %j', async (corporate, options) => {
    const broker = useBroker(`${REDIRECT}?code=a%20b`);
    expect(await new APILoginHelper(corporate).open('https://h/auth', REDIRECT, true)).toBe('a b');
    expect(broker.authenticate).toHaveBeenCalledWith('https://h/auth', options);
  });

  test("without a watched address, the final address's query becomes cookies", async () => {
    const broker = useBroker('ms-app://id?session=1');
    await new APILoginHelper().open('https://h/sso');
    // The broker's own callback address is added to the page's query, because no redirect URI
    // tells it where to stop.
    expect(broker.authenticate).toHaveBeenCalledWith('https://h/sso?callback=ms-app://id', {});
    expect(broker.setCookie).toHaveBeenCalledWith({ name: 'session', value: '1', domain: 'h', path: '/' });
  });

  test('an empty final address cancels', async () => {
    useBroker('');
    expect(await failureOf(new APILoginHelper().open('https://h/auth', REDIRECT))).toBeInstanceOf(Cancel);
  });
});

test('challenges wait for texts and take turns by server and user, and a late answer settles only its own', async () => {
  const texts = $.Deferred();
  const delegate = new AuthenticationDelegate(texts);
  const context = `${(await startServer()).url[2]}/sign-in`;
  const ask = (serverURL: string, portal?: string) => {
    const space = new ProtectionSpace(User.fromObject({ uid: 'same', serverURL }), null, portal);
    return delegate.handleChallenge(new AuthenticationChallenge(space, { sender: API, context }));
  };
  const [first, again, second] = [ask('https://one'), ask('https://ONE/', 'portal'), ask('https://two')];
  // Waiting for a frame to be drawn gives a page the chance to open too early; none may appear
  // before the texts are there.
  await new Promise(requestAnimationFrame);
  expect(frames()).toHaveLength(0);
  texts.resolve();
  await expect.poll(frames).toHaveLength(1);

  // One failure settles both challenges of the first server and lets the queue go on to the
  // second, whose page then opens.
  delegate._challengeFailHandler(new Cancel());
  expect([first.state(), again.state()]).toEqual(['rejected', 'rejected']);
  await expect.poll(frames).toHaveLength(2);
  // The selector finds the first page, which is still in the document although its challenge is
  // settled. Closing it must not cancel the challenge that is now active.
  document.querySelector<HTMLElement>('.host-browser button')?.click();
  expect(second.state()).toBe('pending');

  delegate.challengeDone();
  expect(second.state()).toBe('resolved');
  expect(delegate._activeChallengeEntry).toBeNull();
});
