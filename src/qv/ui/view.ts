import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { loadTemplate, resolveTemplate, type Template, type TemplateSource, toTemplateId } from 'qv/core/template';
import { Component } from 'qv/ui/viewClasses/component';
import {
  ClassGroup,
  DataAttributeGroup,
  type DataAttributes,
  DEFAULT_STATE,
  type EventMap,
  parseEventKey,
  parseMarkup,
  replaceElement,
  stateClasses,
} from 'qv/ui/viewClasses/elements';
import { type Changes, hasChanged, type Length } from 'qv/ui/viewClasses/validating-view';
import { register } from 'qv/utils/register';
import { UidUtil } from 'qv/utils/uid-util';

export interface ViewOptions {
  tagName?: string;
  tmpl?: TemplateSource;
  tmplModel?: object;
  id?: string;
  events?: EventMap | (() => EventMap);
  className?: string;
  classes?: string;
  state?: string;
}

type Geometry = Partial<Record<'width' | 'height' | 'left' | 'right' | 'top' | 'bottom', Length | null>>;

const MODEL_CHANGE = 'propertyChange.View';
const AXES = [
  { start: 'left', end: 'right', size: 'width' },
  { start: 'top', end: 'bottom', size: 'height' },
] as const;

/**
 * A part of a screen: one element, made from a template, whose property changes reach the page once per frame
 * (render, measure, layout). The constructor already runs `initialize` and those three steps.
 * Its events are the page library's: `view.on(View.ViewEvent.SIZE_CHANGE, ...)`.
 */
export class View extends Component {
  static readonly ViewEvent = { SIZE_CHANGE: 'sizeChange', PROPERTY_CHANGE: 'propertyChange' } as const;

  readonly uid = UidUtil.generateUID();
  readonly tagName: string;

  declare protected _$el: JQuery;
  protected _tmpl?: TemplateSource;
  protected _tmplModel?: object;

  private _id?: string;
  private _className?: string;
  private _dataAttributes?: DataAttributes;
  private _events?: ViewOptions['events'];
  private readonly explicit: Geometry = {};
  private readonly ownClasses = new ClassGroup();
  private readonly stateClasses = new ClassGroup();
  private readonly ownData = new DataAttributeGroup();
  private readonly recreate = () => this._create();

  constructor(options: ViewOptions = {}) {
    super(View.ViewEvent.SIZE_CHANGE);
    this.tagName = options.tagName ?? 'div';
    this._tmpl = options.tmpl;
    this._id = options.id;
    this.observe(options.tmplModel);
    if (options.events) this.events = options.events;
    const className = options.className ?? options.classes;
    if (className) this.className = className;
    this.state = options.state ?? DEFAULT_STATE;
    this._create();
  }

  get el(): HTMLElement {
    return this._$el[0];
  }

  set el(element: HTMLElement) {
    this.$el = $(element);
  }

  /** A new element takes the old one's place in the page. */
  get $el(): JQuery {
    return this._$el;
  }

  set $el($el: JQuery) {
    if ($el[0] === this._$el?.[0]) return;
    replaceElement(this._$el, $el);
    this._$el = $el;
  }

  get id(): string | undefined {
    return this._id;
  }

  set id(id: string | undefined) {
    if (id === this._id) return;
    this._id = id;
    this.invalidateProperty('id');
  }

  get className(): string | undefined {
    return this._className;
  }

  set className(className: string | undefined) {
    if (className === this._className) return;
    this._className = className;
    this.invalidateProperty('className');
  }

  get classes(): string | undefined {
    return this.className;
  }

  set classes(classes: string | undefined) {
    this.className = classes;
  }

  get dataAttributes(): DataAttributes | undefined {
    return this._dataAttributes;
  }

  set dataAttributes(attributes: DataAttributes | undefined) {
    if (attributes === this._dataAttributes) return;
    this._dataAttributes = attributes;
    this.invalidateProperty('dataAttributes');
  }

  /** Once bound, the map is all that the element answers: handlers bound on it in other ways are removed. */
  get events(): ViewOptions['events'] {
    return this._events;
  }

  set events(events: ViewOptions['events']) {
    this._events = events;
    this.invalidateProperty('events');
  }

  /** A template, the selector of one in the page, or the id of one to load. Assigning makes the element anew. */
  get tmpl(): TemplateSource | undefined {
    return this._tmpl;
  }

  set tmpl(tmpl: TemplateSource | undefined) {
    if (tmpl === this._tmpl) return;
    this._tmpl = tmpl;
    this._create();
  }

  /** The template's data, in place of the view itself. The element is made anew whenever the model reports a change. */
  get tmplModel(): object | undefined {
    return this._tmplModel;
  }

  set tmplModel(model: object | undefined) {
    this.observe(model);
    this._create();
  }

  /** The sizes and anchors read as they were assigned, or else as the element has them. */
  get width(): Length {
    return this.explicit.width ?? this._$el?.width() ?? 0;
  }

