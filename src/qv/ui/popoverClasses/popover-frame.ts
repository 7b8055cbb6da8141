import { memoize } from 'es-toolkit';
import { $ } from 'platform/page';
import type { Size } from 'qv/geom/size';
import {
  type AnchorEdge,
  type ArrowName,
  type Box,
  centered,
  insetBox,
  type Placement,
  type PopoverPlacer,
} from 'qv/ui/popoverClasses/placement';
import {
  capLimits,
  DIMENSIONS,
  type ExplicitSize,
  followsContent,
  type LimitName,
  limitedGrowth,
  planDimension,
  type ResizeRule,
  resolveLimits,
  type SizeLimits,
  UNSET,
} from 'qv/ui/popoverClasses/sizing';
import { afterCssEnd } from 'qv/ui/transitions/css-end';
import type { ViewController } from 'qv/ui/view-controller';
import { clampSize, type Dimension } from 'qv/ui/viewClasses/size-limits';

/** The popover's properties that decide its size and place. The frame reads them at each layout. */
export interface FrameSettings {
  readonly container: HTMLElement;
  readonly explicit: Record<Dimension, ExplicitSize>;
  readonly limits: Partial<Record<LimitName, number>>;
  margin: number;
  modal: boolean;
  resizeRule: ResizeRule;
}

export interface Anchoring {
  $anchor: JQuery;
  edges?: readonly AnchorEdge[];
  directions: number | readonly number[];
}

const ARROW_CLASSES = 'up down left right';
const RESIZE_CLASS = 'popover-resize-transition';
const RESIZE_MS = 300;
const NO_SIZE = { width: '', height: '', minWidth: '', minHeight: '', maxWidth: '', maxHeight: '' };

export function windowSize(): Size {
  return { width: $(window).width() ?? 0, height: $(window).height() ?? 0 };
}

function outerSize($el: JQuery, withMargins = false): Size {
  return { width: $el.outerWidth(withMargins) ?? 0, height: $el.outerHeight(withMargins) ?? 0 };
}

function innerSize($el: JQuery): Size {
  return { width: $el.width() ?? 0, height: $el.height() ?? 0 };
}

/** As wide as the widest node, and as high as all of them one below the other. */
function naturalSize($content: JQuery): Size {
  const sizes = $content.toArray().map((node) => outerSize($(node)));
  return {
    width: Math.ceil(Math.max(0, ...sizes.map(({ width }) => width))),
    height: Math.ceil(sizes.reduce((sum, { height }) => sum + height, 0)),
  };
}

/** The element of a popover for one showing: it measures, places and resizes it. */
export class PopoverFrame {
  readonly $header: JQuery;
  readonly $contentContainer: JQuery;
  size: Size = { width: UNSET, height: UNSET };
  contentSize: Size = { width: UNSET, height: UNSET };
  /** The window's size at the last measuring. */
  windowSize: Size = { width: UNSET, height: UNSET };

  private readonly $arrow: JQuery;
  private readonly $body: JQuery;
  /** Plain content that has been stretched, with the size styles that it came with. */
  private stretched?: { element: HTMLElement; width: string; height: string };

  constructor(
    readonly $el: JQuery,
    private readonly settings: FrameSettings,
  ) {
    this.$arrow = $el.find('.popover-arrow');
    this.$header = $el.find('.popover-header');
    this.$body = $el.find('.popover-body');
    this.$contentContainer = $el.find('.popover-body-content');
  }

  /** Follows the window, so it is worked out anew each time. */
  get limits(): SizeLimits {
    const { limits, container } = this.settings;
    return resolveLimits(limits, getComputedStyle(this.$el[0]), this.room, outerSize($(container), true).height);
  }

  resetSize(): void {
    this.releaseContent();
    this.size = { width: UNSET, height: UNSET };
    this.contentSize = { width: UNSET, height: UNSET };
    this.$el.removeClass(RESIZE_CLASS).css({ ...NO_SIZE, ...this.settings.limits });
    this.$contentContainer.removeClass(RESIZE_CLASS).css(NO_SIZE);
  }

