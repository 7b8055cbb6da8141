import { getLogger } from 'platform/logging';
import { $ } from 'platform/page';
import { Account } from 'qv/accounts/account';
import { AccountManager } from 'qv/accounts/account-manager';
import { findAccount } from 'qv/accounts/user';
import { AccountAPI } from 'qv/api/account-api';
import { API } from 'qv/api/api';
import { Cancel } from 'qv/api/cancel';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { AppServiceResourceType } from 'qv/client/appService/app-service-resource-type';
import {
  _getLibraryItemByTitle,
  _getNewOrExistingLibraryItem,
  findInLibrary,
} from 'qv/client/appService/link-documents';
import { parseLink } from 'qv/client/appService/link-parser';
import {
  _getExistingUser,
  _getNewOrExistingUser,
  _getNewUser,
  agreeToContact,
  agreeToJoin,
} from 'qv/client/appService/link-users';
import { rejected, resolved } from 'qv/execution/settled';
import { toDeferred } from 'qv/execution/to-deferred';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import { Alert } from 'qv/ui/alert';
import { withoutQuery } from 'qv/utils/addresses';
import { clientText } from 'qv/utils/localization-string-handler';
import { NativeClient } from 'qv/veveravod/client/native-client';

const logger = getLogger('qv.client.appService.AppService');

/** What a link may ask of the root of all screens. */
interface RootNavigation {
  navigateToController(name: string): unknown;
}

/**
 * Handles the links that open the app, one at a time. It listens from the moment this module is loaded, and keeps a
 * link that starts the app until there are screens to show it on.
 */
export class AppService {
  /** Settles when the link accepted last has been handled, and reports its download from 0 to 1. */
  static promise: JQuery.Promise<void> | null = null;
  /** The link being handled, or the last one that was. */
  static lastResource: AppServiceResource | null = null;

  private static navigation?: RootNavigation;
  /** Resolved once links can be handled. By then, the start-up has also fetched the texts of any message. */
  private static readonly screens = $.Deferred<void>();
  private static isRunning = false;
  private static completion?: JQuery.Deferred<void>;

  static {
    NativeClient.getInstance().on(NativeClient.EVENT_INTENT, (_event, link) => AppService.accept(link));
  }

  static get clientNavigation(): RootNavigation | undefined {
    return AppService.navigation;
  }

  /** Set by the root navigation, as soon as it follows the library. */
  static set clientNavigation(navigation: RootNavigation) {
    AppService.navigation = navigation;
    AppService.screens.resolve();
  }

  /** Throws for a link that is malformed. */
  static parseURL(link: string): AppServiceResource {
    return parseLink(link);
  }

  /** Does what the link asks, and tells the user when that cannot be done. */
  static start(resource: AppServiceResource): JQuery.Promise<void> {
    switch (resource.type) {
      case AppServiceResourceType.SERVER:
        return toDeferred(AppService.connect(resource));
      case AppServiceResourceType.PORTAL:
        return resolved(undefined);
      case AppServiceResourceType.VEVERAVOD_DOCUMENT:
      case AppServiceResourceType.VEVERAVOD_DOCUMENT_PREVIEW:
        return toDeferred(AppService.openDocument(resource));
      case AppServiceResourceType.INVITATION:
        return toDeferred(AppService.acceptInvitation(resource));
      case AppServiceResourceType.AUTH_WORKFLOW:
        API.authDelegate?.challengeDone();
        return resolved(undefined);
      case AppServiceResourceType.STROVI_ISSUE:
      case AppServiceResourceType.STROVI_PUBLICATION:
        return refuse(clientText('Orlani Strovi is not yet supported on this device'));
      default:
        return refuse(`${clientText('Unknown AppService type:')} ${resource.type}`);
    }
  }

  private static accept(link: string): void {
    AppService.promise = null;
    AppService.lastResource = null;
    const name = withoutQuery(link);
    logger.info(`Handle intent: ${name}`);

    let resource: AppServiceResource;
    try {
      resource = AppService.parseURL(link);
    } catch (reason) {
      AppService.screens.done(() => Alert.show({ message: `${clientText('Invalid URL')} \n${link}` }));
      logger.error(`Error parsing URL: ${name}`, reason);
      return;
    }
    if (AppService.isRunning && resource.type !== AppServiceResourceType.AUTH_WORKFLOW) {
      logger.warn(`Already handling intent.  Cannot handle new intent: ${name}`);
      return;
    }
    AppService.lastResource = resource;
    if (AppService.isRunning) AppService.resume(resource);
    else AppService.run(resource, name);
  }

