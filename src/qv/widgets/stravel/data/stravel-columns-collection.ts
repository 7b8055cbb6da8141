import { range, sum, sumBy, uniq } from 'es-toolkit';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { Tree } from 'qv/collections/tree';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { ViewType } from 'qv/data/view-type';
import { Environment } from 'qv/environment/environment';
import { FontStyle } from 'qv/ui/font-style';
import { TextUtil } from 'qv/utils/text-util';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { GravoStyles } from 'qv/widgets/stravel/pixi/gravo-styles';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';

/** What tells a column from the others: its data object and, in a table or a set of data bars, its field. */
export interface ColumnKey {
  id: string;
  tableIndex?: number;
  dataBarIndex?: number;
}

/** One column of the grid: a copy of its data object, with a width. A table's column is titled by its field. */
export interface ColumnObject extends DataObjectRecord, ColumnKey {
  width: number;
  /** Shared by the columns of one table. Its width leaves out the gaps. */
  tableDetails?: { length: number; title?: string; width: number };
}

const LEAST_TEXT_WIDTH = 75;
const UNKNOWN_TEXT_WIDTH = 200;
/** A longer title does not widen its column further, or the values would lie screens away from their rows' names. */
const MOST_TITLE_CHARACTERS = 20;
const MOST_HEADING_WIDTH = 200;

function isSameColumn(a: ColumnKey, b: ColumnKey): boolean {
  return a.id === b.id && a.tableIndex === b.tableIndex && a.dataBarIndex === b.dataBarIndex;
}

/** The text of a column's header. */
export function headingOf({ title, fields, dataBarIndex }: ColumnObject): string {
  return (dataBarIndex === undefined ? title : fields?.[dataBarIndex]?.name) ?? '';
}

/** The room for a column's usual values, and for the title of its data object. */
function textWidth(charCount: number | undefined, title: string): number {
  if (charCount === undefined) return UNKNOWN_TEXT_WIDTH;
  const font = FontStyle.fromTextStyle({ fontFamily: Environment.fontFamily() });
  const digits = Math.max(charCount, Math.min(title.length, MOST_TITLE_CHARACTERS));
  const width = digits * TextUtil.measureText('0', font).width;
  return Math.max(width, LEAST_TEXT_WIDTH) + 2 * StravelSizes.CELL_HORIZONTAL_PADDING;
}

/** The room for a heading. Only a long one takes a second line. */
function headingWidth(heading: string, fontSize: string): number {
  const font = FontStyle.fromTextStyle({ fontFamily: Environment.fontFamily(), fontSize, fontWeight: 'bold' });
  const words = heading.split(' ');
  const breaks = heading.length > MOST_TITLE_CHARACTERS ? range(1, words.length) : [];
  const widths = [words.length, ...breaks].map((index) => {
    const lines = [words.slice(0, index), words.slice(index)];
    return Math.max(...lines.map((line) => TextUtil.measureText(line.join(' '), font).width));
  });
  return Math.min(...widths, MOST_HEADING_WIDTH) + 2 * StravelSizes.HEADING_PADDING;
}

function columnsOf(dataObject: DataObjectRecord, headingSize: string): ColumnObject[] {
  const { title = '', charCount80, fields = [] } = dataObject;
  const widthOf = (charCount: number | undefined, heading = '') =>
    Math.ceil(Math.max(textWidth(charCount, title), headingWidth(heading, headingSize)));
  switch (dataObject.type) {
    case DataObjectTypes.TABLE: {
      const widths = fields.map((field) => widthOf(field.charCount80, field.name));
      const tableDetails = { length: fields.length, title: dataObject.title, width: sum(widths) };
      return fields.map((field, tableIndex) => ({
        ...dataObject,
        title: field.name,
        width: widths[tableIndex],
        tableIndex,
        tableDetails,
      }));
    }
    case DataObjectTypes.SINGLE_VALUE:
      return [{ ...dataObject, width: widthOf(charCount80, title) }];
    case DataObjectTypes.DATA_BARS:
      return fields.map((_field, dataBarIndex) => ({
        ...dataObject,
        width: StravelSizes.CHART_COLUMN_WIDTH,
        dataBarIndex,
      }));
    default:
      return [{ ...dataObject, width: StravelSizes.CHART_COLUMN_WIDTH }];
  }
}

/** The columns of a grid. The tree holds the visible ones in order, and raises a reset whenever they change. */
export class StravelColumnsCollection extends Tree<ColumnObject> {
  /** Every column, in the document's order. */
  normalizedColumnObjects: readonly ColumnObject[] = [];

  private visible: readonly ColumnObject[] = [];

  /** Without a list, all columns are visible. */
  constructor(widgetMetadata: WidgetMetadata, visibleColumnObjects?: readonly ColumnKey[] | null) {
    super();
    this.rebuildColumnDataObjects(widgetMetadata, visibleColumnObjects);
  }

  get visibleColumnObjects(): readonly ColumnObject[] {
    return this.visible;
  }

  /** The entries only name columns, as a bookmark's may be from another device or an older version of the document. */
  set visibleColumnObjects(keys: readonly ColumnKey[]) {
    this.visible = keys.flatMap(
      (key) => this.normalizedColumnObjects.find((column) => isSameColumn(column, key)) ?? [],
    );
    this.setSourceNoEvent({ id: '0', children: this.visible });
  }

  /** With a gap after each column. */
  get visibleColumnsWidth(): number {
    return sumBy(this.visible, ({ width }) => width + StravelSizes.COLUMN_GAP);
  }

  /** The data objects that the visible columns show, each once. */
  get visibleDataObjectIDs(): string[] {
    return uniq(this.visible.map(({ id }) => id));
  }

  /** Measures the columns again, for the present form factor. */
  rebuildColumnDataObjects(widgetMetadata: WidgetMetadata, visibleColumnObjects?: readonly ColumnKey[] | null): void {
    const isFlat = widgetMetadata.stravelConfiguration.type === ViewType.GRAVO;
    const { COLUMN_HEADER_FONT_SIZE } = isFlat ? GravoStyles : StravelStyles;
    this.normalizedColumnObjects = widgetMetadata.columnDataObjects.flatMap((object) =>
      object ? columnsOf(object, COLUMN_HEADER_FONT_SIZE) : [],
    );
    this.visibleColumnObjects = visibleColumnObjects ?? this.normalizedColumnObjects;
  }
}
