import { $ } from 'platform/page';
import { Client } from 'qv/api/client';
import { Operation, type OperationPromise } from 'qv/execution/operation';
import { Alert } from 'qv/ui/alert';
import { AlertStyle } from 'qv/ui/alertClasses/alert-style';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { isSafeLink } from 'qv/utils/safe-link';

/** The server's own wording for an expired single sign-on. */
interface FederatedLoginInfo {
  message?: string;
  button_label?: string;
  title?: string;
}

/** Asks the user to sign in when the server wants that before it takes the log. */
const loginDelegate = {
  /** Resolves with the user name and the password. */
  promptCredentials() {
    const credentials = $.Deferred<string>();
    Alert.show({ title: getString('Login'), cancelButton: getString('Cancel'), style: AlertStyle.LOGIN }).done(
      (index, [name, password]) => {
        if (index < 0) credentials.reject();
        else credentials.resolve(name, password);
      },
    );
    return credentials.promise();
  },

  fieldError(error: { error_description?: string }): void {
    Alert.show({ title: getString('Error'), message: error.error_description });
  },

  /** The page at `url` ends the sign-in by calling its opener's global function `callbackName`. */
  federatedLogin(url: string, callbackName: string, info: FederatedLoginInfo = {}): JQuery.Promise<unknown> {
    const login = $.Deferred();
    const onSignedIn = (result: unknown, loginWindow?: Window) => {
      loginWindow?.close();
      Reflect.deleteProperty(window, callbackName);
      login.resolve(result);
    };
    Alert.show({
      title: info.title ?? getString('Error'),
      message: info.message ?? clientText('Your session has expired'),
      otherButtons: [info.button_label ?? clientText('Refresh')],
      until: login,
      closeHandler() {
        if (login.state() !== 'pending') return;
        if (!isSafeLink(url)) {
          login.reject(new Error('The sign-in address was refused.'));
          return;
        }
        Reflect.set(window, callbackName, onSignedIn);
        window.open(url);
      },
    });
    return login.promise();
  },
};

/** Sends the client's log to the page's own server. */
export class ClientLoggingApi {
  private static instance?: ClientLoggingApi;

  /** There from the first posting on. */
  client?: Client;
  readonly delegate = loginDelegate;

  private readonly clientOperation = new Operation<Client>(() => {
    const client = new Client(location.host, this.delegate);
    return client.init().pipe(() => {
      this.client = client;
      return client;
    });
  });

  static getInstance(): ClientLoggingApi {
    ClientLoggingApi.instance ??= new ClientLoggingApi();
    return ClientLoggingApi.instance;
  }

  postClientEvents(events: string): OperationPromise<unknown> {
    return new Operation<unknown>(() => this.client?.postClient_events({ events }), [this.clientOperation]).execute();
  }
}
