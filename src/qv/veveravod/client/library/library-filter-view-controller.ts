/*
 * Edits the filters of a library collection in place, through a settings form with radio buttons,
 * check marks and a reset button. The form works on its own model, filled from the filters at the
 * start; each change of the model schedules a delayed write back, and leaving the sheet forces out
 * a write that is still waiting. Accounts appear in the model as positions in a list that is read
 * once, so that list must stay unchanged while the sheet lives.
 */
import { debounce } from 'es-toolkit';
import type { AccountEntry } from 'qv/accounts/account-manager';
import { ViewType } from 'qv/data/view-type';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import type { LibraryCollection } from 'qv/library/library-collection';
import type { LibraryFilters } from 'qv/library/library-filters';
import { SupportedViewTypes } from 'qv/storage/supported-view-types';
import { doneButton } from 'qv/ui/screens/sheet';
import { type GroupDescription, SettingsViewController2 } from 'qv/ui/settings-view-controller2';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { ViewController } from 'qv/ui/view-controller';
import { ViewDataRenderer } from 'qv/ui/view-data-renderer';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { memberOf } from 'qv/utils/member-of';
import { accountChoices, chosenAccount } from 'qv/veveravod/client/library/account-choice';
import { viewTypeIcon } from 'qv/veveravod/client/library/view-type-icon';
import viewTypeTemplate from 'templates/qv/veveravod/client/filters/view-type-content-view.html';

export interface LibraryFilterOptions {
  /**
   * Optional in the type, but the constructor throws without it.
   */
  collection?: LibraryCollection;
  /** The one account that the library screen shows, if it is held to one. */
  account?: { uid: string };
  isPresented?: boolean;
  classes?: string;
}

/**
 * Taps that follow each other within this time reach the collection as one change.
 */
const APPLY_DELAY_MS = 300;
const GENERAL = 'general';
const VIEW = 'view_type';
const SAMPLES_GROUP = 'samplesGroup';
const UNREAD = 'unread';
const SAMPLES = 'samples';
const ACCOUNTS = 'accountID';
const NO_FILTER = '__all__';
const { TYPE_GROUP, TYPE_RADIO, TYPE_MULTI, TYPE_CHECKBOX, TYPE_BUTTON } = SettingsViewController2;

/**
 * Makes a cell that draws an icon beside the label; the icon is looked up from the row's value,
 * which is the view type itself.
 */
function viewTypeCell(): TableViewCell2 {
  const tmpl = (row: unknown) =>
    viewTypeTemplate({ label: memberOf(row, 'label'), icon: viewTypeIcon(memberOf(row, 'value')) });
  const cell = new TableViewCell2();
  return Object.assign(cell, { contentView: new ViewDataRenderer({ tmpl }) });
}

/** The sheet that edits a collection's filters as the user taps. */
export class LibraryFilterViewController extends SettingsViewController2 {
  static readonly FILTER_TYPE_GENERAL = GENERAL;
  static readonly FILTER_TYPE_VIEW = VIEW;
  static readonly FILTER_TYPE_SAMPLES = SAMPLES_GROUP;
  static readonly FILTER_UNREAD = UNREAD;
  static readonly FILTER_SAMPLES = SAMPLES;
  static readonly FILTER_ACCOUNTS = ACCOUNTS;
  static readonly NO_FILTER = NO_FILTER;

  readonly onChangeSettings = debounce(() => this.applyFilters(), APPLY_DELAY_MS);

  private readonly filters: LibraryFilters;
  private readonly isHeldToAccount: boolean;
  /** The model names an account by its position here, since two servers may use the same uids. */
  private readonly accounts: readonly AccountEntry[];

