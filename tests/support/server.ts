// A real analytics server for tests that run in the browser.
import { discreetFetch } from 'platform/discreet-fetch';
import { onTestFinished, vi } from 'vitest';
import { commands } from 'vitest/browser';
import type { AnalyticsServer } from '../../server/analytics-server';

declare module 'vitest/browser' {
  interface BrowserCommands {
    startServer(base: string, password: string): Promise<void>;
    stopServer(base: string): Promise<void>;
    callServer(base: string, method: string, args: string): Promise<unknown>;
    disturbServer(base: string, pattern: string, answer: string): Promise<void>;
    dismissBrowserLogins(): Promise<void>;
    allowBrowserLogins(): Promise<void>;
  }
}

const PAGE_TIMEOUT_MS = 20_000;

type Desk = Omit<AnalyticsServer, 'site' | 'middleware'>;

/** The server's methods, made asynchronous, and where it lives. */
export type TestServer = {
  [Name in keyof Desk]: (...args: Parameters<Desk[Name]>) => Promise<Awaited<ReturnType<Desk[Name]>>>;
} & {
  /** The server URL of each API version. */
  url: Record<1 | 2, string>;
  password: string;
};

function encodeBytes(_key: string, value: unknown): unknown {
  return value instanceof Uint8Array ? btoa(Array.from(value, (byte) => String.fromCharCode(byte)).join('')) : value;
}

/** Starts a server for the running test. It has the empty portals "sales", "pharma" and "public". */
export async function startServer(): Promise<TestServer> {
  const base = `/servers/${crypto.randomUUID()}`;
  const facts = {
    url: { 1: `${location.origin}${base}/v1`, 2: location.origin + base },
    password: crypto.randomUUID(),
  };
  await commands.startServer(base, facts.password);
  onTestFinished(() => commands.stopServer(base));

  const server = new Proxy(facts, {
    get(target, name: string) {
      // Without this, the server would pass for a promise.
      if (name in target || name === 'then') return Reflect.get(target, name);
      return (...args: unknown[]) => commands.callServer(base, name, JSON.stringify(args, encodeBytes));
    },
  }) as TestServer;
  await server.putPortal({ uid: 'sales', title: 'Sales' });
  await server.putPortal({ uid: 'pharma', title: 'Pharma' });
  await server.putPortal({ uid: 'public', title: 'Public', isPublic: true });
  return server;
}

/** Runs the work while the requests that match get one of the `BAD_ANSWERS`, or the given JSON, in place of the server's. */
export async function whileDisturbed(server: TestServer, pattern: RegExp, answer: string, work: () => unknown) {
  const base = new URL(server.url[2]).pathname;
  await commands.disturbServer(base, pattern.source, answer);
  await work();
  await commands.disturbServer(base, '', '');
}

/** How many of the server's requests so far match, each written as "POST /oauth/token 200". */
export async function countRequests(server: TestServer, pattern: RegExp): Promise<number> {
  return (await server.requests()).filter(({ method, path, status }) => pattern.test(`${method} ${path} ${status}`))
    .length;
}

/** The form of the server's sign-in page, once the in-app browser shows one that has not been sent. */
export function signInForm(): Promise<HTMLFormElement> {
  return vi.waitUntil(
    () => {
      const page = document.querySelector<HTMLIFrameElement>('.host-browser iframe')?.contentDocument;
      return page?.readyState === 'complete' && page.querySelector<HTMLFormElement>('form:not([data-sent])');
    },
    { timeout: PAGE_TIMEOUT_MS },
  ) as Promise<HTMLFormElement>;
}

/** Waits for the sign-in page and fills it in. */
export async function fillSignIn({ password }: Pick<TestServer, 'password'>, userName = 'alex'): Promise<void> {
  const form = await signInForm();
  form.dataset.sent = '';
  form.username.value = userName;
  form.password.value = password;
  form.requestSubmit();
}

/** Chromium asks for Basic credentials itself before a page hears of the 401. This answers its dialog with Cancel. */
export async function dismissBrowserLogins(): Promise<void> {
  await commands.dismissBrowserLogins();
  onTestFinished(() => commands.allowBrowserLogins());
  // The watch reaches this frame and its worker a little later, and only the watch answers this address.
  const url = '/servers/watched';
  for (const probe of [() => fetch(url), () => discreetFetch({ url, headers: {} }, new AbortController().signal)]) {
    await vi.waitUntil(async () => (await probe()).status === 204, { timeout: PAGE_TIMEOUT_MS });
  }
}
