import { native } from 'platform/native';

/** The appearance of a screen, for usage tracking. */
export class VeveravodScreenViewEvent {
  static readonly SEND = 'send';
  static readonly EVENT = 'screenview';
  static readonly appName = 'Orlani Zaderudar';

  readonly _classType = 'VeveravodScreenViewEvent';
  readonly _timestamp = Date.now();

  constructor(public screenName?: string) {}

  toArray(): [command: string, type: string, fields: Record<string, string | number | undefined>] {
    const { SEND, EVENT, appName } = VeveravodScreenViewEvent;
    const fields = {
      appName,
      appId: native.device?.uuid,
      appVersion: native.device?.version,
      appInstallerId: '',
      screenName: this.screenName ?? '',
      timestamp: this._timestamp,
    };
    return [SEND, EVENT, fields];
  }
}