  constructor({ collection, account, isPresented, classes = '' }: LibraryFilterOptions) {
    super({ title: getString('Filter'), classes: `${classes} library-filter-view-controller` });
    if (!collection) throw 'Missing option: collection';
    const { filters } = collection;
    this.filters = filters;
    this.isHeldToAccount = account !== undefined;
    // With a fixed account the list stays empty, which also drops the account group from the form.
    this.accounts = this.isHeldToAccount ? [] : accountChoices();
    const chosen = chosenAccount(filters);
    // The position is -1 when no account is chosen or the chosen one is not among the entries, and
    // the model then starts at "All". For the second entry it is 1, which is stored as "1".
    const position = this.accounts.findIndex((entry) => entry.account === chosen?.account);
    if (isPresented) this.navigationItem.rightContent = doneButton(this);
    // The nesting follows the groups below: a group with a key puts its items under that key, as
    // in "general.unread", while the accounts and the view types sit at the top level because
    // their groups have no key.
    this.model = {
      [GENERAL]: { [UNREAD]: filters.unread ? UNREAD : NO_FILTER },
      [ACCOUNTS]: position < 0 ? NO_FILTER : String(position),
      [VIEW]: [...filters.viewTypes],
      [SAMPLES_GROUP]: { [SAMPLES]: Boolean(filters.samples) },
    };
    this.groups = this.describeGroups();
    // Attached after the starting values are in place, so that only later changes schedule a
    // write.
    this.model.on(PropertyChangeEvent.PROPERTY_CHANGE, () => this.onChangeSettings());
    // Without the flush, a choice made less than 300 ms before closing would not yet be in the
    // filters when the sheet goes.
    this.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => this.onChangeSettings.flush());
  }

  /** Leaves "Show Samples" as it is. */
  resetFilters(): void {
    // These changes follow each other at once, so the debounce turns them into a single write.
    // Every supported view type is ticked, rather than none.
    this.model.set(`${GENERAL}.${UNREAD}`, NO_FILTER);
    this.model.set(VIEW, [...SupportedViewTypes]);
    this.model.set(ACCOUNTS, NO_FILTER);
  }

  private describeGroups(): GroupDescription[] {
    const { accounts } = this;
    const all = getString('All');
    const unread = { type: TYPE_RADIO, key: UNREAD, titles: [all, clientText('Unread')], values: [NO_FILTER, UNREAD] };
    // Titles and values pair up by position, with "All" first in both; the values are the
    // positions that applyFilters turns back into entries.
    const account = {
      type: TYPE_RADIO,
      key: ACCOUNTS,
      titles: [all, ...accounts.map(({ label }) => label)],
      values: [NO_FILTER, ...accounts.map((_entry, index) => String(index))],
    };
    const viewTypes = {
      type: TYPE_MULTI,
      key: VIEW,
      titles: SupportedViewTypes.map(ViewType.prettify),
      values: [...SupportedViewTypes],
      accessoryRight: true,
      rowHeight: CellHeight.DOUBLE,
      viewFactory: { newInstance: viewTypeCell },
    };
    const samples = { type: TYPE_CHECKBOX, key: SAMPLES, title: clientText('Show Samples') };
    const reset = {
      type: TYPE_BUTTON,
      key: 'reset',
      label: clientText('Reset Filters'),
      callback: () => this.resetFilters(),
    };
    return [
      { type: TYPE_GROUP, key: GENERAL, items: [unread] },
      ...(accounts.length > 0 ? [{ type: TYPE_GROUP, title: clientText('Accounts'), items: [account] }] : []),
      { type: TYPE_GROUP, title: clientText('By View Type'), items: [viewTypes] },
      { type: TYPE_GROUP, key: SAMPLES_GROUP, items: [samples, reset] },
    ];
  }

  private applyFilters(): void {
    const { filters, model } = this;
    filters.unread = model.get(`${GENERAL}.${UNREAD}`) === UNREAD;
    filters.samples = model.get(`${SAMPLES_GROUP}.${SAMPLES}`);
    // Copied, so that the filters do not share an array with the form's model.
    filters.viewTypes = [...(model.get<ViewType[]>(VIEW) ?? [])];
    // The account was fixed by the opener and is not in the form, so writing on would replace it
    // with "All".
    if (this.isHeldToAccount) return;
    // The text "1" selects the second entry. The "All" value converts to NaN, which finds no
    // entry, so both arguments are undefined and no account is set.
    const entry = this.accounts[Number(model.get(ACCOUNTS))];
    filters.setAccountFilter(entry?.account, entry?.user);
  }
}
