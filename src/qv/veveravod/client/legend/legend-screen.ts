import 'css/options/option-screens.css';
import 'css/options/legend.css';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { $ } from 'platform/page';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { CollectionRendererProvider } from 'qv/ui/collectionViewClasses/collection-renderer-provider';
import { OptionScreen } from 'qv/ui/screens/option-screen';
import { RowTable } from 'qv/ui/screens/row-table';
import { ScrollView } from 'qv/ui/scroll-view';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import { ViewController } from 'qv/ui/view-controller';
import { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import rowTemplate from 'templates/qv/veveravod/client/legend/legend-view-table-cell.html';

export interface LegendRow {
  title: string;
  detailLabel?: string;
  /** Of the swatch. Without it, the styles of the row's classes decide. */
  color?: string;
  className?: string;
  /** Absent in a row that cannot be picked. */
  selected?: boolean;
}

export const LEGEND_ROW_HEIGHT = 66;

/** A list that is as tall as its rows, and scrolls with the page that it is on. */
export class LegendList extends RowTable<LegendRow> {
  constructor(className: string, rows: readonly LegendRow[]) {
    super({
      rowHeight: LEGEND_ROW_HEIGHT,
      rowTemplate,
      decorate: (cell, { selected }) => {
        cell.pressable = selected !== undefined;
        cell.selectionMode = selected === undefined ? SelectionMode.NONE : SelectionMode.SINGLE;
        cell.selected = Boolean(selected);
      },
    });
    // All of its rows count as in view, so none can give up its cell to another.
    const provider = new CollectionRendererProvider();
    provider.cellPool.maximumSize = Number.POSITIVE_INFINITY;
    this.rendererProvider = provider;
    this.className = `${className} section`;
    this.transition = this.scrollingEnabled = false;
    this.show(rows);
  }

  show(rows: readonly LegendRow[]): void {
    this.rows = rows;
    this.height = rows.length * LEGEND_ROW_HEIGHT;
    this.validate();
  }
}

/** A scrolling page that explains one data object. The opener sets the data before the page appears. */
export abstract class LegendScreen extends OptionScreen {
  dataObject?: DataObjectRecord;
  /** Whose figures they are, where the page doesn't point at them. */
  subject = '';
  readonly numberFormatter = new NumberFormatter2();

  private page?: { scrollView: ScrollView; content: View2 };

  constructor(className: string) {
    super({ title: getString('Legend'), classes: `legend ${className}` });
    this.on(`${ViewController.EVENT_VIEW_WILL_APPEAR} ${ViewController.EVENT_VIEW_DID_APPEAR}`, () => this.fill());
  }

  override onCreateView(): void {
    const scrollView = new ScrollView({ width: '100%', height: '100%', scrollStyle: ScrollView.SCROLL_STYLE_ELASTIC });
    const content = this.own(new View2({ width: '100%' }));
    content.$el.append('<div class="legend-content">');
    scrollView.autoSizeContent = false;
    scrollView.content = content;
    this.page = { scrollView: this.own(scrollView), content };
    this.$el.append(scrollView.el);
  }

  override layout(): void {
    super.layout();
    if (!this.page) return;
    const { scrollView, content } = this.page;
    content.height = content.el.firstElementChild?.clientHeight ?? 0;
    content.validate();
    scrollView.layout();
  }

  override onDestroyView(): void {
    this.page = undefined;
    super.onDestroyView();
  }

  /** What stands below the title. */
  protected abstract createSections(dataObject: DataObjectRecord): HTMLElement[];

  protected heading(key: string): HTMLElement {
    return $('<h5>').text(getString(key))[0];
  }

  private fill(): void {
    const { dataObject, subject } = this;
    const $content = this.$el.find('.legend-content');
    if (dataObject && $content.is(':empty')) {
      const $subject = subject ? $('<p class="legend-subject">').text(subject) : $();
      $content.append($('<h1>').text(dataObject.title ?? ''), $subject, this.createSections(dataObject));
    }
    this.layout();
  }
}
