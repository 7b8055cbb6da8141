/*
 * Shows the bundled samples in a list under a banner and opens the one that is picked. The list
 * gets its rows from createRow, which ties each row's events to openSample and to a details screen
 * whose file action ends in openSample too. A sample on disk opens from the library; any other is
 * imported for the user that samplesUser finds or adds. The list and the banner exist from
 * onCreateView to onDestroyView.
 */
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { AccountManager } from 'qv/accounts/account-manager';
import { User } from 'qv/accounts/user';
import { Environment } from 'qv/environment/environment';
import { Library } from 'qv/library/library';
import { SAMPLES_ID } from 'qv/library/library-record';
import { seeThrough } from 'qv/storage/download-failure';
import { ImportManager } from 'qv/storage/import-manager';
import { VeveravodDetailsViewController } from 'qv/storage/veveravod-details-view-controller';
import { ViewController } from 'qv/ui/view-controller';
import { View2 } from 'qv/ui/view2';
import { DocumentList } from 'qv/veveravod/client/library/document-list';
import { LibraryListingCell } from 'qv/veveravod/client/library/library-listing-cell';
import { type SampleContent, sampleContents } from 'qv/veveravod/client/samples/sample-contents';
import bannerTemplate from 'templates/qv/veveravod/client/samples/sample-banner.html';

const BANNER_HEIGHT = 125;
const SAMPLES_OWNER = { uid: SAMPLES_ID };

/** Offers the samples that ship with the app, in hosts that don't start with them in the library. */
export class SamplesViewController extends ViewController {
  private list?: DocumentList;
  private banner?: View2;

  constructor() {
    super({ classes: 'samples-view-controller' });
  }

  override onCreateView(): JQuery {
    this.banner = setProperties(new View2({ tmpl: bannerTemplate, height: BANNER_HEIGHT }), { left: 0, right: 0 });
    this.list = new DocumentList({ newInstance: () => this.createRow() });
    this.list.header = this.banner;
    // Samples are bare contents, so each is wrapped into the { content } shape before a row gets
    // it.
    this.list.unwrapFunction = (content: SampleContent) => ({ content });
    this.list.showRows(sampleContents);
    return $('<div>').append(this.list.el);
  }

  override layout(): void {
    super.layout();
    this.list?.layout();
  }

  override onDestroyView(): void {
    this.list?.destroy();
    this.banner?.destroy();
    this.list = this.banner = undefined;
    super.onDestroyView();
  }

  private createRow(): LibraryListingCell {
    const row = setProperties(new LibraryListingCell(), { user: SAMPLES_OWNER, account: SAMPLES_OWNER });
    return row
      .on(LibraryListingCell.EVENT_OPEN_DOCUMENT, () => openSample(row))
      .on(LibraryListingCell.EVENT_SHOW_DETAILS, () => this.showDetails(row));
  }

  private showDetails(row: LibraryListingCell): void {
    // Read once, so that the later pop reaches the same controller as the push.
    const navigation = this.presentingNavigationController;
    const details = new VeveravodDetailsViewController({ libraryItem: row.libraryItem, content: row.content });
    details.on(VeveravodDetailsViewController.FILE_ACTION_EVENT, () => {
      // The details leave the stack before the sample opens.
      navigation?.popViewController();
      openSample(row);
    });
    navigation?.pushViewController(details);
  }
}

/** Opens the row's sample if the library has it, and imports it otherwise. */
function openSample({ libraryItem, contentUID }: LibraryListingCell): void {
  // A sample's uid is its file name. A row that is neither on disk nor among the samples does
  // nothing.
  const sample = sampleContents.find(({ uid }) => uid === contentUID);
  if (libraryItem?.onDisk) {
    Library.getInstance().openDocument(libraryItem);
  } else if (sample) {
    // For the path "samples/a" this gives "/samples/a" in a local environment and "/www/samples/a"
    // elsewhere.
    const source = `${Environment.local ? '/' : '/www/'}${sample.path}`;
    seeThrough(ImportManager.getInstance().import(samplesUser(source), SAMPLES_OWNER, sample, source));
  }
}

/** The stand-in who owns the imported samples, added on first use. */
function samplesUser(serverURL: string): User {
  const manager = AccountManager.getInstance();
  // Called for its effect alone, and only while there are no accounts: the result is dropped.
  if (manager.accounts.length === 0) manager.getPublicUser(location.origin, 'samples');
  const known = manager.getUserByUid(SAMPLES_ID);
  if (known) return known;
  // serverURL counts only here, when the user is first made; a known user is returned unchanged.
  const user = User.fromObject({ uid: SAMPLES_ID, isPublic: true, serverURL, accounts: [SAMPLES_OWNER] });
  manager.users.addItem(user);
  return user;
}