  /** Finds the size of the popover and of its content. Placing writes them. */
  measure($content: JQuery, controller?: ViewController): void {
    this.resetSize();
    this.windowSize = windowSize();
    const { limits } = this;
    const plans = { width: this.plan('width', limits), height: this.plan('height', limits) };

    const headerHeight = outerSize(this.$header, true).height;
    this.$body.css('top', headerHeight + (this.$header[0]?.offsetTop ?? 0));
    for (const dimension of DIMENSIONS) this.fix(dimension, plans[dimension].fixed);

    if (controller) {
      const requested = (dimension: Dimension) => {
        if (this.contentSize[dimension] !== UNSET) return this.contentSize[dimension];
        return plans[dimension].wraps ? 'auto' : undefined;
      };
      controller.wrapWidth = plans.width.wraps;
      controller.wrapHeight = plans.height.wraps;
      controller.requestLayout(requested('width'), requested('height'));
    } else {
      $content.css('box-sizing', 'border-box');
    }

    const natural = naturalSize($content);
    const filled = innerSize(this.$contentContainer);
    const [bodyOuter, bodyInner] = [outerSize(this.$body, true), innerSize(this.$body)];
    for (const dimension of DIMENSIONS) {
      if (plans[dimension].fixed !== undefined) continue;
      const content = (plans[dimension].wraps ? natural : filled)[dimension];
      const chrome = bodyOuter[dimension] - bodyInner[dimension] + (dimension === 'height' ? headerHeight : 0);
      this.size[dimension] = clampSize(content + chrome, limits[dimension]);
      this.contentSize[dimension] = this.size[dimension] - chrome;
      // A hosted controller that wraps reads its limits from its parent, and so neither overflows nor leaves a gap.
      if (dimension === 'height' && plans.height.wraps) {
        const { min, max } = limits.height;
        this.$contentContainer.css({ minHeight: Math.max(0, min - chrome), maxHeight: Math.max(min, max) - chrome });
      }
    }
  }

  /** @throws when there is no room beside the anchor. */
  placeAt({ $anchor, edges, directions }: Anchoring, placer: PopoverPlacer): void {
    this.$arrow.removeAttr('style');
    const placement = placer.place({
      container: this.room,
      anchor: this.boxOf($anchor),
      size: this.size,
      edges,
      directions,
      arrowSize: memoize((name: ArrowName) => outerSize(this.pointArrow(name))),
    });
    for (const dimension of DIMENSIONS) this.shrinkTo(dimension, placement[dimension]);
    this.drawArrow(placement.arrow);
    this.moveTo(placement);
  }

  center(): void {
    this.$arrow.removeClass(ARROW_CLASSES).hide();
    this.$el.css({ '--arrow-x': '', '--arrow-y': '' });
    this.moveTo(centered(this.room, this.size));
  }

  writeSize(): void {
    const { limits, size } = this;
    // Where there was no room for its minimum, the style sheet must not insist on that.
    const minimum = {
      minWidth: Math.min(limits.width.min, size.width),
      minHeight: Math.min(limits.height.min, size.height),
    };
    this.$el.css({ ...size, ...minimum });
    this.$contentContainer.css({ ...this.contentSize });
  }

  /** Makes plain content fill its place. Several nodes keep their sizes, inside a container that does. */
  stretchContent($content: JQuery): void {
    if ($content.length !== 1) return;
    const [element] = $content;
    this.stretched ??= { element, width: element.style.width, height: element.style.height };
    for (const dimension of DIMENSIONS) {
      const follows = followsContent(this.settings.resizeRule, dimension);
      $content.css(dimension, follows ? '100%' : this.contentSize[dimension]);
    }
  }

  /** Gives stretched content its own size back, without which it could not be measured again. */
  releaseContent(): void {
    if (!this.stretched) return;
    const { element, width, height } = this.stretched;
    $(element).css({ width, height });
    this.stretched = undefined;
  }

