import { Cancel } from 'qv/api/cancel';
import type { SignIn } from 'qv/api/login/sign-in';
import { Environment } from 'qv/environment/environment';
import { Alert } from 'qv/ui/alert';
import { originOf } from 'qv/utils/addresses';
import { clientText } from 'qv/utils/localization-string-handler';

const PORTAL_ATTACHMENT = 'portal_attachment';
const CLOSED_POLL_MS = 250;

/** Runs a sign-in in a window of its own. Browsers allow one only in answer to a click, hence the alert. */
export function signInInWindow(signIn: SignIn): void {
  Alert.show({
    title: clientText('Authentication Needed'),
    message: clientText('Please sign in to continue with action'),
    closeHandler: () => {
      const page = window.open(signIn.url, '_blank');
      if (page) watchWindow(page, signIn);
      else signIn.outcome.reject(new Error('The sign-in window was blocked'));
    },
  });
}

function watchWindow(page: Window, signIn: SignIn): void {
  const { callbackName, outcome, logger } = signIn;
  // Nothing else can be seen of a window on another origin. Its last message may still be on its way, so it is
  // given one more turn.
  let wasClosed = false;
  const poll = setInterval(() => {
    if (wasClosed) {
      logger.debug('Login cancelled');
      outcome.reject(new Cancel());
    }
    wasClosed = page.closed;
  }, CLOSED_POLL_MS);

  const stopListening = callbackName ? awaitCallback(callbackName, signIn) : awaitMessage(page, signIn);
  outcome.always(() => {
    clearInterval(poll);
    stopListening();
    page.close();
  });
}

/** The name comes from a server, so whatever global it hides is put back afterwards. */
function awaitCallback(name: string, { outcome }: SignIn): () => void {
  const hidden = Object.getOwnPropertyDescriptor(window, name);
  const value = (code?: string) => outcome.resolve(code);
  Reflect.defineProperty(window, name, { value, configurable: true });
  return () => (hidden ? Reflect.defineProperty(window, name, hidden) : Reflect.deleteProperty(window, name));
}

function awaitMessage(page: Window, signIn: SignIn): () => void {
  const servers = [signIn.url, signIn.watchedAddress, Environment.serverURL];
  const origins = servers.flatMap((address) => (address?.startsWith('http') ? originOf(address) : []));
  const listener = ({ source, origin, data }: MessageEvent) => {
    if (source !== page || !origins.includes(origin)) return;
    if (!signIn.wantsCode) signIn.outcome.resolve(undefined);
    else if (typeof data === 'string') readMessage(new URLSearchParams(data), signIn);
  };
  window.addEventListener('message', listener);
  return () => window.removeEventListener('message', listener);
}

function readMessage(message: URLSearchParams, { outcome, logger }: SignIn): void {
  const code = message.get('code');
  if (message.get('auth_type') === PORTAL_ATTACHMENT) {
    logger.trace('Chrome portal attached');
    outcome.resolve(undefined);
  } else if (code) {
    logger.trace('Chrome login message event');
    outcome.resolve(code);
  } else {
    outcome.reject();
  }
}
