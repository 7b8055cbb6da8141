/*
 * Lets the user tick any of a field's distinct values and hands the ticked ones over as an EQUALS
 * condition. The ticks live in the model under KEY, while the rows are rebuilt from allValues by
 * showMatches. Both the arrival of the values and each search end in showMatches, so the list is
 * right whichever of the view, the values and the search text comes last.
 */
import { difference } from 'es-toolkit';
import type { FieldValue } from 'platform/engine-protocol/data';
import { searchKey } from 'platform/search-key';
import { setProperties } from 'platform/set-properties';
import { writeValue } from 'qv/data/filters/subset-filter';
import type { FieldFormat } from 'qv/data/formatters/field-format';
import { OrlaniData } from 'qv/data/orlani-data';
import { ComparisonOperation } from 'qv/execution/comparison-operation';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { SettingsViewController2 } from 'qv/ui/settings-view-controller2';
import { type SearchDelegate, TableViewSearchCell } from 'qv/ui/tableViewClasses/table-view-search-cell';
import { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import { ConditionEditor, type ValueScreenOptions } from 'qv/veveravod/client/filters/condition-editor';
import { FULL_ROW } from 'qv/veveravod/client/options/rows';

const KEY = 'multiSelectFilter';

/** Picks some of a field's distinct values. Apply raises "propertyChange" with the condition. */
export class FiltersMultiSelectViewController extends SettingsViewController2 implements SearchDelegate {
  private readonly format?: FieldFormat | null;
  private allValues: FieldValue[] = [];
  /**
   * Already folded by searchKey, so it may only be compared with text that went through searchKey
   * too. Empty, it matches every value.
   */
  private searchText = '';
  private headerViews: View2[] = [];
  private readonly $noMatches = createNotice('search-icon', getString('veveravod_client.No Results'));

  constructor({ delegate, field }: Partial<ValueScreenOptions>) {
    // Partial lets callers leave these out, but everything below reads both, so this has to stand
    // first.
    if (!delegate || !field) throw 'Must assign delegate and fieldID';
    const editor = new ConditionEditor(field, field.label);
    super({
      model: { [KEY]: field.values ?? [] },
      navigationItem: editor.navigationItem,
      fullScreenView: true,
      classes: 'filters-multi-select-view-controller',
    });
    this.format = delegate.fieldFormatsById[editor.fieldId];
    // The callback reads the model when it is called, so the condition holds the ticks of that
    // moment and not those of now.
    editor.serve(this, () => ({ values: this.model.get<FieldValue[]>(KEY) ?? [], type: ComparisonOperation.EQUALS }));
    // The answer may come before the view exists. showMatches then does nothing, and onCreateView
    // shows the values later.
    OrlaniData.uniqueValues(delegate.reportID, editor.fieldId).done(({ uniqueValues }) => {
      this.allValues = uniqueValues;
      this.showMatches();
    });
  }

  /** Select All then chooses just the matches, and Select None everything else. */
  search(text: string): void {
    this.searchText = searchKey(text);
    this.showMatches();
  }

  clear(): void {
    this.search('');
  }

  override onCreateView(): void {
    const cell = setProperties(new TableViewSearchCell({ useToggledClearButton: true }), { delegate: this });
    const header = new View2({ ...FULL_ROW, className: 'search-header' });
    header.addChild(cell);
    this.headerViews = [cell, header];
    this.groups = [{ type: SettingsViewController2.TYPE_MULTI, key: KEY, tabBar: {}, header }];
    super.onCreateView();
    this.$el.append(this.$noMatches);
    // Comes last, because it drops a search left from an earlier view and fills the new list with
    // the values that have arrived so far.
    this.clear();
  }

  override onDestroyView(): void {
    super.onDestroyView();
    // splice(0) empties the array while handing out its views, so a second call destroys nothing
    // twice.
    for (const view of this.headerViews.splice(0)) view.destroy();
  }

  private showMatches(): void {
    const list = this.listFor(KEY);
    if (!list) return;
    const textOf = (value: FieldValue) => writeValue(value, this.format);
    // A number is also found without its separators.
    const isMatch = (value: FieldValue) =>
      [textOf(value), String(value)].some((text) => searchKey(text).includes(this.searchText));
    const matches = this.allValues.filter(isMatch);
    // Labels and values are paired by position, so both have to come from the same matches in the
    // same order.
    Object.assign(list, { labels: matches.map(textOf), values: matches });
    // An empty list without a search, as before the values arrive, shows no notice.
    this.$noMatches.toggle(this.searchText !== '' && matches.length === 0);
    // Set anew each time because it closes over the present matches. Of A, B and C with only B
    // matching, it leaves A and C chosen; without a search it leaves nothing.
    list.selectNone = () => this.model.set(KEY, difference(this.allValues, matches));
  }
}
