import { takePlaces } from 'host/back-button';
import { BrowserSheet } from 'host/browser-sheet';
import { fileStore } from 'host/files/file-store';
import { PERSISTENT_ROOT_URL } from 'platform/native/file-system';
import type { BrowserPage, BrowserPageEvent, BrowserPageEventType, InAppBrowser } from 'platform/native/in-app-browser';

/** The type of the message `{ type, url }` by which a page goes to an address in one of the app's own schemes. */
const NAVIGATE = 'orlani:navigate';
/** Sooner than anybody presses Back on a new page. */
const WATCH_MS = 100;
const WEB = /^https?:$/;
const APP_ADDRESS = /^(?!https?:)[a-z][\w+.-]*:\/\//i;

type Listener = (event: BrowserPageEvent) => void;

/**
 * A page in a frame over the app. Its address is known only while it is on the app's origin, and a redirect to one of
 * the app's schemes cannot be seen at all: the page has to send that address as a message, or offer it as a link.
 */
class FramedPage implements BrowserPage {
  private readonly frame = document.createElement('iframe');
  private readonly sheet: BrowserSheet;
  private readonly listeners = new Map<BrowserPageEventType, Set<Listener>>();
  private readonly lifetime = new AbortController();
  /** Until a first page has loaded, the frame tells nothing of one to which its user has gone on. The history does. */
  private readonly watch = setInterval(() => takePlaces(false), WATCH_MS);

  constructor(
    private readonly url: URL,
    options: string,
  ) {
    const hasBar = !/\b(hidecancel=yes|toolbar=no)\b/.test(options);
    const site = /\blocation=no\b/.test(options) ? '' : url.host;
    this.sheet = new BrowserSheet(site, hasBar ? () => this.close() : undefined);
    this.frame.title = url.host;
    this.frame.onload = () => this.onLoad();
    addEventListener('message', (event) => this.onMessage(event), { signal: this.lifetime.signal });
    queueMicrotask(() => this.load().catch(() => this.fail()));
  }

  addEventListener(type: BrowserPageEventType, listener: Listener): void {
    this.listeners.set(type, new Set(this.listeners.get(type)).add(listener));
  }

  removeEventListener(type: BrowserPageEventType, listener: Listener): void {
    this.listeners.get(type)?.delete(listener);
  }

  close(): void {
    if (this.lifetime.signal.aborted) return;
    const address = this.address;
    this.lifetime.abort();
    clearInterval(this.watch);
    this.sheet.remove();
    takePlaces();
    this.raise('exit', address);
    this.listeners.clear();
  }

  insertCSS({ code }: { code: string }): void {
    const page = this.frame.contentDocument;
    page?.head?.append(Object.assign(page.createElement('style'), { textContent: code }));
  }

  private get address(): string | undefined {
    return this.frame.contentDocument?.URL;
  }

  private async load(): Promise<void> {
    const { frame, url } = this;
    this.raise('loadstart', url.href);
    if (url.href.startsWith(PERSISTENT_ROOT_URL)) {
      frame.sandbox.add('allow-scripts', 'allow-forms');
      frame.srcdoc = await (await fileStore.read(url.href)).text();
    } else if (WEB.test(url.protocol)) {
      // Another site's page may do all that a page does, except take the app's tab somewhere else.
      if (url.origin !== location.origin)
        frame.sandbox.add('allow-scripts', 'allow-forms', 'allow-same-origin', 'allow-popups');
      frame.src = url.href;
    } else {
      throw new Error('Not a page');
    }
    this.sheet.show(frame);
  }

  private onLoad(): void {
    clearInterval(this.watch);
    const page = this.frame.contentDocument;
    page?.addEventListener('click', (event) => this.onClick(event));
    this.raise('loadstop', this.address);
    // The browser's own error page looks like any other site's. Only asking the server tells them apart.
    if (!page && !this.frame.srcdoc)
      fetch(this.url.origin, { method: 'HEAD', mode: 'no-cors' }).catch(() => this.fail());
  }

  private onClick(event: MouseEvent): void {
    const href = (event.target as Element).closest('a')?.href ?? '';
    if (!APP_ADDRESS.test(href)) return;
    event.preventDefault();
    this.raise('loadstart', href);
  }

  private onMessage({ source, origin, data }: MessageEvent): void {
    if (source !== this.frame.contentWindow || origin !== this.url.origin) return;
    if (data?.type === NAVIGATE && typeof data.url === 'string') this.raise('loadstart', data.url);
  }

  private fail(): void {
    this.sheet.showUnreachable();
    this.raise('loaderror', this.url.href);
  }

  private raise(type: BrowserPageEventType, url?: string): void {
    for (const listener of [...(this.listeners.get(type) ?? [])]) listener({ type, url });
  }
}

/** Opens a tab. Browsers refuse one that no click asked for, and then the user is offered a link to click. */
function openTab(url: URL): BrowserPage {
  const ignore = () => undefined;
  const unheard = { addEventListener: ignore, removeEventListener: ignore, insertCSS: ignore, close: ignore };
  if (!WEB.test(url.protocol)) return unheard;

  const tab = window.open(url, '_blank');
  if (tab) {
    tab.opener = null;
    return unheard;
  }
  const close = () => setTimeout(() => sheet.remove());
  const sheet = new BrowserSheet(url.host, close);
  sheet.showLink(url.href, close);
  return { ...unheard, close };
}

/** The device's in-app browser, and its way to the system browser. */
export const inAppBrowser: InAppBrowser = {
  open(address, target, options = '') {
    const url = new URL(address, location.href);
    return target === '_system' ? openTab(url) : new FramedPage(url, options);
  },
};
