import { getLogger } from 'platform/logging';
import type { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import { accountsOf, type User } from 'qv/accounts/user';
import { AccountAPI } from 'qv/api/account-api';
import type { ArrayList } from 'qv/collections/array-list';
import { resolved } from 'qv/execution/settled';
import { toDeferred } from 'qv/execution/to-deferred';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import { Alert, type AlertPromise } from 'qv/ui/alert';
import { getString } from 'qv/utils/localization-string-handler';

const RECALL_MESSAGE =
  'veveravod_client.The report is no longer available because it has been recalled by a Orlani administrator';

const logger = getLogger('qv.library.RecallManager');

/** The alerts on screen, by database key: a check and a refresh may learn of one recall together. */
const alerts = new Map<number | undefined, AlertPromise>();

/** Takes the documents that a server has withdrawn off the device. */
export class RecallManager {
  private static instance?: RecallManager;

  static getInstance(): RecallManager {
    RecallManager.instance ??= new RecallManager();
    return RecallManager.instance;
  }

  /** Checks one account, all of a user's, or everybody's. Only the check of a single account is waited for. */
  static status(user?: User | null, account?: Account | null): JQuery.Promise<void> {
    const manager = RecallManager.getInstance();
    if (user && account && !user.isPublic) return manager.getRecalledItems(user, account);
    for (const checked of user ? [user] : manager.users) {
      if (checked.isPublic) continue;
      for (const each of accountsOf(checked)) manager.getRecalledItems(checked, each);
    }
    return resolved(undefined);
  }

  /** Tells the user that the document was recalled, and then removes it. */
  static alert(item: LibraryItem, closeDocument = false): AlertPromise {
    const showing = alerts.get(item._dbID);
    if (showing) return showing;
    const answer = Alert.show({
      title: getString('veveravod_client.Report Recalled'),
      message: getString(RECALL_MESSAGE),
    });
    alerts.set(item._dbID, answer);
    return answer.always(() => {
      alerts.delete(item._dbID);
      const library = Library.getInstance();
      if (closeDocument) library.closeDocument();
      library.removeItem(item);
    });
  }

  get users(): ArrayList<User> {
    return AccountManager.getInstance().users;
  }

  /** Resolves once the recalls of the account's documents have been started. */
  getRecalledItems(user: User, account: Account): JQuery.Promise<void> {
    return toDeferred(check(user, account)).fail((failure) =>
      logger.error('Failed to ask for recalled documents', failure),
    );
  }
}

async function check(user: User, account: Account): Promise<void> {
  const library = Library.getInstance();
  const { serverURL, uid } = user;
  if (!uid) return;
  const findItems = () => library.findByUserID(serverURL, uid, account.uid);
  const reports = (await findItems()).map(({ versionUID }) => ({ version_uid: versionUID }));
  const reply = await AccountAPI.getRecalledItems(user, account, { reports });
  const withdrawn = new Set(reply?.reports.map(({ version_uid, report_uuid }) => version_uid || report_uuid));
  if (withdrawn.size === 0) return;

  // Read again: a document may have been replaced by a later version while the server was answering.
  for (const item of await findItems()) {
    if (item.recalled || !item.versionUID || !withdrawn.has(item.versionUID)) continue;
    if (library.isOpen(item)) {
      RecallManager.alert(item, true);
      continue;
    }
    const removed = library.removeFiles(item);
    removed.fail((reason) => logger.warn(`${item.id} could not be recalled`, reason));
  }
}
