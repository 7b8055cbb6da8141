import { $ } from 'platform/page';
import type { Template } from 'qv/core/template';
import { NavigationItem } from 'qv/ui/navigation-item';
import { parseEventKey, parseMarkup } from 'qv/ui/viewClasses/elements';
import { UidUtil } from 'qv/utils/uid-util';
import backButtonTemplate from 'templates/qv/ui/navigation-bar/back-button.html';

/** From "tap" or "tap .selector" to a handler. */
export type NavigationItemEvents = Record<string, (event: JQuery.TriggeredEvent) => unknown>;

export interface TemplateNavigationItemOptions {
  tmpl: Template;
  tmplModel?: object;
  events?: NavigationItemEvents;
  /** The receiver of the handlers; the item itself by default. */
  eventContext?: object;
}

/** A template places a standard back button with `{{:~backButton()}}`, or `{{:~backButton(#data)}}` for a `label`. */
const HELPERS = { backButton: (model: object = {}) => backButtonTemplate(model) };

/**
 * A navigation item whose parts are the nodes of class "leftContent", "middleContent" and "rightContent" below the
 * root of a template. Its handlers work once a bar has taken it.
 */
export class TemplateNavigationItem extends NavigationItem {
  tmpl: Template;
  eventContext: object;

  private readonly namespace = `.delegateEvents${UidUtil.generateUID()}`;
  private _tmplModel?: object;
  private _events?: NavigationItemEvents;
  private attached = false;
  /** The bar's holders on which the handlers are bound. */
  private $holders = $();

  constructor(options: TemplateNavigationItemOptions) {
    super();
    if (!options?.tmpl) throw 'Missing option: tmpl';
    this.tmpl = options.tmpl;
    this._tmplModel = options.tmplModel;
    this.eventContext = options.eventContext ?? this;
    this._events = options.events;
    this.render();
  }

  get tmplModel(): object {
    return this._tmplModel ?? {};
  }

  set tmplModel(model: object | undefined) {
    this._tmplModel = model;
    this.render();
  }

  get events(): NavigationItemEvents | undefined {
    return this._events;
  }

  set events(events: NavigationItemEvents | undefined) {
    this._events = events;
    if (this.attached) this.delegateEvents();
  }

  /** A part that the template lacks stays as it was. A middle part without elements in it becomes the title. */
  render(): void {
    const $root = parseMarkup(this.tmpl(this.tmplModel, HELPERS));
    const [$left, $right, $middle] = ['.leftContent', '.rightContent', '.middleContent'].map((part) =>
      $root.find(part),
    );
    if ($left.length > 0) this.leftContent = $left;
    if ($right.length > 0) this.rightContent = $right;
    if ($middle.length > 0) this.middleContent = $middle.children().length > 0 ? $middle : $middle.text().trim();
    if (this.attached) this.delegateEvents();
  }

  override onItemAttach(): void {
    this.attached = true;
    this.delegateEvents();
  }

  /** Binds the handlers on the bar's holders of the parts, in place of those bound before. */
  delegateEvents(events = this._events): void {
    this.$holders.off(this.namespace);
    this.$holders = this.elementsOf('leftContent')
      .add(this.elementsOf('rightContent'))
      .add(this.elementsOf('middleContent'))
      .parent();
    for (const [key, handler] of Object.entries(events ?? {})) {
      const { name, selector } = parseEventKey(key);
      this.$holders.on(name + this.namespace, selector, (event) => handler.call(this.eventContext, event));
    }
  }

  undelegateEvents(events = this._events): void {
    for (const { name, selector } of Object.keys(events ?? {}).map(parseEventKey)) {
      this.$holders.off(name + this.namespace, selector);
    }
  }
}
