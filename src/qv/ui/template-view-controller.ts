import { $ } from 'platform/page';
import { type InstanceMap, KORM } from 'qv/core/korm';
import type { Template } from 'qv/core/template';
import type { NavigationItem } from 'qv/ui/navigation-item';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import { memberOf } from 'qv/utils/member-of';
import { ObjectUtil } from 'qv/utils/object-util';

/** How the template's data comes from the model: by a function, as one field, or as fields under new names. */
export type TemplateModelMap<Model> = ((model: Model) => unknown) | string | Record<string, string>;

export interface TemplateViewControllerOptions<Model extends object | null = object> extends ViewControllerOptions {
  tmpl?: Template;
  navTmpl?: Template;
  /** A model given here is not observed; one that is assigned later is. So it is with `tmplModel`. */
  model?: Model;
  tmplModel?: object;
  tmplModelMap?: TemplateModelMap<Model>;
  hasKORM?: boolean;
  layoutTemplate?: boolean;
}

const MODEL_CHANGE = 'propertyChange.TemplateViewController';
const MODEL_CHANGED: Changes = { model: true };
const NAVIGATION_PARTS = ['leftContent', 'middleContent', 'rightContent'] as const;

function mapModel<Model>(model: Model, map: TemplateModelMap<Model> | undefined): unknown {
  const field = (name: string) => memberOf(model, name);
  if (!map) return model;
  if (typeof map === 'function') return map(model);
  if (typeof map === 'string') return field(map);
  return Object.fromEntries(Object.entries(map).map(([from, to]) => [to, field(from)]));
}

/**
 * A screen that is rendered from a template, and again whenever its model reports a change. Each rendering replaces
 * the whole element, so a subclass finds its parts in `initialize`. `Named` lists the objects that the markup builds.
 */
export class TemplateViewController<
  Model extends object | null = object,
  Named extends object = Record<string, unknown>,
> extends ViewController {
  tmpl?: Template;
  /** Fills the navigation item from the nodes marked `data-part-id` "leftContent", "middleContent", "rightContent". */
  navTmpl?: Template;
  /** The template gives object-building markup. */
  hasKORM: boolean;
  /** The template takes a list as a whole, instead of once for each entry. */
  layoutTemplate: boolean;

  protected _model: Model;
  protected _tmplModel?: object;

  private _tmplModelMap?: TemplateModelMap<Model>;
  private _view?: InstanceMap<Named>;
  private observed?: object | null;
  private updatingModel = false;

  constructor(options: TemplateViewControllerOptions<Model> = {}) {
    super(options);
    this.tmpl = options.tmpl;
    this.navTmpl = options.navTmpl;
    this.hasKORM = options.hasKORM ?? false;
    this.layoutTemplate = options.layoutTemplate ?? false;
    this._model = options.model ?? ({} as Model);
    this._tmplModel = options.tmplModel;
    this._tmplModelMap = options.tmplModelMap;
  }

  /** With a `navTmpl`, every read renders the item's parts anew. The item itself cannot be exchanged. */
  override get navigationItem(): NavigationItem {
    const item = super.navigationItem;
    if (!this.navTmpl) return item;
    const $parts = parseMarkup(this.navTmpl({}));
    for (const part of NAVIGATION_PARTS) {
      const $part = $parts.find(`[data-part-id="${part}"]`).first();
      if ($part.length > 0) item[part] = $part;
    }
    return item;
  }

  override set navigationItem(_ignored: NavigationItem) {}

  get model(): Model {
    return this._model;
  }

  set model(model: Model) {
    this._model = model;
    this.renderFrom(model);
  }

  /** Takes the model's place, as the template's data and as what is observed. */
  get tmplModel(): object | undefined {
    return this._tmplModel;
  }

  set tmplModel(model: object | undefined) {
    this._tmplModel = model;
    this.renderFrom(model);
  }

  get tmplModelMap(): TemplateModelMap<Model> | undefined {
    return this._tmplModelMap;
  }

  set tmplModelMap(map: TemplateModelMap<Model> | undefined) {
    this._tmplModelMap = map;
    this.render();
  }

  /** With `hasKORM`, what the last rendering built, by instance id. */
  get view(): InstanceMap<Named> | undefined {
    return this._view;
  }

  /** Runs after every call of `render`, and when the view is created. */
  initialize(): void {}

  override onCreateView(): void {
    this.renderTemplate();
    this.initialize();
  }

  override render(changed: Changes = null): void {
    if (this.updatingModel) return;
    if (hasChanged(changed, 'model')) this.renderTemplate();
    this.initialize();
  }

  /** Sets a value at a dotted path and tells the model's observers, without rendering this screen again. */
  updateModel(path: string, value: unknown): void {
    const model = this._model;
    if (!model) return;
    const oldValue = ObjectUtil.walk(path, model);
    this.updatingModel = true;
    try {
      $.observable(model).setProperty(path, value);
      // The template engine tells only the object that holds the value.
      if (path.includes('.') && value !== oldValue)
        $(model).triggerHandler('propertyChange', [{ path, value, oldValue }]);
    } finally {
      this.updatingModel = false;
    }
  }

  override destroy(): void {
    this.observe(undefined);
    super.destroy();
  }

  private renderFrom(model: object | null | undefined): void {
    this.observe(undefined);
    this.render();
    this.observe(model);
  }

  private observe(model: object | null | undefined): void {
    if (this.observed) $(this.observed).off(MODEL_CHANGE, this.onModelChange);
    this.observed = model;
    if (model) $(model).on(MODEL_CHANGE, this.onModelChange);
  }

  private renderTemplate(): void {
    if (!this.tmpl) {
      this.$el = $('<div>');
      return;
    }
    const data = this._tmplModel ?? mapModel(this._model, this._tmplModelMap);
    const markup = data === null ? '<div></div>' : this.tmpl(this.layoutTemplate ? [data] : data);
    if (this.hasKORM) {
      this._view = KORM.instantiate<Named>(markup);
      this.el = this._view.el;
    } else {
      this.$el = parseMarkup(markup);
    }
  }

  private readonly onModelChange = () => this.render(MODEL_CHANGED);
}
