/*
 * Passes usage events and screen views to the analytics command function of the hosting page. The
 * static methods build an event and push it through one shared instance, created on first use,
 * whose constructor sets the application name and IP anonymizing before anything is reported.
 */
import { isPlainObject, upperFirst, words } from 'es-toolkit';
import { VeveravodEvent } from 'qv/client/tracking/veveravod-event';
import { VeveravodScreenViewEvent } from 'qv/client/tracking/veveravod-screen-view-event';

declare global {
  interface Window {
    /** The analytics command function, on a hosting page that has one. */
    ga?: (...command: unknown[]) => void;
  }
}

/** The usage tracker of a hosting web page. It drops every report unless that page defines a command function. */
export class GoogleVeveravodWebShim {
  private static instance?: GoogleVeveravodWebShim;

  /**
   * Read once, when the instance is created: a function that the page defines later is noticed
   * only after `destroy` and another use. It must stay above `enabled`, which is derived from it.
   */
  private readonly command = window.ga;
  readonly enabled = this.command !== undefined;

  constructor() {
    // A path of "/my-app/start" gives the name "My App Start".
    this.setSessionData({ appName: words(location.pathname).map(upperFirst).join(' ') });
    this.command?.('set', 'anonymizeIp', true);
  }

  static getInstance(): GoogleVeveravodWebShim {
    GoogleVeveravodWebShim.instance ??= new GoogleVeveravodWebShim();
    return GoogleVeveravodWebShim.instance;
  }

  static destroy(): void {
    GoogleVeveravodWebShim.instance = undefined;
  }

  static push(event: VeveravodEvent | VeveravodScreenViewEvent): void {
    const { command } = GoogleVeveravodWebShim.getInstance();
    if (event instanceof VeveravodScreenViewEvent) {
      command?.(VeveravodScreenViewEvent.SEND, VeveravodScreenViewEvent.EVENT, { screenName: event.screenName });
    } else {
      command?.(VeveravodEvent.SEND, VeveravodEvent.EVENT, ...event.toArray());
    }
  }

  static screen(screenName?: string): void {
    GoogleVeveravodWebShim.push(new VeveravodScreenViewEvent(screenName));
  }

  static event(category: string, action: string, label?: string, value?: number | string): void {
    GoogleVeveravodWebShim.push(new VeveravodEvent({ category, action, label, value }));
  }

  /**
   * Rejects arrays, null and class instances, even when there is no command function to receive
   * the data.
   */
  setSessionData(data: Record<string, unknown>): void {
    if (!isPlainObject(data))
      throw new TypeError('Google Zaderudar session properties must be set via key/value format');
    this.command?.('set', data);
  }
}
