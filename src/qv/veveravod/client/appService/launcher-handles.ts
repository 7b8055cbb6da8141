import { AppService } from 'qv/client/appService/app-service';
import { Library } from 'qv/library/library';
import { pageLink } from 'qv/veveravod/client/appService/page-link';
import { NativeClient } from 'qv/veveravod/client/native-client';
import { TourManager } from 'qv/veveravod/client/tour/tour-manager';

/** All that the launcher does to the client. It comes with the main bundle, to keep the launcher's own small. */
export const LauncherHandles = {
  raiseReady(): void {
    NativeClient.getInstance().trigger(NativeClient.EVENT_READY);
  },

  /** Hands over the link in the page's address. When the client takes one, the promise settles with its outcome. */
  openPageLink(): JQuery.Promise<void> | null {
    const link = pageLink(location);
    // The offline cache knows the page without a query. Nor should a reload follow the link again.
    history.replaceState(history.state, '', location.pathname + location.hash);
    if (link === undefined) return null;
    NativeClient.getInstance().trigger(NativeClient.EVENT_INTENT, link);
    if (AppService.promise) TourManager.hide();
    return AppService.promise;
  },

  /** Calls back when a document is next opened, or at once if one is open. */
  onFirstDocument(callback: () => void): void {
    const library = Library.getInstance();
    const onOpen = () => {
      library.off(Library.EVENT_OPEN_DOCUMENT, onOpen);
      callback();
    };
    if (library.openLibraryItem) callback();
    else library.on(Library.EVENT_OPEN_DOCUMENT, onOpen);
  },
};
