import { $ } from 'platform/page';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { TableViewSearchCell } from 'qv/ui/tableViewClasses/table-view-search-cell';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import { memberOf } from 'qv/utils/member-of';
import { TableScreen } from 'qv/veveravod/client/options/table-screen';

/** What "cellTapped" carries. */
export interface SearchRow<Data> {
  label: unknown;
  detailLabel?: unknown;
  /** Absent in the row that says that nothing was found. */
  data?: Data;
}

const ROW_HEIGHT = 66;

/** A search field over its results. It knows nothing of what is searched: the opener sets the four functions. */
export class SearchViewController<Result = unknown, Data = Result> extends TableScreen<SearchRow<Data>> {
  /** It gets the text in lower case, and also the empty text. */
  searchMethod?: (text: string) => PromiseLike<readonly Result[]>;
  valueFromObject = (result: Result) => memberOf(result, 'name');
  detailsFromObject = (result: Result) => memberOf(result, 'details');
  dataFromObject = (result: Result) => memberOf(result, 'data') as Data;

  protected rows: SearchRow<Data>[] = [];
  private readonly $prompt = createNotice('search-icon', getString('veveravod_client.Search This Document'));
  private searchCount = 0;

  constructor(options: ViewControllerOptions & { isPresented?: boolean } = {}) {
    super({ ...options, id: 'search-view-controller-container', classes: 'search-view-controller' });
  }

  override onCreateView(): void {
    const cell = this.own(new TableViewSearchCell());
    const search = () => this.search(cell.getSearchText().toLowerCase());
    cell.minimumSearchLength = 1;
    cell.delegate = { search, clear: search };
    cell.$clearButton.hide();
    this.on(ViewController.EVENT_VIEW_DID_APPEAR, () => cell.focusInput());

    const table = this.createTable({ rowHeight: ROW_HEIGHT });
    table.onRow(TableViewEvent.CELL_TAPPED, (row) => {
      if (row.data != null) this.trigger(TableViewEvent.CELL_TAPPED, row);
    });
    this.$el.append(
      $('<div class="search-header">').append(cell.el),
      $('<div class="search-results">').append(table.el, this.$prompt),
    );
  }

  /** A search that fails leaves the results as they are, and so does the answer to an earlier text. */
  private search(text: string): void {
    const count = ++this.searchCount;
    const show = (results: readonly Result[]) => {
      if (count !== this.searchCount || !this.table) return;
      this.rows = results.map((result) => ({
        label: this.valueFromObject(result),
        detailLabel: this.detailsFromObject(result),
        data: this.dataFromObject(result),
      }));
      if (text && results.length === 0) this.rows = [{ label: getString('veveravod_client.No Results') }];
      this.$prompt.toggle(this.rows.length === 0);
      this.showRows();
      this.table.verticalScrollPosition = 0;
    };
    this.searchMethod?.(text).then(show, () => {});
  }
}
