import 'css/options/option-screens.css';
import type { ReportId, SortFieldsReply } from 'platform/engine-protocol/actions';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { OrlaniData } from 'qv/data/orlani-data';
import type { SortRequest } from 'qv/data/sort/sort-request';
import { SortOrder } from 'qv/data/sort-order';
import { OptionScreen } from 'qv/ui/screens/option-screen';
import { SwitchCell } from 'qv/ui/tableViewClasses/switch-cell';
import { ViewController } from 'qv/ui/view-controller';
import type { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import { createApplyBar, TAP_CLOSE } from 'qv/veveravod/client/options/apply-bar';
import { FULL_ROW } from 'qv/veveravod/client/options/rows';
import { choiceIn, type SortChoice, SortFieldsTable } from 'qv/veveravod/client/sort/sort-fields-table';

export interface SortScreenOptions {
  reportID?: ReportId;
  title?: string;
  /** The data object whose fields alone are listed. */
  columnID?: string;
  /** The screen starts with the sort over all levels. */
  globalSort?: boolean;
  globalSortEnabled?: boolean;
  /** False leaves the bar with its title, and without Apply. */
  navigationItem?: boolean;
}

/**
 * What the sort screens share: Apply, and the switch between the sort over all levels and their own table.
 * They send nothing themselves: Apply raises "sort" with one argument for each request.
 */
export abstract class SortScreen extends OptionScreen {
  static readonly SORT_EVENT = 'sort';
  static readonly SORT_ASC = SortOrder.ASCENDING;
  static readonly SORT_DESC = SortOrder.DESCENDING;

  readonly reportID?: ReportId;
  protected readonly columnID?: string;
  protected globalSort: boolean;
  protected readonly globalChoice: SortChoice = { order: SortOrder.ASCENDING, field: null };

  private readonly globalSortEnabled: boolean;
  private globalTable?: SortFieldsTable;
  private hasAsked = false;

  constructor(options: SortScreenOptions, className: string) {
    super({ title: options.title, classes: `${className} settings-view-controller` });
    this.reportID = options.reportID;
    this.columnID = options.columnID;
    this.globalSortEnabled = options.globalSortEnabled !== false;
    this.globalSort = this.globalSortEnabled && Boolean(options.globalSort);
    if (options.navigationItem !== false) {
      const bar = createApplyBar({ title: getString('Sort') });
      bar.events = { [TAP_CLOSE]: () => this.trigger(SortScreen.SORT_EVENT, this.request) };
      this.navigationItem = bar;
    }
    // Asking again, on the way back from a level, would undo what the user has chosen.
    this.on(`${ViewController.EVENT_VIEW_WILL_APPEAR} ${ViewController.EVENT_VIEW_DID_APPEAR}`, () => {
      if (!this.hasAsked) this.load();
    });
  }

  abstract get request(): SortRequest | SortRequest[];

  /** Null asks about the sort over all levels. */
  getSortFields(levelId: string | null): JQuery.Promise<SortFieldsReply> {
    if (!this.reportID) throw 'Sort View Requires reportID';
    return OrlaniData.sortFields(this.reportID, levelId);
  }

  override onCreateView(): void {
    const pane = (table: View2) => $('<div class="sort-pane">').append(this.own(table).el);
    const $levelPane = pane(this.createLevelTable());
    const $panes = $('<div class="sort-panes">').append($levelPane);
    this.$el.addClass('option-screen sort-screen').append($panes);
    if (!this.globalSortEnabled) return;

    this.globalTable = new SortFieldsTable(this.globalChoice);
    const $globalPane = pane(this.globalTable).appendTo($panes);
    const showMode = (isGlobal: boolean) => {
      this.globalSort = isGlobal;
      $levelPane.toggleClass('state-hidden', isGlobal);
      $globalPane.toggleClass('state-hidden', !isGlobal);
    };
    const label = getString('veveravod_client.Global Sorting');
    const modeRow = this.own(new SwitchCell(label, this.globalSort, showMode, FULL_ROW));
    this.$el.prepend(modeRow.$el.attr('role', 'none'));
    showMode(this.globalSort);
  }

  override onDestroyView(): void {
    this.globalTable = undefined;
    this.hasAsked = false;
    super.onDestroyView();
  }

  /** What the screen shows unless it sorts over all levels. */
  protected abstract createLevelTable(): View2;

  protected abstract loadLevels(): void;

  private load(): void {
    this.loadLevels();
    this.hasAsked = true;
    if (!this.globalSortEnabled) return;
    this.getSortFields(null).done((answer) => {
      setProperties(this.globalChoice, choiceIn(answer));
      this.globalTable?.showFields(answer, this.columnID);
    });
  }
}
