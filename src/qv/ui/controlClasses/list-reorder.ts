/*
 * Drags one item of a vertical list to a new index. The constructor hides the item behind a gap of
 * equal height and starts following the pointer; each move shifts the ghost and may open another
 * gap. The release slides the ghost onto the gap, puts the item there and reports both indexes.
 * Slots count the other items only, so the last slot opened is also the item's final index.
 */
import { clamp } from 'es-toolkit';
import { $, transition } from 'platform/page';
import type { Size } from 'qv/geom/size';
import { followPointer } from 'qv/ui/controlClasses/follow-pointer';

const GHOST_OPACITY = 0.8;
const LIFT = { duration: 200 };
const MAKE_ROOM = { duration: 300, easing: 'ease-out' };
const LAND = { duration: 150, easing: 'ease-out' };

/** One drag of a list item: a ghost follows the pointer, and a gap opens where the item would land. */
export class ListReorder {
  private readonly $others: JQuery;
  private readonly $ghost: JQuery;
  private readonly from: number;
  private readonly size: Size;
  private readonly stopFollowing: () => void;
  private $gap: JQuery;
  private to: number;
  private isAbandoned = false;

  /** @param onDrop called once the element is in its new place, which is the old one after a cancelled touch */
  constructor(
    private readonly $item: JQuery,
    pressY: number,
    private readonly onDrop: (from: number, to: number) => void,
  ) {
    const $container = $item.parent();
    if ($container.css('position') === 'static') $container.css('position', 'relative');
    const { offsetTop, offsetWidth: width, offsetHeight: height } = $item[0];
    // Taken before the ghost and the gap join the container, so that neither counts as an item.
    this.$others = $item.siblings();
    this.from = this.to = $item.index();
    this.size = { width, height };
    this.$ghost = $('<div class="list-ghost">').css('top', offsetTop).append($item.clone()).appendTo($container);
    transition(this.$ghost, { opacity: GHOST_OPACITY }, LIFT);
    this.$gap = this.makeGap().height(height).insertAfter($item.hide());
    this.stopFollowing = followPointer({
      move: (event) => this.dragTo(offsetTop + (event.get_y() ?? pressY) - pressY),
      end: (isCancelled) => this.land(isCancelled),
    });
  }

  /** For a list that is about to replace its items. */
  abandon(): void {
    this.isAbandoned = true;
    this.stopFollowing();
  }

  private makeGap(): JQuery {
    return $('<div class="dragghost">').css({ width: this.size.width, height: 0 });
  }

  private dragTo(top: number): void {
    this.$ghost.css('top', top);
    const { height } = this.size;
    // The ghost's middle picks the slot, taking all items to be equally tall: at height 40, a top
    // of 65 gives 85 / 40, so slot 2.
    this.openGapAt(clamp(Math.floor((top + height / 2) / height), 0, this.$others.length));
  }

  private openGapAt(slot: number): void {
    if (slot === this.to) return;
    const $closing = this.$gap;
    // Held in a constant, because `$gap` is already the new gap when this one has closed.
    transition($closing, { height: 0 }, { ...MAKE_ROOM, complete: () => $closing.remove() });
    this.to = slot;
    this.$gap = this.makeGap();
    if (slot === 0) this.$others.first().before(this.$gap);
    else this.$others.eq(slot - 1).after(this.$gap);
    transition(this.$gap, { height: this.size.height }, MAKE_ROOM);
  }

  private land(isCancelled: boolean): void {
    if (isCancelled) this.openGapAt(this.from);
    const { $gap, $ghost } = this;
    // Gaps still closing above would push this one down and falsify the `top` read below.
    $gap.siblings('.dragghost').remove();
    $gap.css('transition', 'none');
    const top = $gap[0].offsetTop;
    const complete = () => {
      // `abandon` may come while the ghost is still sliding, when there is no pointer left to stop
      // following.
      if (this.isAbandoned) return;
      $gap.replaceWith(this.$item.show());
      $ghost.remove();
      this.onDrop(this.from, this.to);
    };
    if (top === $ghost[0].offsetTop) complete();
    else transition($ghost, { top }, { ...LAND, complete });
  }
}
