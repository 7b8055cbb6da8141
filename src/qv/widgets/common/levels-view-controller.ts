/*
 * Shows one row per level, selected while that level is visible. Taps flip `hidden` in a cloned
 * list, which `rows` and the cell decoration read back. Cancel just dismisses the popover; Apply
 * first carries the differences into the model's own list, triggers the change event if there were
 * any, and then dismisses.
 */
import type { LevelRecord } from 'platform/engine-protocol/configuration';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { TemplateNavigationItem } from 'qv/ui/template-navigation-item';
import { getString } from 'qv/utils/localization-string-handler';
import { TableScreen } from 'qv/veveravod/client/options/table-screen';
import barTemplate from 'templates/qv/veveravod/client/widget-popover-navigation-item.html';

export interface LevelsModel {
  /** Apply replaces the changed records in this very list. */
  levels: LevelRecord[];
  /** Only kept: the grid has no indentation to switch. */
  indentLevels?: boolean;
}

/** The document's view, as the levels screen sees it. */
export interface LevelsDelegate {
  readonly hierarchy: LevelRecord[];
  readonly widgetPopover?: { dismiss(): void };
}

const ROW_HEIGHT = 60;

/** Hides and shows a grid's levels, of which one always stays. It works on a copy until Apply. */
export class LevelsViewController extends TableScreen<{ label: string; level: LevelRecord }> {
  static readonly LEVELS_CHANGED_EVENT = 'levels_changed';
  /** Reserved: no row changes `indentLevels`. */
  static readonly INDENTATION_CHANGED_EVENT = 'indentation_changed';
  static readonly CLASSNAME = 'levels-table-view';

  declare private original: LevelsModel;
  declare private levels: LevelRecord[];

  constructor({ delegate, model }: { delegate: LevelsDelegate; model?: LevelsModel; isPresented?: boolean }) {
    super({ title: getString('veveravod_client.Levels'), classes: LevelsViewController.CLASSNAME });
    // Without a model, the delegate's own `hierarchy` array is the list that Apply writes to.
    this.model = model ?? { levels: delegate.hierarchy };
    const dismiss = () => delegate.widgetPopover?.dismiss();
    this.navigationItem = new TemplateNavigationItem({
      tmpl: barTemplate,
      tmplModel: { closeLabel: getString('Cancel'), hasDoneButton: true, doneLabel: getString('Apply') },
      events: {
        'tap .part-action-close': dismiss,
        'tap .part-action-done': () => {
          this.apply();
          dismiss();
        },
      },
    });
  }

  get model(): LevelsModel {
    return this.original;
  }

  set model(model: LevelsModel) {
    this.original = model;
    this.levels = structuredClone(model.levels);
    this.showRows();
  }

  override onCreateView(): void {
    this.createTable({
      rowHeight: ROW_HEIGHT,
      decorate: (cell, { level }) =>
        Object.assign(cell, { selectionMode: SelectionMode.MULTI, selected: !level.hidden }),
    }).onRow(TableViewEvent.CELL_TAPPED, ({ level }) => this.toggle(level));
  }

  protected get rows() {
    return this.levels.map((level) => ({ label: level.name, level }));
  }

  private toggle(level: LevelRecord): void {
    // With three levels and two of them hidden, a tap on the visible one ends here, while a tap on
    // a hidden one goes on, because another level is still visible.
    if (this.levels.every((other) => other === level || other.hidden)) return;
    level.hidden = !level.hidden;
    this.table?.invalidateRenderers();
  }

  private apply(): void {
    const { levels } = this.original;
    // Records are paired by index, so both lists must keep the same order and length. The negation
    // treats a missing `hidden` as false: a level toggled twice goes from undefined to true to
    // false and counts as unchanged.
    const changes = [...this.levels.entries()].filter(([index, { hidden }]) => !hidden !== !levels[index].hidden);
    // A copy goes in, so later toggles of the working record don't reach the model's list before
    // the next Apply. Unchanged records keep their identity.
    for (const [index, level] of changes) levels[index] = { ...level };
    if (changes.length > 0) this.trigger(LevelsViewController.LEVELS_CHANGED_EVENT);
  }
}
