import type { User } from 'qv/accounts/user';
import type { ArrayList } from 'qv/collections/array-list';
import { showLockLayer } from 'qv/ui/screens/lock-layer';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import lockdownTemplate from 'templates/qv/account/lockdown.html';

/** The screen that covers the app while a server has locked the device. The user cannot dismiss it. */
export class Lockdown {
  private static lift?: () => void;
  private static isForGood = false;

  /** For a user whose sign-in was refused. Nobody in the list stands for them, so the screen stays until a reload. */
  static display(): void {
    Lockdown.isForGood = true;
    Lockdown.show();
  }

  /** Shows the screen if any user's device is locked, and removes it otherwise. */
  static attemptDismissal(users: ArrayList<User>): void {
    if (users.toArray().some(({ device }) => device?.lockdown)) {
      Lockdown.show();
    } else if (!Lockdown.isForGood) {
      Lockdown.lift?.();
      Lockdown.lift = undefined;
    }
  }

  private static show(): void {
    Lockdown.lift ??= showLockLayer(parseMarkup(lockdownTemplate({})));
  }
}
