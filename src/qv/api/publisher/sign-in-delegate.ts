import { $ } from 'platform/page';
import type { LoginDelegate } from 'qv/api/client';
import { openLoginWindow } from 'qv/api/publisher/login-window';
import { PortalLoginController } from 'qv/system/portal-login-controller';
import { Alert } from 'qv/ui/alert';
import { AlertStyle } from 'qv/ui/alertClasses/alert-style';
import { clientText, getString } from 'qv/utils/localization-string-handler';

/** How the publishing side asks its user to sign in. */
export const signInDelegate: LoginDelegate = {
  promptCredentials() {
    const answer = $.Deferred();
    Alert.show({ title: getString('Login'), cancelButton: getString('Cancel'), style: AlertStyle.LOGIN }).done(
      (button, credentials) => (button === 0 ? answer.resolve(...credentials) : answer.reject()),
    );
    return answer.promise();
  },

  fieldError({ error_description }) {
    Alert.show({ title: getString('Error'), message: error_description });
  },

  federatedLogin(address, callbackName, { title, message, button_label } = {}) {
    const signedIn = $.Deferred();
    Alert.show({
      title: title ?? getString('Error'),
      message: message ?? clientText('Your session has expired'),
      otherButtons: [button_label ?? clientText('Refresh')],
      until: signedIn,
      closeHandler() {
        if (signedIn.state() === 'pending') openLoginWindow(address, { [callbackName]: signedIn.resolve });
      },
    });
    return signedIn.promise();
  },

  portalLogin: ({ portal_source_uid = '', portal_title = '', openWindow = '', callback }) =>
    PortalLoginController.Login(portal_source_uid, portal_title, openWindow, callback),
};