  private static run(resource: AppServiceResource, name: string): void {
    const completion = $.Deferred<void>();
    AppService.isRunning = true;
    AppService.completion = completion;
    AppService.promise = completion.promise();
    AppService.screens.done(() => {
      AppService.start(resource)
        .always(() => {
          logger.info(`Handle intent complete: ${name}`);
          if (AppService.completion === completion) AppService.isRunning = false;
        })
        .done(() => completion.resolve())
        .fail(() => completion.reject());
    });
  }

  /** The end of a workflow answers a challenge that the running link waits for, and shares that link's outcome. */
  private static resume(workflow: AppServiceResource): void {
    AppService.promise = AppService.completion?.promise() ?? null;
    AppService.isRunning = false;
    AppService.start(workflow);
  }

  /** Backing out of the sign-in is no failure of a link that only names a server. */
  private static async connect(resource: AppServiceResource): Promise<void> {
    const signIn = agreeToContact(resource.serverURL).then(() => _getNewOrExistingUser(resource).execute());
    await Promise.allSettled([signIn]);
  }

  private static async openDocument(resource: AppServiceResource): Promise<void> {
    const { documentID } = resource;
    const item = documentID ? await AppService.itemByID(resource, documentID) : await AppService.itemByTitle(resource);
    Library.getInstance().openDocument(item, true, resource);
  }

  /** Version 1 has no public user to try first, so its links sign in at once. */
  private static async itemByID(resource: AppServiceResource, documentID: string): Promise<LibraryItem> {
    const { completion } = AppService;
    const { accountID, portalID } = resource;
    const known = _getExistingUser(resource);
    const atHand = known && (await findInLibrary({ user: known, documentID }));
    if (atHand) return atHand;

    await agreeToContact(resource.serverURL);
    const user = await _getNewOrExistingUser(resource, undefined, resource.version === 1).execute();
    const own = accountID ? findAccount(user, accountID) : user.accounts?.getItemAt(0);
    const account = own ?? Account.fromObject({ uid: accountID });
    const onProgress = (fraction: number) => completion?.notify(fraction);
    return _getNewOrExistingLibraryItem({ user, account, documentID, portalID, onProgress })
      .execute()
      .fail((failure: unknown) => {
        if (failure instanceof Cancel) AppService.lastResource = null;
      });
  }

  /** Finds a document by its title, and fetches it again if it cannot be opened, say because it has expired. */
  private static async itemByTitle(resource: AppServiceResource): Promise<LibraryItem> {
    const item = await findByTitle(resource);
    const { onDisk, userID, accountID, portalID, id } = item;
    return onDisk ? item : AppService.itemByID({ ...resource, userID, accountID, portalID }, id);
  }

  private static async acceptInvitation(resource: AppServiceResource): Promise<void> {
    const manager = AccountManager.getInstance();
    // The invited account is not the user's yet, so it cannot be the only way to find the user.
    const known = _getExistingUser(resource) ?? _getExistingUser({ ...resource, accountID: undefined });
    const user = known?.isPublic ? undefined : known;
    if (user && findAccount(user, resource.accountID)) return;

    await agreeToJoin(resource.serverURL);
    if (!user) {
      manager.refresh(await _getNewUser(resource, { invitation_uid: resource.invitationID }).execute());
    } else {
      await AccountAPI.acceptInvitation(user, resource.invitationID);
      manager.refresh(user);
      AppService.clientNavigation?.navigateToController('ConnectViewController');
    }
  }
}

function refuse(message: string): JQuery.Promise<void> {
  Alert.show({ message });
  return rejected();
}

async function findByTitle(resource: AppServiceResource): Promise<LibraryItem> {
  const { documentTitle, url } = resource;
  const lookup = documentTitle ? _getLibraryItemByTitle(resource, documentTitle).execute() : rejected<LibraryItem>();
  return lookup.fail(() => {
    Alert.show({
      title: clientText('Invalid Link'),
      message: `${clientText('The link cannot be opened by this app')}\n${url}`,
    });
  });
}
