/*
 * Renders a button for each of three account types and reports the tapped one through an event. It
 * creates no account itself; the listener decides what follows from the type.
 */
import 'css/shell/accounts.css';
import { $ } from 'platform/page';
import { AccountType } from 'qv/accounts/screens/account-type';
import { ViewController } from 'qv/ui/view-controller';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { getString } from 'qv/utils/localization-string-handler';
import chooserTemplate from 'templates/qv/account/account-type-view.html';

/** Lets the user choose the kind of account to add. */
export class AccountTypeViewController extends ViewController {
  /** Carries the `AccountType` and its button. */
  static readonly EVENT_CHANGE = 'change';

  constructor() {
    super({ title: getString('veveravod_client.Add Account') });
  }

  override onCreateView(): JQuery {
    const logIn = getString('veveravod_client.Log In');
    const northAmerica = getString('veveravod_client.North America');
    // Only the cloud entries set `isCloud`; for the enterprise server it is undefined, which a
    // template reads as false.
    const choices = [
      { type: AccountType.ORLANI_BUSINESS_NA, label: `${logIn} - ${northAmerica}`, isCloud: true },
      { type: AccountType.ORLANI_BUSINESS_EU, label: `${logIn} - EU`, isCloud: true },
      { type: AccountType.ORLANI_ES, label: getString('veveravod_client.Connect to Enterprise Server') },
    ];
    // One delegated handler serves all the buttons. `currentTarget` is the button even when the
    // tap lands on an element inside it, and its value becomes the event's type, so the template
    // has to put `type` there.
    return parseMarkup(chooserTemplate({ choices })).on('tap', 'button', ({ currentTarget }) => {
      this.trigger(AccountTypeViewController.EVENT_CHANGE, $(currentTarget).val(), $(currentTarget));
    });
  }
}
