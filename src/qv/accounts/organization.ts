/** The organization behind an account. */
export class Organization {
  declare uid?: string;
  declare title?: string;
  declare contact_email?: string;
  /** Paths on the server's origin. Version 1 only. */
  declare logos?: { large?: string };

  constructor(members?: Organization) {
    Object.assign(this, members);
  }
}
