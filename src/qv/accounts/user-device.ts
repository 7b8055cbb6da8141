/** What a server says about this device for one user. */
export class UserDevice {
  /** The lockdown screen covers the app for as long as this is set. */
  lockdown?: boolean = false;
  /** Absent until the device has been registered. */
  declare title?: string;

  constructor(members?: UserDevice) {
    Object.assign(this, members);
  }
}
