import 'css/publisher.css';
import { $ } from 'platform/page';
import { openLoginWindow } from 'qv/api/publisher/login-window';
import { NavigationController } from 'qv/ui/navigation-controller';
import { Popover } from 'qv/ui/popover';
import { TemplateViewController } from 'qv/ui/template-view-controller';
import { ButtonFactory } from 'qv/utils/button-factory';
import { clientText } from 'qv/utils/localization-string-handler';
import linkAccountTemplate from 'templates/qv/veveravod/publisher/import-link-account.html';

export interface PortalLoginResult {
  status: 'success' | 'failure';
  type: 'authenticate';
  portalSourceUID: string;
}

const CANCELLED = { error: 'authentication_cancelled', message: 'Portal login was cancelled.' };

/** Explains why an outside data portal needs a sign-in, and opens that portal's login page. */
export class PortalLoginController {
  static readonly INVALID_CREDENTIALS_CALLBACK = 'oAuthInvalidCredentials';
  static readonly OAUTH_GENERAL_FAILURE_CALLBACK = 'oAuthError';

  private readonly authentication = $.Deferred<PortalLoginResult>();
  private readonly popover = new Popover({ classes: 'salesforce crazy-index' });

  /** Settles once: when the login page reports, or when the user cancels. */
  static Login(portalSourceUID: string, portalTitle: string, address: string, successCallback = 'handleSAMLClose') {
    const controller = new PortalLoginController(portalSourceUID, address, successCallback);
    controller.show(portalTitle);
    return controller.authentication.promise();
  }

  private constructor(
    private readonly portalSourceUID: string,
    private readonly address: string,
    private readonly successCallback: string,
  ) {}

  private show(portalTitle: string): void {
    const { popover, portalSourceUID } = this;
    const model = { portalTitle, portalSourceUID };
    const screen = new TemplateViewController({ title: clientText('Account Login'), tmpl: linkAccountTemplate, model });
    screen.navigationItem.leftContent = ButtonFactory.create('cancel', () => this.authentication.reject(CANCELLED));
    const navigation = new NavigationController({ rootViewController: screen });

    popover.modal = true;
    popover.content = navigation;
    $(popover).one(Popover.EVENT_DISMISS, () => {
      this.authentication.reject(CANCELLED);
      navigation.destroy();
    });
    this.authentication.always(() => popover.dismiss());
    popover.show();
    popover.$el.on('tap', '[data-part-id="link-account-continue"]', () => this.openLoginPage());
  }

  private openLoginPage(): void {
    const result = { type: 'authenticate', portalSourceUID: this.portalSourceUID } as const;
    const fail = () => this.authentication.reject({ status: 'failure', ...result });
    openLoginWindow(this.address, {
      [this.successCallback]: () => this.authentication.resolve({ status: 'success', ...result }),
      [PortalLoginController.INVALID_CREDENTIALS_CALLBACK]: fail,
      [PortalLoginController.OAUTH_GENERAL_FAILURE_CALLBACK]: fail,
    });
  }
}
