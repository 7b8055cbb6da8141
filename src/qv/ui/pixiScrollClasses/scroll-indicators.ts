/*
 * Keeps two scroll bars as children of the owner view and derives their geometry from the two
 * axes. Each layout reads the current axis values afresh, so it must be repeated after scrolling
 * or resizing; showing does one itself, hiding does not.
 */
import type { PixiView } from 'qv/ui/pixi-view';
import type { PixiScrollAxis } from 'qv/ui/pixiScrollClasses/pixi-scroll-axis';
import { placeBar } from 'qv/ui/pixiScrollClasses/scroll-motion';
import { type IndicatorStyle, ScrollBarView } from 'qv/ui/scroll-bar-view';

const THICKNESS = 5;

/**
 * Property names that let one loop in `layout` place both bars.
 */
const ALONG_X = { start: 'x', length: 'width', edge: 'y', thickness: 'height' } as const;
const ALONG_Y = { start: 'y', length: 'height', edge: 'x', thickness: 'width' } as const;

/** The two indicators of a scroll view, along its bottom and right edges. An axis that cannot scroll shows none. */
export class ScrollIndicators {
  private readonly indicators;

  constructor(
    private readonly owner: PixiView,
    horizontal: PixiScrollAxis,
    vertical: PixiScrollAxis,
  ) {
    this.indicators = [
      { bar: new ScrollBarView(), axis: horizontal, across: vertical, names: ALONG_X },
      { bar: new ScrollBarView(), axis: vertical, across: horizontal, names: ALONG_Y },
    ];
    for (const { bar } of this.indicators) owner.addChild(bar);
  }

  set style(style: IndicatorStyle) {
    for (const { bar } of this.indicators) {
      bar.indicatorStyle = style;
      bar.invalidateProperty('indicatorStyle');
    }
  }

  layout(): void {
    for (const { bar, axis, across, names } of this.indicators) {
      bar.renderer = this.owner.renderer;
      // Skipping an axis without scroll range also keeps `placeBar` from dividing by a zero
      // `contentSize - viewSize`.
      bar.visible = axis.barEnabled && axis.limit > 0;
      if (!bar.visible) continue;
      // With view 400 and content 800, position 100 gives start 50, length 200; position -40 gives
      // start 0, length 180.
      const { start, length } = placeBar(axis.position, axis.viewSize, axis.contentSize);
      bar[names.start] = start;
      bar[names.length] = length;
      // The other axis supplies this edge: a view 300 high puts the horizontal bar at y 295.
      bar[names.edge] = across.viewSize - THICKNESS;
      bar[names.thickness] = THICKNESS;
    }
  }

  show(isShown: boolean): void {
    if (isShown) this.layout();
    for (const { bar, axis } of this.indicators) bar.animatedAlpha = Number(isShown && axis.barEnabled);
  }

  destroy(): void {
    for (const { bar } of this.indicators) {
      this.owner.removeChild(bar);
      bar.destroy();
    }
  }
}
