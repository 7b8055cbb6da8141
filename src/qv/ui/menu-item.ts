import { IEventSource } from 'qv/core/i-event-source';
import type { TemplateSource } from 'qv/core/template';
import { type ElementSource, isElementSet } from 'qv/ui/viewClasses/elements';
import { register } from 'qv/utils/register';

export interface MenuItemOptions {
  label?: string | ElementSource;
  icon?: string;
  classes?: string;
  action?: () => unknown;
}

type Announced = Omit<MenuItemOptions, 'classes'> & { detailLabel?: unknown };

/** The record of one tab or menu entry. A change of its label, badge, icon or action raises "menu_item_updated". */
export class MenuItem extends IEventSource {
  static readonly EVENT_ITEM_UPDATED = 'menu_item_updated';

  contentTmpl?: TemplateSource;
  data?: unknown;

  private readonly announced: Announced = {};
  private _classes?: string;
  private _id?: string;

  constructor({ label, icon, classes, action }: MenuItemOptions = {}) {
    super();
    if (label) this.label = label;
    if (icon) this.icon = icon;
    if (classes) this.classes = classes;
    if (action) this.action = action;
  }

  get label(): Announced['label'] {
    return this.announced.label;
  }

  set label(label: string | ElementSource) {
    if (typeof label !== 'string' && !(label instanceof Element) && !isElementSet(label)) {
      throw new TypeError('MenuItem.label: Must be a string, an Element or a wrapped element set.');
    }
    this.update('label', label);
  }

  /** A tab shows it as a badge. */
  get detailLabel(): unknown {
    return this.announced.detailLabel;
  }

  set detailLabel(detailLabel: unknown) {
    this.update('detailLabel', detailLabel);
  }

  get icon(): string | undefined {
    return this.announced.icon;
  }

  set icon(icon: string) {
    if (typeof icon !== 'string') throw new TypeError('MenuItem.icon: Must be a string.');
    this.update('icon', icon);
  }

  get action(): Announced['action'] {
    return this.announced.action;
  }

  set action(action: () => unknown) {
    if (typeof action !== 'function') throw new Error('MenuItem.action: Must be a function.');
    this.update('action', action);
  }

  get classes(): string | undefined {
    return this._classes;
  }

  set classes(classes: string) {
    if (typeof classes !== 'string') throw 'MenuItem.classes: Must be a string.';
    this._classes = classes;
  }

  get id(): string | undefined {
    return this._id;
  }

  set id(id: string) {
    if (typeof id !== 'string') throw 'MenuItem.id: Must be a string.';
    this._id = id;
  }

  private update<Name extends keyof Announced>(name: Name, value: Announced[Name]): void {
    if (value === this.announced[name]) return;
    this.announced[name] = value;
    this.trigger(MenuItem.EVENT_ITEM_UPDATED);
  }
}

register('qv.ui.MenuItem', MenuItem);
