import type { Account } from 'qv/accounts/account';
import type { User } from 'qv/accounts/user';
import { Alert } from 'qv/ui/alert';
import { SettingsViewController } from 'qv/ui/settings-view-controller';
import { getString } from 'qv/utils/localization-string-handler';

const { TYPE_GROUP, TYPE_TITLE, TYPE_BUTTON } = SettingsViewController;
const DELETE_BUTTON = 0;

/** An account's details, and the button that deletes it. */
export class AccountDetailView extends SettingsViewController {
  /** The user has confirmed. Carries the user and the account. */
  static readonly EVENT_DELETE = 'delete';

  constructor(
    private readonly user: User,
    private readonly account: Account,
  ) {
    super({ title: getString('veveravod_client.Account Info'), model: { ...user } });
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
    this.on(TYPE_BUTTON, () => this.confirmDeletion());
  }

  private async confirmDeletion(): Promise<void> {
    const answer = await Alert.show({
      title: getString('veveravod_client.Delete Account Confirmation'),
      message: getString('veveravod_client.The documents downloaded from it are deleted too'),
      cancelButton: getString('Cancel'),
      otherButtons: [{ label: getString('Delete'), destructive: true }],
    });
    if (answer === DELETE_BUTTON) this.trigger(AccountDetailView.EVENT_DELETE, this.user, this.account);
  }
}
