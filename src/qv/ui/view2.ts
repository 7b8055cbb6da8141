import { $ } from 'platform/page';
import { loadTemplate, resolveTemplate, type TemplateSource, toTemplateId } from 'qv/core/template';
import { LayoutEvent } from 'qv/events/layout-event';
import { ViewEvent } from 'qv/events/view-event';
import { ElementWriter } from 'qv/ui/element-writer';
import type { PixiView } from 'qv/ui/pixi-view';
import { type DataAttributes, DEFAULT_STATE, type EventMap } from 'qv/ui/viewClasses/elements';
import { PlacedView } from 'qv/ui/viewClasses/placed-view';
import { type Changes, isSet, type Length, ValidatingView } from 'qv/ui/viewClasses/validating-view';
import { UidUtil } from 'qv/utils/uid-util';

export interface View2Options {
  /** The tag of the element when there is no template. */
  tagName?: string;
  id?: string | null;
  dataAttributes?: DataAttributes;
  className?: string;
  classes?: string;
  tmpl?: TemplateSource;
  /** Builds the element, and so runs `initialize`, before a subclass's own fields are set. */
  tmplModel?: object | null;
  events?: EventMap | (() => EventMap);
  width?: Length;
  height?: Length;
  state?: string;
}

/** The options, with a view's own class added to those that its maker has given. */
export function withClass(options: View2Options, ownClass: string): View2Options {
  return { ...options, className: `${options.className ?? options.classes ?? ''} ${ownClass}`.trim() };
}

interface Attributes {
  id?: string | null;
  partID?: string | null;
  className?: string | null;
  dataAttributes?: DataAttributes | null;
}

/** Completed by the view's uid, since views may share a model. */
const MODEL_CHANGE = 'propertyChange.View.';

/** A property-driven view over one page element, which is built from a template or a tag name when first needed. */
export class View2 extends PlacedView {
  static readonly ViewEvent = ViewEvent;

  /** Read when the element is built. */
  tagName?: string;
  /** While true, `render` writes nothing: only the companion `pixiView` is shown. */
  pixiOnly = false;

  private writer?: ElementWriter;
  private readonly written: Attributes;
  private readonly partCache = new Map<string, JQuery>();
  private _uid?: string;
  private _events?: View2Options['events'] | null;
  private _state: string;
  private _lastState: string;
  private lastStateWaiting = false;
  private _tmpl?: TemplateSource | null;
  private _tmplModel?: object | null;

  constructor(options: View2Options = {}) {
    super(options.width, options.height);
    const { id = null, dataAttributes } = options;
    this.written = { id, partID: null, className: options.className ?? options.classes, dataAttributes };
    this.tagName = options.tagName;
    this._tmpl = options.tmpl;
    this._state = this._lastState = options.state ?? DEFAULT_STATE;
    if (options.events) this.events = options.events;
    if (options.tmplModel) this.tmplModel = options.tmplModel;
  }

  get uid(): string {
    this._uid ??= UidUtil.generateUID();
    return this._uid;
  }

  get el(): HTMLElement {
    const element = this.$el[0];
    this._handleAttachView();
    return element;
  }

  /** Adopts an element: it takes the old one's place, and the view initializes and renders again. */
  set el(element: HTMLElement) {
    if (element === this.writer?.$el[0]) return;
    this.$el = $(element);
    this._initViewContinuation();
  }

  override get $el(): JQuery {
    return this.elementWriter.$el;
  }

  /** Only swaps the element; nothing is initialized or rendered. */
  override set $el($element: JQuery) {
    if (this.writer && !this.writer.$el.is($element)) this.writer.$el.replaceWith($element);
    this.writer = new ElementWriter(this, $element);
    this.partCache.clear();
  }

  get tmpl(): TemplateSource | null | undefined {
    return this._tmpl;
  }

  set tmpl(value: TemplateSource | null | undefined) {
    if (value === this._tmpl) return;
    this._tmpl = value;
    this._initView();
  }

  /** Every assignment, and every observable change of the model, rebuilds the element. */
  get tmplModel(): object | null | undefined {
    return this._tmplModel;
  }

  set tmplModel(model: object | null | undefined) {
    this.unwatchModel();
    this._tmplModel = model;
    if (model) $([model]).on(MODEL_CHANGE + this.uid, () => this._tmplModelChangeHandler());
    this._initView();
  }

  get id(): Attributes['id'] {
    return this.written.id;
  }

  set id(value: Attributes['id']) {
    this.change(this.written, 'id', value);
  }

  /** Written as the attribute "data-part-id". */
  get partID(): Attributes['partID'] {
    return this.written.partID;
  }

  set partID(value: Attributes['partID']) {
    this.change(this.written, 'partID', value);
  }

  get className(): Attributes['className'] {
    return this.written.className;
  }

  set className(value: Attributes['className']) {
    this.change(this.written, 'className', value);
  }

  get classes(): Attributes['className'] {
    return this.className;
  }

  set classes(value: Attributes['className']) {
    this.className = value;
  }

  get dataAttributes(): Attributes['dataAttributes'] {
    return this.written.dataAttributes;
  }

