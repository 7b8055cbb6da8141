/*
 * Carries a view's current values to the DOM. The caller hands writeProperties the set of changes,
 * and just the attributes, classes, styles and handlers that depend on a changed name are touched.
 * Edges and sizes take a separate path through writeBox, with extents that the caller supplies.
 * Both paths can set the position to absolute, and neither sets it back.
 */
import { Transform } from 'qv/layout/transform';
import type { View2 } from 'qv/ui/view2';
import { ClassGroup, DataAttributeGroup, type EventMap, parseEventKey, stateClasses } from 'qv/ui/viewClasses/elements';
import { type Changes, hasChanged, isSet, type Length } from 'qv/ui/viewClasses/validating-view';

/** One direction of a box: left, right and width, or top, bottom and height. */
export interface Extent {
  start?: Length | null;
  end?: Length | null;
  size?: Length | null;
}

const HORIZONTAL = { start: 'left', end: 'right', size: 'width' } as const;
const VERTICAL = { start: 'top', end: 'bottom', size: 'height' } as const;

/** Anchored at both edges, so that the parent decides the size. */
export function isStretched({ start, end }: Extent): boolean {
  return isSet(start) && isSet(end);
}

/** Writes a view's properties to one element, and remembers what it wrote so that a change can take it off again. */
export class ElementWriter {
  private readonly ownClasses = new ClassGroup();
  private readonly stateClasses = new ClassGroup();
  private readonly ownData = new DataAttributeGroup();
  /**
   * Set once a translation has made the element absolute, so that later moves leave its position
   * style alone.
   */
  private translated = false;

  constructor(
    private readonly view: View2,
    readonly $el: JQuery,
  ) {}

  writeProperties(changes: Changes): void {
    const { view, $el } = this;
    if (hasChanged(changes, 'id') && isSet(view.id)) $el.attr('id', view.id);
    if (hasChanged(changes, 'partID') && isSet(view.partID)) $el.attr('data-part-id', view.partID);
    // An unset class name is applied as an empty one, so the classes written before come off.
    if (hasChanged(changes, 'className')) this.ownClasses.apply($el, view.className ?? '');
    if (hasChanged(changes, 'dataAttributes')) this.ownData.apply($el, view.dataAttributes ?? {});
    if (hasChanged(changes, 'state', 'lastState')) {
      this.stateClasses.apply($el, stateClasses(view.state, view.lastState));
    }
    // Undefined events leave the bound handlers as they are, whereas null gets through and unbinds
    // them.
    if (hasChanged(changes, 'events') && view.events !== undefined) this.bindEvents();
    if (hasChanged(changes, 'alpha') && isSet(view.alpha)) $el.css('opacity', view.alpha);
    if (hasChanged(changes, 'visible') && isSet(view.visible)) {
      // A shown view inherits, because "visible" would make it appear even inside a hidden parent.
      $el.css('visibility', view.visible ? 'inherit' : 'hidden');
    }
    if (hasChanged(changes, 'z')) $el.css('z-index', view.z ?? '');
    if (hasChanged(changes, 'x', 'y', 'rotation', 'scaleX', 'scaleY')) this.writeTransform();
  }

  writeBox(horizontal: Extent, vertical: Extent): void {
    this.writeExtent(horizontal, HORIZONTAL);
    this.writeExtent(vertical, VERTICAL);
  }

  private writeExtent(extent: Extent, names: Record<keyof Extent, string>): void {
    if (isSet(extent.start)) this.$el.css(names.start, extent.start);
    if (isSet(extent.end)) this.$el.css(names.end, extent.end);
    // The edges win over a given size, whose inline style is cleared: left 10 and right 20 in a
    // parent 300 wide leave 270.
    if (isStretched(extent)) this.$el.css({ position: 'absolute', [names.size]: '' });
    else if (isSet(extent.size)) this.$el.css(names.size, extent.size);
  }

  private bindEvents(): void {
    const { view } = this;
    // The uid keeps the unbinding below to this view's own handlers, which would otherwise be
    // doubled by each rebinding.
    const namespace = `.delegateEvents${view.uid}`;
    const events: EventMap = (typeof view.events === 'function' ? view.events() : view.events) ?? {};
    this.$el.off(namespace);
    for (const [key, value] of Object.entries(events)) {
      const { name, selector } = parseEventKey(key);
      // A text names a method of the view, looked up now, so a method replaced later is not
      // noticed until the events are bound again.
      const handler: unknown = typeof value === 'string' ? Reflect.get(view, value) : value;
      if (typeof handler === 'function') this.$el.on(name + namespace, selector, handler.bind(view));
    }
  }

  private writeTransform(): void {
    const { x, y, rotation, scaleX, scaleY } = this.view;
    const transform = new Transform();
    // A missing offset counts as 0 and a missing scale as 1: x = 5 alone gives "5px, 0px", and
    // scaleX = 2 alone gives "2, 1".
    if (isSet(x) || isSet(y)) transform.translate = `${x ?? 0}px, ${y ?? 0}px`;
    if (isSet(rotation)) transform.rotate = `${rotation}deg`;
    if (isSet(scaleX) || isSet(scaleY)) transform.scale = `${scaleX ?? 1}, ${scaleY ?? 1}`;
    this.$el.css(transform.toStyles());

    if (transform.translate && !this.translated) {
      this.translated = true;
      this.$el.css('position', 'absolute');
    }
  }
}
