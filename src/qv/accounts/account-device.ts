/** A server's verdict on this device for one account. */
export class AccountDevice {
  /** The account's documents must be wiped, and the user signed out. */
  blocked?: boolean = false;

  constructor(members?: AccountDevice) {
    Object.assign(this, members);
  }
}
