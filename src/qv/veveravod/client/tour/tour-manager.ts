import { debounce } from 'es-toolkit';
import { deviceStorage } from 'platform/device-storage';
import { AccountManager } from 'qv/accounts/account-manager';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { AppService } from 'qv/client/appService/app-service';
import { ScreenNames } from 'qv/client/tracking/screen-names';
import { TrackingEvents } from 'qv/client/tracking/tracking-events';
import { VeveravodEventManager } from 'qv/client/tracking/veveravod-event-manager';
import { Environment } from 'qv/environment/environment';
import { EventSource, type EventType } from 'qv/events/event-source';
import { raiseLayer } from 'qv/ui/layers';
import { parseJsonBody } from 'qv/utils/json-body';
import { Configuration } from 'qv/veveravod/client/configuration';
import { TourView } from 'qv/veveravod/client/tour/tour-view';

/** How the user left the tour. */
export type TourAction = 'getStarted' | 'samples' | 'close';

interface TourRecord {
  tourDisabled: boolean;
  /** The tour version that was shown last. */
  lastTourTaken: number;
}

const TOUR_PAGE = 'tour/tabletSquareTour-crossPlatform.html';
const SCROLL_PREFIX = 'scroll/';
const RESIZE_DELAY_MS = 300;
/** The start-up waits no longer than this for the tour page. */
const READY_TIMEOUT_MS = 15_000;

const { CATEGORY, ACTION, LABEL } = TrackingEvents;

function isDue({ tourDisabled, lastTourTaken = 0 }: Partial<TourRecord>): boolean {
  if (tourDisabled || Math.trunc(lastTourTaken) >= Math.trunc(TourManager.TOUR_VERSION)) return false;
  if (Configuration.getInstance().json?.OrlaniRemoveTour || AppService.lastResource || Environment.isHostedOnES)
    return false;
  return Environment.isChrome() || AccountManager.getInstance().users.length === 0;
}

/** Shows the tour page, listens to it, and announces how the tour ended. */
export class TourManager extends EventSource {
  static readonly LOCAL_STORAGE_KEY = 'OrlaniTourManager';
  static readonly TOUR_VERSION = 1;
  static readonly EVENT_TOUR_ACTION: EventType<[action: TourAction]> = 'tourAction';

  /** True from the page's "tourReady" until the tour is closed. */
  static isVisible = false;

  private static instance?: TourManager;

  /** The furthest page that any tour has reached. */
  maxScrollIndex = 0;
  tourView?: TourView;
  /** Settles with how the tour that was opened last has ended. */
  ending?: Promise<TourAction>;

  /** Aborted when the running tour ends. */
  private lifetime = new AbortController();

  static getInstance(): TourManager {
    TourManager.instance ??= new TourManager();
    return TourManager.instance;
  }

  /** Shows the tour to a new user, once. Resolves at once when it is not due, and otherwise as `showTour` does. */
  static async showTourIfAppropriate(): Promise<void> {
    const record = parseJsonBody<TourRecord>(deviceStorage.getItem(TourManager.LOCAL_STORAGE_KEY)) ?? {};
    if (!isDue(record)) return;
    deviceStorage.setItem(
      TourManager.LOCAL_STORAGE_KEY,
      JSON.stringify({ ...record, lastTourTaken: TourManager.TOUR_VERSION }),
    );
    await TourManager.showTour();
  }

  /** Resolves when the page is ready, or when it is clear that it will not be. */
  static showTour(): Promise<void> {
    return new Promise((resolve) => TourManager.getInstance().open(resolve));
  }

  static hide(): void {
    if (TourManager.isVisible) TourManager.getInstance().end('close');
  }

  /** Listens for the end of the running tour only. */
  static onNextAction(listener: (action: TourAction) => void): void {
    const manager = TourManager.getInstance();
    const onAction = (_event: unknown, action: TourAction) => {
      manager.off(TourManager.EVENT_TOUR_ACTION, onAction);
      listener(action);
    };
    manager.on(TourManager.EVENT_TOUR_ACTION, onAction);
  }

  private open(settle: () => void): void {
    this.end('close');
    this.ending = new Promise((resolve) => TourManager.onNextAction(resolve));
    this.lifetime = new AbortController();
    const { signal } = this.lifetime;
    signal.addEventListener('abort', () => settle());
    setTimeout(settle, READY_TIMEOUT_MS);

    const view = new TourView(TOUR_PAGE);
    this.tourView = view;
    view.on(TourView.CLOSE, () => this.end('close'));
    // A frame raises "load" for an error page too, and for a page whose script is missing. The script removes the loader.
    const checkPage = () => {
      if (!view.iframe.contentDocument?.querySelector('body:not(:has(#loader)) canvas')) this.end('close');
    };
    view.iframe.addEventListener('load', checkPage, { signal });
    const onMessage = ({ source, data }: MessageEvent) =>
      source === view.iframe.contentWindow && this.hear(data, settle);
    addEventListener('message', onMessage, { signal });
    const relayOut = debounce(() => view.invalidateLayout(), RESIZE_DELAY_MS, { signal });
    for (const type of ['orientationchange', 'resize']) addEventListener(type, relayOut, { signal });

    document.body.append(view.el);
    view.validate();
    const close = () => this.end('close');
    BackButtonController2.sharedInstence().push(close, view.el);
    signal.addEventListener('abort', raiseLayer({ element: view.el, isModal: true, onEscape: close }));
    view.show();
  }

  private hear(message: unknown, onReady: () => void): void {
    if (message === 'getStarted' || message === 'samples') {
      this.end(message);
    } else if (message === 'tourReady') {
      TourManager.isVisible = true;
      VeveravodEventManager.screen(ScreenNames.TOUR);
      onReady();
    } else if (typeof message === 'string' && message.startsWith(SCROLL_PREFIX)) {
      const page = Number(message.slice(SCROLL_PREFIX.length)) || 0;
      this.maxScrollIndex = Math.max(this.maxScrollIndex, page);
      this.tourView?.showPage(page);
    }
  }

  private end(action: TourAction): void {
    const view = this.tourView;
    if (!view) return;
    const dismissal = view.dismiss();
    this.tourView = undefined;
    TourManager.isVisible = false;
    this.lifetime.abort();
    BackButtonController2.sharedInstence().remove(view.el);

    const announce = () => this.trigger(TourManager.EVENT_TOUR_ACTION, action);
    if (action === 'close') {
      announce();
      VeveravodEventManager.event(
        CATEGORY.TOUR,
        ACTION.CLOSED,
        `${LABEL.PAGE} ${this.maxScrollIndex}`,
        this.maxScrollIndex,
      );
    } else {
      dismissal.then(announce);
      VeveravodEventManager.event(
        CATEGORY.TOUR,
        ACTION.CLOSED,
        action === 'samples' ? LABEL.SAMPLES_BUTTON : LABEL.GET_STARTED_BUTTON,
      );
    }
  }
}
