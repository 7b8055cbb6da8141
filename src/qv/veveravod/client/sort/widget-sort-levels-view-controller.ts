/*
 * Shows each level of a hierarchy with its present sort, and gathers one request per level until
 * Apply reads them. loadLevels stores the engine's replies in answers and copies the sorts in
 * force to pending. Opening a level pushes a screen seeded from both maps, and its request goes
 * back into pending as it disappears. showLevels rebuilds the rows from the maps after each of
 * these changes, with pending taking precedence.
 */
import type { SortFieldsReply } from 'platform/engine-protocol/actions';
import type { LevelRecord } from 'platform/engine-protocol/configuration';
import type { SortRequest } from 'qv/data/sort/sort-request';
import { SortOrder } from 'qv/data/sort-order';
import { RowTable } from 'qv/ui/screens/row-table';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { ViewController } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import { choiceIn } from 'qv/veveravod/client/sort/sort-fields-table';
import { SortScreen, type SortScreenOptions } from 'qv/veveravod/client/sort/sort-screen';
import { WidgetSortViewController } from 'qv/veveravod/client/sort/widget-sort-view-controller';

interface LevelRow {
  label: string;
  detailLabel: string;
  icon: string;
  level: LevelRecord;
}

const ROW_HEIGHT = 66;

/** Lists a hierarchy's levels, each of which leads to its own sort. The choices wait here for Apply. */
export class WidgetSortLevelsViewController extends SortScreen {
  private readonly hierarchy: readonly LevelRecord[];
  /** Both by level id. */
  private readonly answers = new Map<string, SortFieldsReply>();
  /**
   * An opened level replaces its entry, while an engine's answer only fills a gap.
   */
  private readonly pending = new Map<string, SortRequest>();
  private levelTable?: RowTable<LevelRow>;

  constructor({ hierarchy, ...options }: SortScreenOptions & { hierarchy: readonly LevelRecord[] }) {
    super(options, 'widget-sort-levels-view-controller');
    this.hierarchy = hierarchy;
  }

  /** A level that is in its natural order, and was not opened, has no request. */
  get request(): SortRequest[] {
    if (this.globalSort) return [{ ...this.globalChoice, levelId: null }];
    // The requests follow the hierarchy, not the order of choosing: with levels A, B and C, and
    // entries made for C and then A, the result is A, C.
    return this.hierarchy.flatMap(({ id }) => this.pending.get(id) ?? []);
  }

  override onDestroyView(): void {
    this.levelTable = undefined;
    super.onDestroyView();
  }

  protected createLevelTable(): RowTable<LevelRow> {
    const table = new RowTable<LevelRow>({
      rowHeight: ROW_HEIGHT,
      decorate: (cell, { icon }) => {
        cell.accessoryType = CellAccessoryType.DISCLOSURE_INDICATOR;
        cell.imageViewClassName = `font-icon center ${icon}`;
      },
    });
    table.transition = false;
    table.onOpen(({ level }) => this.openLevel(level));
    // Must come before showLevels, which returns at once when there is no table.
    this.levelTable = table;
    this.showLevels();
    return table;
  }

  protected loadLevels(): void {
    for (const { id } of this.hierarchy) {
      this.getSortFields(id).done((answer) => {
        this.answers.set(id, answer);
        // An answer may arrive after the user has set the level, and must not overwrite that
        // choice.
        if (answer.selectedField && !this.pending.has(id)) this.pending.set(id, { ...choiceIn(answer), levelId: id });
        this.showLevels();
      });
    }
  }

  private showLevels(): void {
    if (!this.levelTable) return;
    this.levelTable.rows = this.hierarchy.map((level) => {
      // The engine's order counts only while the level has no entry. An answer that is descending
      // but has no field shows "Natural Order" with the down icon.
      const { field, order = this.answers.get(level.id)?.selectedOrder } = this.pending.get(level.id) ?? {};
      const detailLabel = field?.name ?? getString('veveravod_client.Natural Order');
      return { label: level.name, detailLabel, icon: order === SortOrder.DESCENDING ? 'down-icon' : 'up-icon', level };
    });
  }

  private openLevel({ id, name }: LevelRecord): void {
    // If either the answer or the request is still absent, the pushed screen asks the engine
    // itself.
    const screen = new WidgetSortViewController({
      title: name,
      reportID: this.reportID,
      levelID: id,
      sortField: this.answers.get(id),
      sortRequest: this.pending.get(id),
      globalSortEnabled: false,
      navigationItem: false,
    });
    screen.on(ViewController.EVENT_VIEW_WILL_DISAPPEAR, () => {
      // Stored even if nothing was changed, so an opened level in natural order sends a request
      // with a null field.
      this.pending.set(id, screen.request);
      this.showLevels();
    });
    this.push(screen);
  }
}
