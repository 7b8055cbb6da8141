import { noop } from 'es-toolkit';
import { deviceStorage } from 'platform/device-storage';
import { native } from 'platform/native';
import { onDeviceEvent } from 'platform/native/events';
import { nextEvent } from 'platform/next-event';
import { $ } from 'platform/page';
import { AccountManager } from 'qv/accounts/account-manager';
import { endSiteSession, getLeaver } from 'qv/accounts/site-session';
import type { User } from 'qv/accounts/user';
import { AccountAPI } from 'qv/api/account-api';
import type { ErrorBody } from 'qv/api/api-error';
import { HttpError } from 'qv/api/http-error';
import { isSameServer } from 'qv/api/same-server';
import { resolveHostAccount } from 'qv/client/appService/host-account';
import { Environment } from 'qv/environment/environment';
import { Library } from 'qv/library/library';
import { getReaders, type Reader } from 'qv/library/library-readers';
import { RecallManager } from 'qv/storage/recall-manager';
import { Alert } from 'qv/ui/alert';
import { Lockdown } from 'qv/ui/lockdown';
import { parseJsonBody } from 'qv/utils/json-body';
import { getString } from 'qv/utils/localization-string-handler';
import { UidUtil } from 'qv/utils/uid-util';

/** The start-up's failure when the page's user could not be signed in. The user has been told why. */
export const SIGN_IN_FAILED = new Error('The sign-in failed');

const DEVICE_ID_KEY = 'ORLANI_DEVICE_UUID';

/** A browser has no device plugin, but servers register it as a device all the same. */
function describeBrowserAsDevice(): void {
  const uuid = deviceStorage.getItem(DEVICE_ID_KEY) ?? UidUtil.generateUID();
  deviceStorage.setItem(DEVICE_ID_KEY, uuid);
  const { platform = '', versionName: version = '' } = native.appinfo ?? {};
  const model = `${navigator.appCodeName} ${navigator.platform}`;
  native.device = { available: true, bridgeVersion: null, model, platform, uuid, version };
}

async function explainRefusal(failure: unknown, language: Promise<unknown>): Promise<void> {
  const { serverURL, userID, accountID } = Environment;
  const refusal = failure instanceof HttpError ? parseJsonBody<ErrorBody>(failure.getResponseText()) : undefined;
  if (refusal) Library.getInstance().showDocumentsOf([]);
  // A server may refuse before there are texts to say so.
  await language;
  const reason = refusal?.error_reason;
  if (reason === 'disabled') {
    Lockdown.display();
    // A page that comes back learns by a new sign-in whether the lock has been lifted.
    onDeviceEvent('resume', () => location.reload());
  } else if (reason === 'revoked') {
    AccountManager.getInstance().removeLibraryItems({ serverURL: serverURL ?? '', uid: userID ?? '' }, accountID);
  } else {
    Alert.show({ message: getString('veveravod_client.Login Failed') });
  }
}

function signIn(language: Promise<unknown>): JQuery.Promise<User> {
  return AccountAPI.login(Environment.serverURL ?? '').fail((failure: unknown) => explainRefusal(failure, language));
}

/** The manager screen may have put a bare record of the user into the list while the sign-in ran. */
function adopt(user: User): void {
  const accounts = AccountManager.getInstance();
  const listed = accounts.getUserByUid(user.uid);
  if (listed) {
    listed.merge(user);
    accounts.userChange();
  } else {
    accounts.users.addItemAt(0, user);
  }
  RecallManager.status(listed ?? user);
}

/**
 * Signs in the user whom the page names, and hides the documents of all but that user and `others`. Waits only when the
 * page names no more than an account.
 */
async function joinSession(language: Promise<unknown>, others: readonly User[] = []): Promise<void> {
  const leaver = getLeaver();
  if (leaver) endSiteSession(leaver);
  if (leaver === Environment.userID) Object.assign(Environment, { accountID: undefined, userID: undefined });

  const accounts = AccountManager.getInstance();
  const { accountID, userID, serverURL, isSessionKnown } = Environment;
  const present = [{ uid: userID, serverURL: serverURL ?? '' }, ...others];
  const isPresent = (reader: Reader) => present.some((user) => user.uid === reader.uid && isSameServer(user, reader));
  if (isSessionKnown) Library.getInstance().showDocumentsOf(getReaders().filter(isPresent));
  if (!accountID) {
    if (location.hostname !== 'localhost') accounts.userID = accounts.accountID = '';
    return;
  }

  accounts.accountID = accountID;
  if (userID) {
    accounts.userID = userID;
    const stored = accounts.getUserByUid(userID);
    if (!stored?.oauthToken?.accessToken) signIn(language).done((user) => stored || adopt(user));
    return;
  }
  try {
    Environment.userID = accounts.userID = (await signIn(language)).uid;
  } catch {
    throw SIGN_IN_FAILED;
  }
}

/** What a start without a network left undone. A document that is being read stays open, if the session's user may. */
async function joinLateSession(language: Promise<unknown>): Promise<void> {
  Environment.updateSession();
  // Whoever is listed has signed in through Connect by now.
  const joining = joinSession(language, AccountManager.getInstance().users.toArray());
  resolveHostAccount();
  Library.getInstance().recheckOpenDocument();
  // The user has been told why.
  await joining.catch(noop);
}

/** Sets a browser host up for the user and the account that its page names, now or later. */
export async function startBrowserSession(language: Promise<unknown>): Promise<void> {
  describeBrowserAsDevice();
  $.ajaxSetup({ 'X-CSRF-Token': $('meta[name="csrf-token"]').attr('content') });
  await window.globalSessionAsked;
  Environment.updateSession();
  if (!Environment.isSessionKnown) nextEvent(document, 'sessionKnown').then(() => joinLateSession(language));
  await joinSession(language);
}
