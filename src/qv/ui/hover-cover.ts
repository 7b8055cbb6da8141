/*
 * Appends a cover to the body and keeps it the size and place of a target element. Events on the
 * target show the cover, and events on the cover itself hide it, since once shown it lies on top
 * and receives them. Changing the target or the mode, or enabling, goes through attach, which
 * measures and binds anew. The owner has to call destroy, because the cover and the resize
 * listener live outside the target.
 */
import 'css/publisher.css';
import { debounce, uniqueId } from 'es-toolkit/compat';
import { $ } from 'platform/page';
import type { Template } from 'qv/core/template';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { clientText } from 'qv/utils/localization-string-handler';
import coverTemplate from 'templates/qv/ui/drag-hover-cover.html';

export type CoverTarget = HTMLElement | JQuery | { id?: string; className?: string };

export interface HoverCoverOptions {
  /** Whether something dragged over the target shows the cover, or the pointer itself does. */
  drag?: boolean;
  coverElementId?: string;
  className?: string;
  /** Gives the content, in place of the text. */
  tmpl?: Template;
  coverText?: string;
  target?: CoverTarget;
}

const NAMESPACE = '.hovercover';
const RESIZE_DELAY_MS = 100;
const EVENTS = {
  drag: { show: ['dragenter'], hide: ['dragleave', 'drop'] },
  hover: { show: ['mouseenter'], hide: ['mouseleave', 'drop', 'mouseout'] },
};

const namespaced = (types: string[]) => types.map((type) => type + NAMESPACE).join(' ');

/**
 * An id takes precedence over a class name, of which the first match counts. Without a match the
 * result is an empty set, on which binding does nothing.
 */
function find(target: CoverTarget): JQuery {
  if (target instanceof HTMLElement || 'jquery' in target) return $(target);
  const element = target.id
    ? document.getElementById(target.id)
    : document.getElementsByClassName(target.className ?? '')[0];
  return element instanceof HTMLElement ? $(element) : $();
}

/** Lays a cover over an element while something is dragged over it, or while the pointer is on it. */
export class HoverCover {
  readonly coverElementId: string;
  readonly $el: JQuery;
  private $target: JQuery = $();
  private isDragMode: boolean;
  private isEnabled = true;
  /**
   * Measures once the window has kept its size for 100 ms, not on each resize event.
   */
  private readonly onResize = debounce(() => this.fitTarget(), RESIZE_DELAY_MS);

  constructor({ drag = false, coverElementId, className, tmpl, coverText, target }: HoverCoverOptions = {}) {
    this.isDragMode = drag;
    this.coverElementId = coverElementId ?? uniqueId('hoverCover');
    const text = coverText ?? (drag ? clientText('Drop file anywhere to upload') : '');
    const model = { id: this.coverElementId, className, drag, content: tmpl?.({}), coverText: text };
    this.$el = parseMarkup(coverTemplate(model)).appendTo(document.body);
    if (target) this.$targetEl = find(target);
    window.addEventListener('resize', this.onResize);
  }

  get $targetEl(): JQuery {
    return this.$target;
  }

  set $targetEl($target: JQuery) {
    // The old target must be released here, because attach knows only the new one.
    this.$target.off(NAMESPACE);
    this.$target = $target;
    this.attach();
  }

  get drag(): boolean {
    return this.isDragMode;
  }

  set drag(drag: boolean) {
    this.isDragMode = drag;
    this.attach();
  }

  enable(): void {
    this.isEnabled = true;
    this.attach();
  }

  /**
   * The cover keeps its own hiding handlers, so one that is showing can still go away.
   */
  disable(): void {
    this.isEnabled = false;
    this.$target.off(NAMESPACE);
  }

  destroy(): void {
    this.disable();
    this.$el.remove();
    // Drops a measurement that is still waiting for its delay.
    this.onResize.cancel();
    window.removeEventListener('resize', this.onResize);
  }

  private attach(): void {
    const { show, hide } = this.isDragMode ? EVENTS.drag : EVENTS.hover;
    this.fitTarget();
    // Clearing both elements first keeps repeated calls from stacking handlers, and removes those
    // of the other mode.
    this.$target.add(this.$el).off(NAMESPACE);
    this.$el.on(namespaced(hide), () => this.$el.prop('hidden', true));
    if (this.isEnabled) this.$target.on(namespaced(show), () => this.$el.prop('hidden', false));
  }

  private fitTarget(): void {
    if (this.$target.length !== 1) return;
    const { left, top, width, height } = this.$target[0].getBoundingClientRect();
    // The rectangle is relative to the viewport, so scrolling is added to get page coordinates: a
    // top of 40 with the page scrolled by 500 gives 540.
    this.$el.css({ left: left + window.scrollX, top: top + window.scrollY, width, height });
  }
}
