/*
 * Reports the start once, then turns the library's open and close events into messages for the
 * server of each document's owner. A document without a known owner is not reported.
 */
import { AccountManager } from 'qv/accounts/account-manager';
import { ClientEventsAPI, type ClientEventType, ClientEventTypes } from 'qv/api/client-events-api';
import { Library } from 'qv/library/library';
import type { LibraryItem } from 'qv/library/library-item';
import { findOwner } from 'qv/storage/document-owner';

function report(type: ClientEventType, item: LibraryItem): void {
  const owner = findOwner(item);
  if (owner) ClientEventsAPI.send(type, owner.user, owner.account, item.id, item.versionUID);
}

/** Tells the servers of the app's start, and from now on of each of their documents that is opened or closed. */
export function startUsageReports(): void {
  ClientEventsAPI.appStartup(AccountManager.getInstance().nonPublicAccounts);
  const library = Library.getInstance();
  library.on(Library.EVENT_OPEN_DOCUMENT, (_event, item, refresh = true) => {
    // This relies on the library still naming the earlier document: going from A to B reports A
    // closed, then B opened.
    const previous = library.openLibraryItem;
    if (previous && previous !== item) report(ClientEventTypes.ZPX_CLOSE, previous);
    // Only an explicit `false` reports a refresh, since an omitted flag defaults to true.
    report(refresh ? ClientEventTypes.ZPX_OPEN : ClientEventTypes.ZPX_REFRESH, item);
  });
  library.on(Library.EVENT_CLOSE_DOCUMENT, (_event, _forget, item) => item && report(ClientEventTypes.ZPX_CLOSE, item));
}
