import { $ } from 'platform/page';
import { type InstanceMap, KORM } from 'qv/core/korm';
import { loadTemplate, resolveTemplate, type Template, type TemplateSource, toTemplateId } from 'qv/core/template';
import { register } from 'qv/utils/register';

/** Markup sets flags as texts, and any text but the empty one counts as set. */
type Flag = boolean | string;

/** An element that is rendered anew, in its place, whenever its template, data or flags are assigned. */
export class TemplateRenderer {
  el: HTMLElement = document.createElement('div');
  /** With `hasKORM`, the objects that the last render built. */
  view?: InstanceMap;

  private _data: unknown = {};
  private _tmpl?: TemplateSource | null;
  private _layout: Flag = false;
  private _hasKORM: Flag = false;

  get data(): unknown {
    return this._data;
  }

  set data(value: unknown) {
    this._data = value;
    this.render();
  }

  get tmpl(): TemplateSource | null | undefined {
    return this._tmpl;
  }

  set tmpl(value: TemplateSource | null | undefined) {
    this._tmpl = typeof value === 'string' && !value.includes('#') ? toTemplateId(value) : value;
    this.render();
  }

  /** Renders a list once as a whole, rather than once per element. */
  get layout(): Flag {
    return this._layout;
  }

  set layout(value: Flag) {
    this._layout = value;
    this.render();
  }

  /** The template's output is object-building markup. */
  get hasKORM(): Flag {
    return this._hasKORM;
  }

  set hasKORM(value: Flag) {
    this._hasKORM = value;
    this.render();
  }

  /** Renders at once when the template is loaded, else when it arrives. */
  render(): void {
    const source = this._tmpl;
    if (this._data == null || source == null) return;
    const template = resolveTemplate(source);
    if (template) this.show(template);
    else if (typeof source === 'string') void loadTemplate(source).then(() => this.render());
  }

  private show(template: Template): void {
    const markup = template(this._layout ? [this._data] : this._data).trim();
    if (this._hasKORM) this.view = KORM.instantiate(markup);
    const el = this._hasKORM && this.view ? this.view.el : toElement(markup);
    $(this.el).replaceWith(el);
    this.el = el;
  }
}

/** The markup's element. Anything but exactly one is held by a div, so that the next render can replace all of it. */
function toElement(markup: string): HTMLElement {
  const nodes = $.parseHTML(markup);
  if (nodes.length === 1 && nodes[0] instanceof HTMLElement) return nodes[0];
  return $('<div>').append(nodes)[0];
}

register('qv.core.TemplateRenderer', TemplateRenderer);
