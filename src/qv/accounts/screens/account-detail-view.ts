/*
 * Presents one account as a settings form: read-only rows for the user's addresses, then a delete
 * button. A tap on that button leads through the confirmation to an event that carries the user
 * and the account. Nothing is deleted here; that is left to whoever listens for the event.
 */
import type { Account } from 'qv/accounts/account';
import { confirmDeletion } from 'qv/accounts/confirm-deletion';
import type { User } from 'qv/accounts/user';
import { SettingsViewController } from 'qv/ui/settings-view-controller';
import { getString } from 'qv/utils/localization-string-handler';

const { TYPE_GROUP, TYPE_TITLE, TYPE_BUTTON } = SettingsViewController;

/** An account's details, and the button that deletes it. */
export class AccountDetailView extends SettingsViewController {
  /** The user has confirmed. Carries the user and the account. */
  static readonly EVENT_DELETE = 'delete';

  constructor(
    private readonly user: User,
    private readonly account: Account,
  ) {
    // The model is a shallow copy of the user, and the read-only rows below name its members by
    // `key`.
    super({
      title: getString('veveravod_client.Account Info'),
      model: { ...user },
      classes: 'account-detail-view',
    });
    // A user without an email address gets no row for it, rather than an empty one.
    const items = [
      ...(user.email ? [{ type: TYPE_TITLE, title: getString('Email Address'), key: 'email', readonly: true }] : []),
      { type: TYPE_TITLE, title: getString('URL'), key: 'serverURL', readonly: true },
      {
        type: TYPE_BUTTON,
        title: getString('Delete Account'),
        key: 'delete_account',
        classes: 'destructive user-info-delete-account',
      },
    ];
    this.groups = [{ type: TYPE_GROUP, title: account.organization?.title, items }];
    this.on(TYPE_BUTTON, () => this.deleteAccount());
  }

  /**
   * If the user declines, no event is triggered and the view stays as it is.
   */
  private async deleteAccount(): Promise<void> {
    if (await confirmDeletion()) this.trigger(AccountDetailView.EVENT_DELETE, this.user, this.account);
  }
}
