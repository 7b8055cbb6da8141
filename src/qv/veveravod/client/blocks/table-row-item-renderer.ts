import { URL } from 'qv/api/url';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import { View2 } from 'qv/ui/view2';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { barOf, type RowRecord } from 'qv/veveravod/client/blocks/classic/row-records';
import rowTemplate from 'templates/qv/veveravod/client/blocks/table-row-tmpl.html';

const percent = (fraction: number) => `${100 * fraction}%`;

/** A row of a classic table: a key, and a value or its bar. A tap on a value that is a link opens it. */
export class TableRowItemRenderer extends View2 {
  private readonly shown: { data?: RowRecord; goodBarColor?: string; badBarColor?: string } = {};
  private readonly $value = this.$el.find('.table-value').on('tap', () => this.openLink());

  constructor() {
    super({ tmpl: rowTemplate });
  }

  get data(): RowRecord | undefined {
    return this.shown.data;
  }

  set data(record: RowRecord | undefined) {
    this.change(this.shown, 'data', record);
  }

  /** The CSS colour of values from 0 up. */
  get goodBarColor(): string | undefined {
    return this.shown.goodBarColor;
  }

  set goodBarColor(color: string | undefined) {
    this.change(this.shown, 'goodBarColor', color);
  }

  /** The CSS colour of values below 0. */
  get badBarColor(): string | undefined {
    return this.shown.badBarColor;
  }

  set badBarColor(color: string | undefined) {
    this.change(this.shown, 'badBarColor', color);
  }

  override render(changes: Changes): void {
    super.render(changes);
    const { data, $el } = this;
    if (!data || !hasChanged(changes, 'data', 'goodBarColor', 'badBarColor')) return;
    const isCompressed = data.style === 'COMPRESSED';
    $el.toggleClass('compressed', isCompressed).toggleClass('standard', !isCompressed);
    $el.find('.key-column-cell').text(data.name);
    this.$value.text(data.formattedValue).toggleClass('data-bar', data.showAsBar).toggleClass('is-link', !!this.link);
    this.$value.css('--characters', PkFieldType.isValue(data.dataType) ? data.formattedValue.length : '');
    const isNegative = PkFieldType.isNegative(data.value, data.dataType, data.formattedValue);
    const color = isNegative ? this.badBarColor : this.goodBarColor;
    this.el.style.setProperty('--subject-color', color ?? '');
    this.drawBar(data);
  }

  /** Only a link that is safe to open. */
  private get link(): string | undefined {
    const { value, dataType } = this.data ?? {};
    return value ? URL.URLWithContext(String(value), dataType) : undefined;
  }

  /** A bar hangs on the zero line, so the least width that the style sheet gives it extends it outwards. */
  private drawBar(record: RowRecord): void {
    const bar = barOf(record);
    const $bar = this.$el.find('.table-bar').prop('hidden', !bar);
    if (!bar) return;
    const { zero, length, isNegative } = bar;
    $bar.css({
      left: isNegative ? '' : percent(zero),
      right: isNegative ? percent(1 - zero) : '',
      width: percent(length),
    });
  }

  private openLink(): void {
    const { link } = this;
    if (link) window.open(link, '_system', 'noopener');
  }
}