  set width(width: Length | null | undefined) {
    this.setGeometry({ width });
  }

  get height(): Length {
    return this.explicit.height ?? this._$el?.height() ?? 0;
  }

  set height(height: Length | null | undefined) {
    this.setGeometry({ height });
  }

  get left(): Length {
    return this.explicit.left ?? this.offsetPosition('left');
  }

  set left(left: Length | null | undefined) {
    this.setGeometry({ left });
  }

  get right(): Length {
    return this.explicit.right ?? this.offsetPosition('left') + pixels(this.width, this._$el?.width());
  }

  set right(right: Length | null | undefined) {
    this.setGeometry({ right });
  }

  get top(): Length {
    return this.explicit.top ?? this.offsetPosition('top');
  }

  set top(top: Length | null | undefined) {
    this.setGeometry({ top });
  }

  get bottom(): Length {
    return this.explicit.bottom ?? this.offsetPosition('top') + pixels(this.height, this._$el?.height());
  }

  set bottom(bottom: Length | null | undefined) {
    this.setGeometry({ bottom });
  }

  /** Runs for each element that is made, before its first render: find parts and bind handlers here. */
  initialize(): void {}

  /** Overrides call this first and then draw their own properties; see `hasChanged`. */
  render(changed: Changes = null): void {
    const $el = this._$el;
    if (changed ? changed.id : this._id) $el.attr('id', this._id ?? null);
    if (hasChanged(changed, 'className')) this.ownClasses.apply($el, this.className);
    if (hasChanged(changed, 'dataAttributes')) this.ownData.apply($el, this._dataAttributes);
    if (hasChanged(changed, 'state', 'lastState'))
      this.stateClasses.apply($el, stateClasses(this.state, this.lastState));
    if (changed ? changed.events : this._events) this.bindEventMap();
  }

  measure(): void {
    this._measuredWidth = this._$el.width() ?? 0;
    this._measuredHeight = this._$el.height() ?? 0;
  }

  layout(): void {
    for (const { start, end, size } of AXES) {
      const stretched = this.explicit[start] != null && this.explicit[end] != null;
      if (stretched) this._$el.css('position', 'absolute');
      for (const name of stretched ? [start, end] : [size, start, end]) {
        const value = this.explicit[name];
        if (value != null) this._$el.css(name, typeof value === 'number' ? `${value}px` : value);
      }
    }
  }

  /** Frees the element's handlers. Taking the element out of the page is up to the owner. */
  destroy(): void {
    this.cancelValidation();
    this._$el.off();
  }

  /** Runs a setter even though it ignores the value that it already has. */
  _forceProperty<Name extends keyof this>(name: Name, value: this[Name]): void {
    Reflect.set(this, name, null);
    this[name] = value;
  }

  /** Makes the element. A template that has to be loaded first leaves an empty placeholder until it arrives. */
  protected _create(): void {
    const source = this._tmpl;
    if (!source) {
      this.adopt($(document.createElement(this.tagName)));
    } else if (typeof source === 'string' && !source.includes('#')) {
      this.createWhenLoaded(toTemplateId(source));
    } else {
      const template = resolveTemplate(source);
      if (!template) throw new Error(`View: The page has no template ${source}.`);
      this.createFrom(template);
    }
  }

  private async createWhenLoaded(id: string): Promise<void> {
    const $placeholder = $('<div>');
    this._tmpl = id;
    this.$el = $placeholder;
    const template = await loadTemplate(id);
    // The element may have been made again in the meantime.
    if (this._$el === $placeholder) this.createFrom(template);
  }

  private createFrom(template: Template): void {
    this.adopt(parseMarkup(template(this._tmplModel ?? this)));
  }

  private adopt($el: JQuery): void {
    this.$el = $el;
    this.initialize();
    this.validateAll();
  }

  private observe(model: object | undefined): void {
    if (this._tmplModel) $(this._tmplModel).off(MODEL_CHANGE, this.recreate);
    this._tmplModel = model;
    if (model) $(model).on(MODEL_CHANGE, this.recreate);
  }

  private setGeometry(geometry: Geometry): void {
    setProperties(this.explicit, geometry);
    this.invalidateLayout();
  }

  private offsetPosition(edge: 'left' | 'top'): number {
    return this._$el?.position()?.[edge] ?? 0;
  }

  private bindEventMap(): void {
    const events = typeof this._events === 'function' ? this._events() : this._events;
    this._$el.off();
    for (const [key, handler] of Object.entries(events ?? {})) {
      const { name, selector } = parseEventKey(key);
      const method: unknown = typeof handler === 'string' ? Reflect.get(this, handler) : handler;
      if (typeof method !== 'function') throw new Error(`View: No method "${handler}" to handle "${key}".`);
      this._$el.on(name, selector, method.bind(this));
    }
  }
}

/** A CSS length is taken as what the element made of it. */
function pixels(length: Length, actual = 0): number {
  return typeof length === 'number' ? length : actual;
}

register('qv.ui.View', View);
