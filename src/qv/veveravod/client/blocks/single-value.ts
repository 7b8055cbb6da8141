/*
 * Formats one record into the model of an HTML template and fits the resulting text to its
 * wrapper. Hydration of the data provider builds the model; `layout` works on the elements in the
 * page, so it can only measure what has been put there by then.
 */
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { BlockContentBase, type BlockContentOptions } from 'qv/veveravod/client/blocks/block-content-base';
import { fitFont } from 'qv/veveravod/client/blocks/classic/font-fit';
import { DoSingleValueData } from 'qv/veveravod/client/dto/do-single-value-data';
import singleValueTemplate from 'templates/qv/veveravod/client/blocks/single-value.html';

const DEFAULT_FORMAT = { formatString: '#,##0;(#,##0)', currencySymbol: '$' };

/** The content of a classic block that shows one value, as large as fits. A long text takes several lines. */
export class SingleValue extends BlockContentBase {
  static readonly MIN_FONT_SIZE = 10;
  static readonly MAX_FONT_SIZE = 86;

  /**
   * Only remembered here; selection changes nothing in the content itself.
   */
  private selected = false;

  constructor(options: BlockContentOptions = {}) {
    super({ ...options, tmpl: singleValueTemplate });
  }

  override get isSelected(): boolean {
    return this.selected;
  }

  override set isSelected(selected: boolean) {
    this.selected = selected;
  }

  override createTmplModelFromData(block = this.data): object | undefined {
    const record = block?.dataProvider.data;
    // Without a block, or with a record of another kind, the earlier template model stays in
    // place.
    if (!block || !(record instanceof DoSingleValueData)) return undefined;
    const { valueLabel, displayUnits, unitsLabel } = block.config;
    // The first field's format applies. Without one, the default puts negatives in parentheses:
    // -1200 reads (1,200).
    const formattedValue = NumberFormatter2.format(record.value, record.fieldFormats[0] ?? DEFAULT_FORMAT);
    this.tmplModel = { valueLabel, formattedValue, displayUnits: Boolean(displayUnits), unitsLabel };
    return this.tmplModel;
  }

  override layout(): void {
    super.layout();
    const $wrapper = this.$el.find('.sv-value-wrapper');
    // The class from an earlier pass has to go first, or the text would be measured in its long
    // form.
    const $value = $wrapper.find('.sv-value').removeClass('is-long');
    fitFont($value, $wrapper, SingleValue.MIN_FONT_SIZE, SingleValue.MAX_FONT_SIZE);
    // A text still wider than its wrapper after fitting is treated as long. Its inline size is
    // cleared, since that would override the one from the style sheet.
    if (Number($value.width()) > Number($wrapper.width())) $value.css('font-size', '').addClass('is-long');
  }

  protected override dataProviderHydrated(): void {
    this.createTmplModelFromData();
  }
}
