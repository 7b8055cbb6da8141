/*
 * Keeps a choice for one level beside the inherited global one, and offers the one whose mode is
 * on as a single request. The level's table edits levelChoice in place. Its fields come from the
 * constructor's options or, failing that, from loadLevels, which copies the engine's answer into
 * the choice before showing it.
 */
import type { SortFieldsReply } from 'platform/engine-protocol/actions';
import { setProperties } from 'platform/set-properties';
import type { SortRequest } from 'qv/data/sort/sort-request';
import { SortOrder } from 'qv/data/sort-order';
import { choiceIn, type SortChoice, SortFieldsTable } from 'qv/veveravod/client/sort/sort-fields-table';
import { SortScreen, type SortScreenOptions } from 'qv/veveravod/client/sort/sort-screen';

export interface WidgetSortOptions extends SortScreenOptions {
  levelID?: string;
  /** With both of these, the engine is not asked about the level. */
  sortField?: SortFieldsReply;
  sortRequest?: SortRequest;
}

/** Chooses the field and the order by which one level is sorted, or all of them. */
export class WidgetSortViewController extends SortScreen {
  readonly levelID: string | null;

  private readonly levelChoice: SortChoice = { order: SortOrder.ASCENDING, field: null };
  private readonly knownFields?: SortFieldsReply;
  private levelTable?: SortFieldsTable;

  constructor({ levelID, sortField, sortRequest, ...options }: WidgetSortOptions) {
    super(options, 'widget-sort-view-controller');
    this.levelID = levelID ?? null;
    // The base constructor has already set globalSort, which decides the choice that this fills.
    // The request's own levelId is ignored.
    if (sortRequest) this.model = sortRequest;
    this.knownFields = sortRequest && sortField;
  }

  /** The choice in the mode that is on. */
  get model(): SortRequest {
    const { order, field } = this.choice;
    return { order, levelId: this.globalSort ? null : this.levelID, field };
  }

  set model({ order, field }: SortRequest) {
    setProperties(this.choice, { order, field });
  }

  get request(): SortRequest {
    return this.model;
  }

  /**
   * The default replaces only undefined, so the base class can still pass null to ask about all
   * levels.
   */
  override getSortFields(levelId = this.levelID): JQuery.Promise<SortFieldsReply> {
    return super.getSortFields(levelId);
  }

  override onDestroyView(): void {
    this.levelTable = undefined;
    super.onDestroyView();
  }

  protected createLevelTable(): SortFieldsTable {
    this.levelTable = new SortFieldsTable(this.levelChoice);
    // Only the fields are taken from this answer: the choice came with the request, which may be
    // newer.
    if (this.knownFields) this.levelTable.showFields(this.knownFields, this.columnID);
    return this.levelTable;
  }

  protected loadLevels(): void {
    // Asking here would overwrite the choice that was handed in.
    if (this.knownFields) return;
    this.getSortFields().done((answer) => {
      // Copied first, because showFields sets the order bar from the choice.
      setProperties(this.levelChoice, choiceIn(answer));
      this.levelTable?.showFields(answer, this.columnID);
    });
  }

  private get choice(): SortChoice {
    return this.globalSort ? this.globalChoice : this.levelChoice;
  }
}