  set dataAttributes(value: Attributes['dataAttributes']) {
    this.change(this.written, 'dataAttributes', value);
  }

  /** Bound at the next render, with the view as the handlers' receiver. */
  get events(): View2Options['events'] | null {
    return this._events;
  }

  set events(value: View2Options['events'] | null) {
    this._events = value ?? null;
    this.invalidateProperty('events');
  }

  /** Shown as the class "state-…"; the state that was shown before it becomes "last-state-…". */
  get state(): string {
    return this._state;
  }

  set state(value: string) {
    if (value === this._state) return;
    if (!this.lastStateWaiting) this.lastState = this._state;
    this._state = value;
    this.invalidateProperty('state');
  }

  get lastState(): string {
    return this._lastState;
  }

  set lastState(value: string) {
    this._lastState = value;
    this.lastStateWaiting = true;
    this.invalidateProperty('lastState');
  }

  /** Runs each time an element has been built or adopted, before that element's first validation. */
  initialize(): void {}

  render(changes: Changes): void {
    this.lastStateWaiting = false;
    if (!this.pixiOnly) this.elementWriter.writeProperties(changes);
  }

  /** Measures the element as it would be without a width and height of its own. */
  measure(): void {
    const { $el } = this;
    const { width, height } = $el[0].style;
    $el.css({ width: '', height: '' });
    this.measuredWidth = $el.outerWidth() ?? 0;
    this.measuredHeight = $el.outerHeight() ?? 0;
    $el.css({ width, height });
  }

  position(): void {
    this.elementWriter.writeBox(this.horizontal, this.vertical);
    this.positionInvalid = false;
  }

  override invalidateLayout(): void {
    super.invalidateLayout();
    this.trigger(LayoutEvent.LAYOUT_INVALIDATED);
  }

  /** The descendants with that "data-part-id". The answer, even an empty one, stands until the element is rebuilt. */
  getPart(partID: string): JQuery {
    const part = this.partCache.get(partID) ?? this.$el.find(`[data-part-id="${CSS.escape(partID)}"]`);
    this.partCache.set(partID, part);
    return part;
  }

  /** A scene-graph view has an element only in standalone mode. */
  addChild(child: View2 | PixiView): void {
    const element = child instanceof ValidatingView && child.el;
    if (element) this.$el.append(element);
  }

  removeChild(child: View2 | PixiView): void {
    if (child instanceof ValidatingView) child.$el?.remove();
  }

  removeChildren(): void {
    this.$el.empty();
  }

  /** Leaves the element in the page, and the children and the companion alive. */
  override destroy(): this {
    super.destroy();
    this.writer?.$el.off();
    this.unwatchModel();
    this.resignFocus(null, true);
    return this;
  }

  protected get hasElement(): boolean {
    return this.writer !== undefined;
  }

  /** Runs on every read of `el`. */
  protected _handleAttachView(): void {}

  /** Assigns null and then the value, so that a setter that only reacts to changes runs. */
  protected _forceProperty(name: string, value: unknown): void {
    Reflect.set(this, name, null);
    Reflect.set(this, name, value);
  }

  protected _tmplModelChangeHandler(): void {
    this._initView();
  }

  protected _initView(): void {
    const source = this._tmpl;
    const template = source ? resolveTemplate(source) : undefined;
    if (typeof source === 'string' && !template) {
      this.awaitTemplate(source);
      return;
    }
    const [element] = template ? $($.parseHTML(template(this._tmplModel ?? {}))).filter('*') : [];
    this.$el = $(element instanceof HTMLElement ? element : document.createElement(this.tagName ?? 'div'));
    this._initViewContinuation();
  }

  protected _initViewContinuation(): void {
    if (isSet(this.id)) this.$el.attr('id', this.id);
    this.initialize();
    this.invalidateProperty();
    this.invalidateSize();
    this.invalidateLayout();
    this.invalidatePosition();
  }

  protected override _validate(): void {
    // Building invalidates everything, which would be lost if it happened in the middle of `render`.
    if (!this.writer && !this.pixiOnly && this.isInvalid) this._initView();
    super._validate();
  }

  protected override validateProperties(changes: Changes): void {
    const { writer } = this;
    super.validateProperties(changes);
    // A subclass's `render` has rebuilt the element, which still lacks the classes and handlers of the old one.
    if (writer !== this.writer && !this.pixiOnly) this.elementWriter.writeProperties(null);
  }

  private get elementWriter(): ElementWriter {
    if (!this.writer) this._initView();
    this.writer ??= new ElementWriter(this, $('<div>'));
    return this.writer;
  }

  /** An empty element stands in until the template arrives, and for good if it never does. */
  private awaitTemplate(name: string): void {
    const id = toTemplateId(name);
    this._tmpl = id;
    this.$el = $('<div>');
    const { writer } = this;
    loadTemplate(id).then(
      () => {
        if (this.writer === writer) this._initView();
      },
      (error: unknown) => console.warn(`The template ${id} could not be loaded.`, error),
    );
  }

  private unwatchModel(): void {
    if (this._tmplModel) $([this._tmplModel]).off(MODEL_CHANGE + this.uid);
  }
}
