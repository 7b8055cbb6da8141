/*
 * Turns one field value into the text and colour of a grid cell and handles clicks on it.
 * Assigning `data` stores the record and at once picks one of three renderings: a formatted
 * non-string value, a link, or plain text. The click handler works from the same stored record and
 * derives the link again, so a click acts on what was assigned last.
 */
import type { FieldValue } from 'platform/engine-protocol/data';
import type { ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import { URL } from 'qv/api/url';
import type { FieldFormat } from 'qv/data/formatters/field-format';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { Alignment } from 'qv/layout/alignment';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import type { PixiViewOptions } from 'qv/ui/pixi-view';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { StravelTextBox } from 'qv/widgets/stravel/pixi/stravel-text-box';

/** One value of a row, and how to write it. */
export interface CellValue {
  value?: FieldValue;
  format?: FieldFormat | null;
}

export interface SingleValueCellOptions extends PixiViewOptions {
  /** The column whose values the cell shows. */
  dataObject: { title?: string };
}

/** Only links that are safe to open count. */
function linkOf({ value, format }: CellValue): string | undefined {
  return typeof value === 'string' && value ? URL.URLWithContext(value, format?.dataType) : undefined;
}

/** A value in its field's format, coloured when it is negative or a link. A click on a link opens it. */
export class SingleValueCell extends StravelTextBox {
  dataObject: SingleValueCellOptions['dataObject'];

  private record?: CellValue | null;

  constructor(options: SingleValueCellOptions) {
    // Runs before `super`, so nothing is built without a column. It throws a bare string, which a
    // handler testing for `Error` will not match.
    if (!options?.dataObject) throw 'Missing option: dataObject';
    super(options);
    this.dataObject = options.dataObject;
    this.hAlign = Alignment.CENTER;
    this.vAlign = Alignment.MIDDLE;
    this.fontStyle.color = StravelStyles.ROW_FONT_COLOR;
  }

  get data(): CellValue | null | undefined {
    return this.record;
  }

  set data(record: CellValue | null | undefined) {
    this.record = record;
    const { value, format } = record ?? {};
    // True only for a format whose type is not a string. It also selects the first branch below,
    // so a null record or a missing format never reaches it.
    this.shrink = Boolean(format) && !PkFieldType.isString(format?.dataType);
    if (format && this.shrink) {
      const { NEGATIVE_DATA_FONT_COLOR: negative, ROW_FONT_COLOR: plain } = StravelStyles;
      const text = NumberFormatter2.format(value, format);
      this.show(text, PkFieldType.isNegative(value, format.dataType, text) ? negative : plain);
    } else if (record && linkOf(record)) {
      this.show(NumberFormatter2.format(value, format), StravelStyles.LINK_COLOR);
    } else {
      // `??` replaces only null and undefined: 0 is shown as "0", a null record as an empty cell.
      this.show(String(value ?? ''), StravelStyles.ROW_FONT_COLOR);
    }
  }

  protected override onClick(event: ScenePointerEvent): void {
    const { record } = this;
    if (!record?.format) {
      super.onClick(event);
      return;
    }
    // The tap is reported for every record with a format, link or not, and before a window opens.
    this.report(StravelTextBox.EVENT_TAP_IN_CELL, this.dataObject.title, event);
    const link = linkOf(record);
    if (link) window.open(link, '_system', 'noopener');
  }

  private show(text: string, color: string): void {
    // Text and colour are set together, so a cell given a new record keeps no red or link colour
    // from the last one.
    this.label = text;
    this.fontStyle.color = color;
  }
}
