/*
 * Lets the user pick the field and the direction by which a library collection is sorted. The form
 * writes into a plain model object, and a delayed step turns that object into a new sort for the
 * collection. Leaving the sheet runs a waiting step at once, so the last tap counts however soon
 * the sheet is closed.
 */
import { debounce } from 'es-toolkit';
import type { LibraryCollection } from 'qv/library/library-collection';
import { LibrarySort } from 'qv/library/library-sort';
import { doneButton } from 'qv/ui/screens/sheet';
import { SettingsViewController } from 'qv/ui/settings-view-controller';
import { ViewController } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';

export interface LibrarySortOptions {
  collection?: LibraryCollection;
  isPresented?: boolean;
  classes?: string;
}

const APPLY_DELAY_MS = 500;
const { TYPE_GROUP, TYPE_BUTTON_BAR, TYPE_RADIO } = SettingsViewController;

/** The sheet that chooses a collection's order as the user taps. */
export class LibrarySortViewController extends SettingsViewController {
  static readonly SORT_KEY = 'sort';
  static readonly SORTBY_KEY = 'sort_by';
  static readonly SORTBY_TITLE = 'title';
  static readonly SORTBY_DATE_DOWNLOADED = 'downloadedAt';
  static readonly SORTBY_DATE_OPENED = 'openedAt';

  readonly onChangeSettings: ReturnType<typeof debounce<() => void>>;

  constructor({ collection, isPresented, classes = '' }: LibrarySortOptions) {
    if (!collection) throw 'Missing option: collection';
    // The delayed write below reads this same object. Here "sort" holds the direction and
    // "sort_by" the field; a collection without a sort starts as download date, ascending.
    const model = {
      sort_by: collection.sort?.field ?? LibrarySortViewController.SORTBY_DATE_DOWNLOADED,
      sort: collection.sort?.type ?? LibrarySort.ASC,
    };
    super({ model, title: getString('Sort'), classes: `${classes} library-sort-view-controller` });
    if (isPresented) this.navigationItem.rightContent = doneButton(this);
    this.groups = describeGroups();
    // The sort is replaced as a whole. Choosing a field and then a direction within 500 ms gives
    // one assignment, and so one new order instead of two.
    this.onChangeSettings = debounce(() => {
      collection.sort = LibrarySort.create(model.sort_by, model.sort);
    }, APPLY_DELAY_MS);
    this.on(SettingsViewController.EVENT_MODEL_PROPERTY_CHANGE, () => this.onChangeSettings());
    this.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => this.onChangeSettings.flush());
  }
}

function describeGroups() {
  const { SORT_KEY, SORTBY_KEY, SORTBY_TITLE, SORTBY_DATE_DOWNLOADED, SORTBY_DATE_OPENED } = LibrarySortViewController;
  // Titles, values and class names pair up by position, so they must be reordered together.
  const direction = {
    type: TYPE_BUTTON_BAR,
    key: SORT_KEY,
    titles: [getString('Descending'), getString('Ascending')],
    values: [LibrarySort.DESC, LibrarySort.ASC],
    classNames: ['font-icon center next-icon', 'font-icon center previous-icon'],
  };
  const field = {
    type: TYPE_RADIO,
    key: SORTBY_KEY,
    titles: ['Title', 'Date Downloaded', 'Date Last Viewed'].map((key) => getString(`veveravod_client.${key}`)),
    values: [SORTBY_TITLE, SORTBY_DATE_DOWNLOADED, SORTBY_DATE_OPENED],
  };
  // Each setting gets a group of its own without a key, so both stay at the top level of the
  // model.
  return [direction, field].map((item) => ({ type: TYPE_GROUP, items: [item] }));
}
