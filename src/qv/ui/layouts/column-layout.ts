import type { Rectangle } from 'qv/geom/rectangle';
import { HorizontalLayout } from 'qv/ui/layouts/horizontal-layout';
import type { LayoutAttributes } from 'qv/ui/layouts/layout-attributes';

/** A horizontal layout for all the rows of a grid to share: it works the columns in view out once per scroll position. */
export class ColumnLayout extends HorizontalLayout {
  private lastAnswer?: { x: number; width: number; items: LayoutAttributes[] };

  override getItemsInView(rect: Rectangle): LayoutAttributes[] {
    if (this.lastAnswer?.x !== rect.x || this.lastAnswer.width !== rect.width) {
      this.lastAnswer = { x: rect.x, width: rect.width, items: super.getItemsInView(rect) };
    }
    return this.lastAnswer.items;
  }

  protected override forgetPositions(): void {
    super.forgetPositions();
    this.lastAnswer = undefined;
  }
}
