/** An organization's passcode policy. */
export class Passcode {
  static readonly STATUS_DISABLED = 'disabled';
  /** Asked for only while the device has no connection. */
  static readonly STATUS_OFFLINE = 'offline';
  static readonly STATUS_ENABLED = 'enabled';

  /** `length` is the least number of digits. */
  constructor(
    public status?: string,
    public length?: number,
  ) {}
}
