import { VeveravodEvent } from 'qv/client/tracking/veveravod-event';
import { VeveravodScreenViewEvent } from 'qv/client/tracking/veveravod-screen-view-event';

/** What a device's analytics plugin has to offer. */
export interface TrackingPlugin {
  trackView(screenName?: string): void;
  trackEvent(...fields: (string | undefined)[]): void;
}

/** The app's usage tracker. It is switched off and has no plugin, so every report is dropped. */
export class VeveravodEventManager {
  /** The deployment's analytics property. */
  static readonly TRACKING_ID: string = import.meta.env.VITE_TRACKING_ID ?? '';
  static readonly APP_NAME = VeveravodScreenViewEvent.appName;

  private static instance?: VeveravodEventManager;

  enabled = false;
  plugin?: TrackingPlugin;

  static getInstance(): VeveravodEventManager {
    VeveravodEventManager.instance ??= new VeveravodEventManager();
    return VeveravodEventManager.instance;
  }

  static push(event: VeveravodEvent | VeveravodScreenViewEvent): void {
    const { enabled, plugin } = VeveravodEventManager.getInstance();
    if (!enabled) return;
    if (event instanceof VeveravodScreenViewEvent) plugin?.trackView(event.screenName);
    else plugin?.trackEvent(...event.toArray());
  }

  static screen(screenName?: string): void {
    VeveravodEventManager.push(new VeveravodScreenViewEvent(screenName));
  }

  static event(category: string, action: string, label?: string, value?: number | string): void {
    VeveravodEventManager.push(new VeveravodEvent({ category, action, label, value }));
  }
}
