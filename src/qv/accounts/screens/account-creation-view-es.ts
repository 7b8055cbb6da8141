import 'css/shell/accounts.css';
import { setProperties } from 'platform/set-properties';
import { UserSettings } from 'qv/accounts/user-settings';
import { UrlSpecifier } from 'qv/data/settings/url-specifier';
import { Environment } from 'qv/environment/environment';
import { Alert } from 'qv/ui/alert';
import { Button } from 'qv/ui/button';
import { TextInputView } from 'qv/ui/settingsViewClasses/text-input-view';
import { ViewController } from 'qv/ui/view-controller';
import { resolveAddress } from 'qv/utils/addresses';
import { ButtonFactory } from 'qv/utils/button-factory';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { StringUtil } from 'qv/utils/string-util';

/** It says how an address begins, and can't be taken for one. */
const ADDRESS_HINT = 'https://…';
/** Keeps a double tap from submitting twice. */
const REST_MS = 300;

/** Asks for the address of an enterprise server. */
export class AccountCreationViewES extends ViewController {
  /** Carries the address, with a scheme, and the button. */
  static readonly EVENT_SUBMIT = 'submit';

  private readonly settings = new UserSettings();
  private readonly input: TextInputView;
  private readonly submitButton = new Button({
    label: getString('Submit'),
    className: 'part-action-submit large completion',
  });

  constructor() {
    super({ classes: 'account-creation-view-es', title: getString('veveravod_client.Add Account') });
    const cancel = ButtonFactory.create({ type: ButtonFactory.TYPE_CLOSE, label: getString('Cancel') });
    this.navigationItem.rightContent = cancel.on('tap', () => this.parentViewController?.dismissViewController());

    const title = getString('veveravod_client.Orlani Server');
    this.input = new TextInputView({
      specifier: setProperties(new UrlSpecifier(), { key: 'url', title, placeholder: ADDRESS_HINT }),
    });
    this.input.value = this.settings.orlaniEsServerUrl;
    this.input.clearButtonVisible = !Environment.isWindows();
    this.input.on(TextInputView.EVENT_SUBMIT, () => this.submit());
    this.submitButton.callback = () => this.onSubmitButton();
  }

  override onCreateView(): void {
    this.$el.append(this.input.el, this.submitButton.el);
  }

  enableSubmitButton(): void {
    this.submitButton.state = 'default';
  }

  override destroy(): void {
    this.input.destroy();
    this.submitButton.destroy();
    super.destroy();
  }

  private onSubmitButton(): void {
    const { value } = this.input;
    if (this.submitButton.state === 'disabled') return;
    if (value) this.settings.orlaniEsServerUrl = StringUtil.sanitize(value);
    this.submit();
    this.submitButton.state = 'disabled';
    setTimeout(() => this.enableSubmitButton(), REST_MS);
  }

  private submit(): void {
    const typed = this.input.value?.trim() ?? '';
    const address = /^https?:\/\//i.test(typed) ? typed : `https://${typed}`;
    // Chromium takes a space for a part of the host's name.
    if (/\s/.test(address) || !resolveAddress(address)) {
      Alert.show({ message: `${clientText('Invalid URL')}\n${ADDRESS_HINT}` });
      return;
    }
    // Should the server want http, the user sees here what was tried in its place.
    this.input.value = address;
    this.trigger(AccountCreationViewES.EVENT_SUBMIT, address, this.submitButton.$el);
  }
}
