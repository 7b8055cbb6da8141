import { nextEvent } from 'platform/next-event';
import { isSupported, type LauncherPlatform, MIN_VERSION } from 'qv/veveravod/client/appService/browser-support';
import {
  _moduleLoaded,
  BRIDGE_EMBED,
  ENGINE_EMBED,
  listenerOf,
  publishEmbeds,
  whenLoaded,
} from 'qv/veveravod/client/appService/embeds';
import {
  _addErrorLogging,
  markTourAsTaken,
  publishRecords,
  publishTemporaryBridge,
} from 'qv/veveravod/client/appService/host-records';
import { LaunchSplashScreen } from 'qv/veveravod/client/appService/launch-splash-screen';
import type { LauncherHandles } from 'qv/veveravod/client/appService/launcher-handles';
import { LABELS } from 'qv/veveravod/client/appService/launcher-words';
import { LOADING_FAILED } from 'qv/veveravod/client/appService/loading-failed';
import { UnsupportedBrowserView } from 'qv/veveravod/client/unsupported-browser-view';

type Client = typeof LauncherHandles;

/** Fetches and runs the scripts that are not part of the launcher. */
export interface LauncherScripts {
  /** Each replaces `native.bridge` and raises "deviceready". The browser's raises "WASMLoaded" once the engine runs. */
  bridges: Record<LauncherPlatform, () => Promise<unknown>>;
  /** Defines the page's `Module` once the engine runs. */
  engine(): Promise<unknown>;
  main(): Promise<{ LauncherHandles: Client }>;
}

const FALLBACK_LABELS = [LABELS.startingEngine, LABELS.checking, LABELS.nearlyReady, LABELS.almostThere];

const LAST_LABEL_MS = 10;
const CRASH_QUESTION_DELAY_MS = 500;

/** Starts the client where no native shell does: it loads the bridge, the client and the engine behind a splash. */
export class ChromeClient {
  static readonly PLATFORM_BROWSER = 'browser';
  static readonly PLATFORM_CHROME = 'chrome';
  static readonly MIN_VERSION = MIN_VERSION;

  /** Resolves when the start is over, with whether the client runs. */
  readonly started: Promise<boolean>;

  private engineLoad?: Promise<unknown>;
  private _staleLabelInterval?: number;
  private hasFailed = false;

  constructor(
    private readonly scripts: LauncherScripts,
    private readonly _platform: LauncherPlatform = ChromeClient.PLATFORM_BROWSER,
    multiBrowserSupport = true,
  ) {
    this.started = isSupported(_platform, multiBrowserSupport) ? this.start() : this.refuse();
  }

  /** Whether the document engine runs. */
  get libOrlaniDataReady(): boolean {
    return this.isPackaged ? _moduleLoaded(ENGINE_EMBED.id) : 'Module' in window;
  }

  /** Resolves once the browser's engine runs. Its script is asked for once. */
  _loadWasm(): Promise<unknown> {
    this.engineLoad ??= Promise.all([
      this.libOrlaniDataReady || nextEvent(document, 'WASMLoaded'),
      this.scripts.engine(),
    ]);
    return this.engineLoad;
  }

  private get isPackaged(): boolean {
    return this._platform === ChromeClient.PLATFORM_CHROME;
  }

  private async refuse(): Promise<boolean> {
    document.getElementById('holder')?.append(new UnsupportedBrowserView(this._platform).el);
    return false;
  }

  private async start(): Promise<boolean> {
    LaunchSplashScreen.show();
    LaunchSplashScreen.showLabelWhenReady(LABELS.starting);
    this._handleStaleLabel();
    try {
      await this._loadNativeClient(await this.loadScripts());
      clearInterval(this._staleLabelInterval);
      if (this.isPackaged) this._listenForNativeClientCrashes();
    } catch (error) {
      this.fail(error);
    }
    return !this.hasFailed;
  }

