/*
 * Returns a subclass of the given view class that takes its size from a header, a layout and a
 * footer. Assigning one of these, or the viewport width, stores the value and calls
 * `invalidateSize`; their sizes are read only in `measure`. The layout is also listened to, so its
 * later changes invalidate the size too.
 */
import type { MixinBase } from 'qv/core/mixin-base';
import { LayoutEvent } from 'qv/events/layout-event';
import { LengthUnit } from 'qv/layout/length-unit';
import type { LayoutHandler } from 'qv/ui/layouts/layout-handler';
import type { PixiView } from 'qv/ui/pixi-view';
import type { View2 } from 'qv/ui/view2';
import type { ValidatingView } from 'qv/ui/viewClasses/validating-view';
import { CssUtil } from 'qv/utils/css-util';

/** A view of either family. */
export type AnyView = View2 | PixiView;

/** What the content asks of its base class. */
interface MeasuredView extends Pick<ValidatingView, 'measuredWidth' | 'measuredHeight'> {
  measure(): void;
  invalidateSize(): void;
  destroy(): this;
}

/** What makes a view the content of a collection view: it measures as much as its header, layout and footer. */
export function withLayoutContent<Base extends MixinBase<MeasuredView>>(base: Base) {
  return class extends base {
    private readonly parts: { layout?: LayoutHandler | null; header?: AnyView | null; footer?: AnyView | null } = {};
    private windowWidth = 0;

    get layoutHandler(): LayoutHandler | null | undefined {
      return this.parts.layout;
    }

    set layoutHandler(layout: LayoutHandler | null | undefined) {
      // The former layout is let go first, or its changes would still invalidate this view.
      this.parts.layout?.off?.(LayoutEvent.LAYOUT_CHANGE, this.invalidateSize, this);
      this.parts.layout = layout;
      layout?.on?.(LayoutEvent.LAYOUT_CHANGE, this.invalidateSize, this);
      this.invalidateSize();
    }

    get header(): AnyView | null | undefined {
      return this.parts.header;
    }

    set header(header: AnyView | null | undefined) {
      this.parts.header = header;
      this.invalidateSize();
    }

    get footer(): AnyView | null | undefined {
      return this.parts.footer;
    }

    set footer(footer: AnyView | null | undefined) {
      this.parts.footer = footer;
      this.invalidateSize();
    }

    /** The width of which a layout's percentage is taken. */
    set viewportWidth(width: number) {
      this.windowWidth = width;
      this.invalidateSize();
    }

    override measure(): void {
      const { layout, header, footer } = this.parts;
      // A missing part adds 0: a header of 40, a layout of 500 and no footer give 540.
      this.measuredHeight = (header?.pixelHeight ?? 0) + (layout?.contentHeight ?? 0) + (footer?.pixelHeight ?? 0);
      // Without a layout, the width measured before stays.
      if (layout) this.measuredWidth = CssUtil.convertLength(layout.contentWidth, LengthUnit.PX, this.windowWidth) ?? 0;
    }

    override destroy(): this {
      // The setter unsubscribes from the layout. It also calls `invalidateSize`, so it runs before
      // the base class is torn down.
      this.layoutHandler = null;
      return super.destroy();
    }
  };
}
