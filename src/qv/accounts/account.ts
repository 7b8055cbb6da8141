import { setProperties } from 'platform/set-properties';
import { AccountDevice } from 'qv/accounts/account-device';
import type { Apps } from 'qv/accounts/apps';
import { Organization } from 'qv/accounts/organization';
import { Passcode } from 'qv/accounts/passcode';
import { Portal, type PortalData } from 'qv/storage/portal';

/** An account as plain data. */
export type AccountData = Partial<Omit<Account, 'portals'>> & { portals?: readonly PortalData[] };

/** A user's membership of one organization on a server. */
export class Account {
  declare uid: string;
  /** Empty or absent for the default theme. */
  themeUID?: string = '';
  /** The theme archive's path on the server. */
  declare themeDownloadURI?: string;
  declare organization?: Organization;
  declare device?: AccountDevice;
  declare passcode?: Passcode;
  declare portals?: Portal[];
  /** Version 2 only. */
  declare apps?: Omit<Apps, 'fromObject'>;

  /** Members that the data lacks stay absent. */
  static fromObject(data: AccountData): Account {
    const { organization, device, passcode, portals, ...plain } = data;
    const account: Account = setProperties(new Account(), plain);
    if (organization) account.organization = new Organization(organization);
    if (device) account.device = new AccountDevice(device);
    if (passcode) account.passcode = setProperties(new Passcode(), passcode);
    if (portals) account.portals = portals.map(Portal.fromObject);
    return account;
  }
}