  /** Grows or shrinks in place, as far as the resize rule, the limits and the room below allow. */
  resizeContent(wanted: Size, done: () => void): void {
    const { limits, size, contentSize } = this;
    const { resizeRule, container } = this.settings;
    const roomBelow = this.room.bottom - container.offsetTop - this.$el[0].offsetTop;
    limits.height = capLimits(limits.height, roomBelow);

    const growth = { width: 0, height: 0 };
    for (const dimension of DIMENSIONS) {
      if (!followsContent(resizeRule, dimension)) continue;
      growth[dimension] = limitedGrowth(size[dimension], wanted[dimension] - contentSize[dimension], limits[dimension]);
      size[dimension] += growth[dimension];
      contentSize[dimension] += growth[dimension];
    }
    if (contentSize.height < wanted.height) this.capContent('height');
    if (growth.width === 0 && growth.height === 0) {
      done();
      return;
    }

    const $resized = this.$el.add(this.$contentContainer).addClass(RESIZE_CLASS);
    this.writeSize();
    afterCssEnd(this.$contentContainer[0], 'transitionend', RESIZE_MS, () => {
      $resized.removeClass(RESIZE_CLASS);
      done();
    });
  }

  private get available(): Size {
    return insetBox(0, 0, windowSize(), this.settings.margin);
  }

  /** Where the popover may be. */
  private get room(): Box {
    const { container, margin } = this.settings;
    const size = container === document.body ? windowSize() : outerSize($(container), true);
    return insetBox(container.offsetLeft, container.offsetTop, size, margin);
  }

  private boxOf($anchor: JQuery): Box {
    const offset = $anchor.offset();
    const origin = $(this.settings.container).offsetParent().offset();
    if (!offset || !origin) throw new Error('Popover._layout: The anchor has no place in the page.');
    return insetBox(offset.left - origin.left, offset.top - origin.top, outerSize($anchor));
  }

  private plan(dimension: Dimension, limits: SizeLimits) {
    return planDimension(dimension, {
      rule: this.settings.resizeRule,
      modal: this.settings.modal,
      explicit: this.settings.explicit[dimension],
      current: outerSize(this.$el)[dimension],
      available: this.available[dimension],
      limits: limits[dimension],
    });
  }

  private fix(dimension: Dimension, size: number | undefined): void {
    if (size === undefined) return;
    this.$el.css(dimension, size);
    this.size[dimension] = size;
    this.contentSize[dimension] = innerSize(this.$body)[dimension];
    this.$contentContainer.css(dimension, this.contentSize[dimension]);
  }

  private shrinkTo(dimension: Dimension, size: number): void {
    const loss = this.size[dimension] - size;
    if (loss <= 0) return;
    this.size[dimension] = size;
    this.contentSize[dimension] = Math.max(0, this.contentSize[dimension] - loss);
    this.capContent(dimension);
  }

  /** Keeps wrapping content to the size that it has been given. */
  private capContent(dimension: Dimension): void {
    if (!followsContent(this.settings.resizeRule, dimension)) return;
    const size = this.contentSize[dimension];
    const minimum = Number.parseFloat(this.$contentContainer.css(`min-${dimension}`)) || 0;
    this.$contentContainer.css({ [`max-${dimension}`]: size, [`min-${dimension}`]: Math.min(minimum, size) });
  }

  private pointArrow(name: ArrowName): JQuery {
    return this.$arrow.removeClass(ARROW_CLASSES).addClass(name);
  }

  /** The style sheet pops the panel out of the arrow, and squares off a corner that the arrow comes close to. */
  private drawArrow({ name, left, top }: Placement['arrow']): void {
    const { width, height } = outerSize(this.pointArrow(name));
    this.$arrow.css({ left, top }).prependTo(this.$el);
    this.$el.css({
      '--arrow-x': `${left + width / 2}px`,
      '--arrow-y': `${top + height / 2}px`,
      '--placed-width': `${this.size.width}px`,
      '--placed-height': `${this.size.height}px`,
    });
  }

  private moveTo({ left, top }: { left: number; top: number }): void {
    const { offsetLeft, offsetTop } = this.settings.container;
    this.$el.css({ left: left - offsetLeft, top: top - offsetTop });
  }
}
