import 'css/slider.css';
import { clamp } from 'es-toolkit';
import type { MotionEvent } from 'qv/events/motion-event';
import { MotionEventListener } from 'qv/events/motion-event-listener';
import { followPointer } from 'qv/ui/controlClasses/follow-pointer';
import { findPart } from 'qv/ui/controlClasses/parts';

export interface SliderInput {
  /** A press has begun on this part of the bar. A call of `drag` follows at once. */
  start(target: HTMLElement): void;
  /** The pointer stands this far along the bar, from 0 to 1. */
  drag(fraction: number): void;
  end(): void;
}

/** The bars that take presses, by their holders. One listener serves them all, so the page keeps none of them alive. */
const liveBars = new WeakMap<Element, SliderBar>();
let presses: MotionEventListener | undefined;

/**
 * The element of a slider: its thumbs, the fill that leads up to each, and the presses on them. It draws in fractions
 * of its width, so it is right at any size without being measured.
 */
export class SliderBar {
  private readonly $fills: JQuery;
  private readonly $thumbs: JQuery;
  private readonly holder: HTMLElement;
  private stopFollowing?: () => void;

  constructor(
    private readonly $el: JQuery,
    private readonly input: SliderInput,
  ) {
    $el.attr('data-ui-component', 'slider');
    this.$fills = findPart($el, 'fill');
    this.$thumbs = findPart($el, 'thumb');
    this.holder = this.$fills.parent()[0];
    if (presses) return;
    // On the way down from the document, a press gets here before any scroller around the slider.
    presses = new MotionEventListener(document);
    presses.addEventListener(MotionEventListener.DOWN, SliderBar.onPress, null, true);
  }

  private static onPress(event: MotionEvent): void {
    const press = event.systemEvent;
    if (!press || press.button || !(press.target instanceof HTMLElement)) return;
    const holder = press.target.closest('.slider-holder');
    const bar = holder && liveBars.get(holder);
    if (!bar) return;
    press.stopPropagation();
    if (!bar.stopFollowing) bar.follow(event, press.target);
  }

  configure({ enabled, draggable }: { enabled: boolean; draggable: boolean }): void {
    this.$el.toggleClass('state-disabled', !enabled);
    this.$thumbs.css('display', draggable ? '' : 'none');
    if (enabled && draggable) liveBars.set(this.holder, this);
    else liveBars.delete(this.holder);
  }

  /** Puts each thumb at its fraction of the bar. */
  draw(fractions: readonly number[]): void {
    for (const [index, fraction] of fractions.entries()) {
      const start = fractions[index - 1] ?? 0;
      this.$thumbs.eq(index).css('transform', `translateX(${100 * fraction}cqw)`);
      this.$fills
        .eq(index)
        .css({ left: `${100 * start}%`, width: `${100 * Math.max(0, fraction - start)}%` })
        .toggleClass('end', fraction === 1);
    }
  }

  destroy(): void {
    liveBars.delete(this.holder);
    this.stopFollowing?.();
  }

  private follow(press: MotionEvent, target: HTMLElement): void {
    const { left, width } = this.holder.getBoundingClientRect();
    const move = (event: MotionEvent) => this.input.drag(clamp(((event.get_x() ?? left) - left) / width, 0, 1));
    const end = () => {
      this.stopFollowing = undefined;
      this.$el.removeClass('state-active');
      this.input.end();
    };
    this.$el.addClass('state-active');
    this.stopFollowing = followPointer({ move, end });
    this.input.start(target);
    move(press);
  }
}
