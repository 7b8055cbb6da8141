import type { Rectangle } from 'qv/geom/rectangle';
import { HorizontalLayout } from 'qv/ui/layouts/horizontal-layout';
import { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';
import type { StravelColumnsCollection } from 'qv/widgets/stravel/data/stravel-columns-collection';
import { StravelSizes } from 'qv/widgets/stravel/pixi/stravel-sizes';

/** Two or more neighbouring columns of one data object. */
export interface ColumnGroup {
  id: string;
  startIndex: number;
  endIndex: number;
  startX: number;
  endX: number;
}

export const GROUP_BAND_HEIGHT = 30;
const LABEL = { y: 10, width: 100, height: GROUP_BAND_HEIGHT };
const LINE = { y: 18, z: -100, height: 3 };
/** A label floats this far left of the middle of the view, but no nearer to its edge than the margin. */
const LABEL_LEAD = 150;
const LABEL_MARGIN = 8;
/** A floating label stops this far before the end of its group. */
const LABEL_ROOM = 200;

/** Gives a horizontal layout the widths and gaps of the grid's columns. */
export function followColumns<Layout extends HorizontalLayout>(
  layout: Layout,
  columns: StravelColumnsCollection,
): Layout {
  layout.horizontalGap = StravelSizes.COLUMN_GAP;
  layout.itemSizeFunction = (_collection, index) => columns.visibleColumnObjects[index]?.width ?? layout.itemWidth;
  layout.collection = columns;
  return layout;
}

/** The header band: a heading over each column and, above those, a bracket with a floating label over each group. */
export class ColumnHeadersLayout extends HorizontalLayout {
  static readonly KIND_COLUMN_GROUP_HEADER = 'COLUMN_GROUP_HEADER';
  static readonly KIND_COLUMN_GROUP_LINE = 'LINE_VIEW';

  private groups?: ColumnGroup[];

  constructor(
    private readonly source: StravelColumnsCollection,
    readonly showGroupedColumns = true,
  ) {
    super();
    this.itemYOffset = showGroupedColumns ? GROUP_BAND_HEIGHT : 0;
    followColumns(this, source);
  }

  get groupPositionCache(): readonly ColumnGroup[] {
    this.groups ??= this.findGroups();
    return this.groups;
  }

  override getItemsInView(rect: Rectangle): LayoutAttributes[] {
    const height = this.pixelHeight - this.itemYOffset;
    const headings = super.getItemsInView(rect).map((item) => Object.assign(item, { height }));
    return this.showGroupedColumns ? [...headings, ...this.getGroupsInView(rect)] : headings;
  }

  getGroupsInView({ left, right }: Rectangle): LayoutAttributes[] {
    const floatingX = Math.round(Math.max((left + right) / 2 - LABEL_LEAD, left + LABEL_MARGIN));
    return this.groupPositionCache
      .filter(({ startX, endX }) => endX >= left && startX <= right)
      .flatMap(({ startIndex, startX, endX }) => {
        const shared = { category: LayoutAttributes.CATEGORY_SUPPLEMENTARY_VIEW, path: [startIndex] } as const;
        const x = Math.max(startX, Math.min(floatingX, endX - LABEL_ROOM));
        return [
          { ...shared, ...LABEL, kind: ColumnHeadersLayout.KIND_COLUMN_GROUP_HEADER, x },
          { ...shared, ...LINE, kind: ColumnHeadersLayout.KIND_COLUMN_GROUP_LINE, x: startX, width: endX - startX },
        ].map((fields) => new LayoutAttributes(fields));
      });
  }

  protected override forgetPositions(): void {
    super.forgetPositions();
    this.groups = undefined;
  }

  private findGroups(): ColumnGroup[] {
    const runs: ColumnGroup[] = [];
    for (const [index, { id, width }] of this.source.visibleColumnObjects.entries()) {
      const { x } = this.getBoundsForItem(index);
      const end = { endIndex: index, endX: x + width };
      const open = runs.at(-1);
      if (open?.id === id) Object.assign(open, end);
      else runs.push({ id, startIndex: index, startX: x, ...end });
    }
    return runs.filter(({ startIndex, endIndex }) => endIndex > startIndex);
  }
}
