import { IEventSource } from 'qv/core/i-event-source';

/** A control that is no view: it owns one element, writes to it at once, and needs no tearing down. */
export abstract class PlainControl extends IEventSource {
  constructor(public $el: JQuery) {
    super();
  }

  get el(): HTMLElement {
    return this.$el[0];
  }

  get id(): string | undefined {
    return this.$el.attr('id');
  }

  set id(id: string | null | undefined) {
    this.$el.attr('id', id ?? null);
  }

  /** Reads as the element's whole class attribute; assigning adds to it. */
  get classes(): string {
    return this.el.className;
  }

  set classes(classes: string | null | undefined) {
    this.$el.addClass(classes ?? '');
  }

  /** Puts a new element in the place of the present one. */
  protected replaceElement($el: JQuery): void {
    this.$el.replaceWith($el);
    this.$el = $el;
  }
}