  /** The records come first, because the client fixes some of its constants by them as it loads. */
  private async loadScripts(): Promise<Client> {
    markTourAsTaken();
    publishRecords(this._platform);
    _addErrorLogging();
    this.whenEngineRuns().catch((error) => this.fail(error));
    const bridge = this.scripts.bridges[this._platform]();
    publishTemporaryBridge(bridge);
    const [client] = await Promise.all([this._loadMain(), bridge]);
    return client;
  }

  private async _loadMain(): Promise<Client> {
    LaunchSplashScreen.showLabelWhenReady(LABELS.loadingMain);
    return (await this.scripts.main()).LauncherHandles;
  }

  /** Resolves once a packaged app's engine runs; at once in a browser. */
  private async _loadLibOrlaniData(): Promise<void> {
    if (this.isPackaged) await whenLoaded(ENGINE_EMBED);
  }

  private whenEngineRuns(): Promise<unknown> {
    return this.isPackaged ? this._loadLibOrlaniData() : this._loadWasm();
  }

  /** Lets the client start, opens the page's link, and uncovers the first screen. */
  private async _loadNativeClient(client: Client): Promise<void> {
    if (this.isPackaged) publishEmbeds();
    const uiLoaded = nextEvent(document, 'UILoaded');
    client.raiseReady();
    await uiLoaded;
    if (this.isPackaged) await whenLoaded(BRIDGE_EMBED);
    await this.openLink(client);

    this.say(LABELS.ready);
    await new Promise((resolve) => setTimeout(resolve, LAST_LABEL_MS));
    this.hideSplash();
    client.onFirstDocument(() => this.coverUntilEngineRuns());
  }

  /** The client tells the user why a link has failed, so the start just goes on. */
  private async openLink(client: Client): Promise<void> {
    const handled = client.openPageLink();
    if (!handled) return;
    this.say(LABELS.openingLink);
    await Promise.allSettled([handled.then(() => this._loadLibOrlaniData())]);
  }

  /** The document goes on opening behind the splash. */
  private async coverUntilEngineRuns(): Promise<void> {
    if (this.libOrlaniDataReady || this.hasFailed) return;
    LaunchSplashScreen.show();
    this.say(LABELS.awaitingEngine);
    await Promise.allSettled([this.whenEngineRuns()]);
    this.hideSplash();
  }

  /** Replaces a label that has stood for a whole tick, for as long as there are others. */
  private _handleStaleLabel(): void {
    const splash = LaunchSplashScreen.getInstance();
    const fallbacks = [...FALLBACK_LABELS];
    let seen = splash.label;
    this._staleLabelInterval = window.setInterval(() => {
      if (splash.label === seen) splash.label = fallbacks.shift() ?? seen;
      seen = splash.label;
    }, 2 * splash.minTimeOnScreen);
  }

  private say(label: string): void {
    if (!this.hasFailed) LaunchSplashScreen.showLabelWhenReady(label, true);
  }

  private hideSplash(): void {
    if (!this.hasFailed) LaunchSplashScreen.hide();
  }

  /** Final: no document opens without all three scripts, and a browser does not fetch a failed one again. */
  private fail(error: unknown): void {
    console.error('The client could not be loaded.', error);
    this.hasFailed = true;
    clearInterval(this._staleLabelInterval);
    LaunchSplashScreen.showFailure(LOADING_FAILED);
  }

  private _listenForNativeClientCrashes(): void {
    listenerOf(BRIDGE_EMBED).addEventListener('crash', () => this.didCrash('bridge'), true);
    listenerOf(ENGINE_EMBED).addEventListener('crash', () => this._peliskDidCrash(), true);
  }

  private _peliskDidCrash(): never {
    this.didCrash('pelisk');
  }

  /** Throws, so that the crash is reported before the question stops the page. */
  private didCrash(name: string): never {
    setTimeout(() => confirm(LABELS.crashed) && location.reload(), CRASH_QUESTION_DELAY_MS);
    throw new Error(`${name} module did crash`);
  }
}
