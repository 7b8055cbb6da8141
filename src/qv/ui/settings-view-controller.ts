import { $ } from 'platform/page';
import { loadModule } from 'qv/core/load-module';
import { ensureRecord, joinPath, type ModelRecord, readPath, splitPath } from 'qv/data/settings/model-path';
import { SpecifierType, withSpecifierTypes } from 'qv/data/settings/specifier-type';
import type { PropertyChangeEvent } from 'qv/events/property-change-event';
import { getParentNavController } from 'qv/server/common/utilities/get-parent-nav-controller';
import { Popover } from 'qv/ui/popover';
import { Scroller } from 'qv/ui/scroller';
import { type AllNoneLabels, createAllNoneBar } from 'qv/ui/settingsViewClasses/all-none-bar';
import { TYPE_ITEM_VIEW, TYPE_PARALLEL_CHILD } from 'qv/ui/settingsViewClasses/form-rows';
import { type FormOwner, SettingsForm } from 'qv/ui/settingsViewClasses/settings-form';
import { indexSpecifiers, type Specifier } from 'qv/ui/settingsViewClasses/specifier';
import { TemplateViewController, type TemplateViewControllerOptions } from 'qv/ui/template-view-controller';
import type { ViewController } from 'qv/ui/view-controller';
import type { RequestedSize } from 'qv/ui/viewClasses/size-limits';
import { getString } from 'qv/utils/localization-string-handler';
import { memberOf } from 'qv/utils/member-of';
import { ObjectUtil } from 'qv/utils/object-util';
import { StringUtil } from 'qv/utils/string-util';
import { UidUtil } from 'qv/utils/uid-util';

export type { Specifier };

export interface SettingsViewControllerOptions<Model extends object = ModelRecord>
  extends TemplateViewControllerOptions<Model> {
  groups?: Specifier[];
  /** Adds a bar whose buttons call `allButtonTouchUpInside` and `noneButtonTouchUpInside`. */
  allNoneButtonsTabBar?: AllNoneLabels | boolean;
  headersHidden?: boolean;
}

/** The argument of the screen's two change events. */
export interface SettingChange {
  path: string;
  specifier: Specifier;
  value: unknown;
  oldValue: unknown;
}

type ScreenClass = new (...args: unknown[]) => ViewController;

const CHILD_CLASSES = 'inner-column single';
const CHILD_DISMISS = 'dismiss.SettingsViewController';

const TemplateScreen = withSpecifierTypes(TemplateViewController);

/**
 * A form that is described by specifiers and kept in step with a plain model: what the user enters is written at once,
 * and observable changes of the model (`$.observable(model).setProperty`) are shown. Rows carry their item's key as
 * `data-part-id`, and fields that key followed by "_input". With a template, the form goes into its part "holder".
 */
export class SettingsViewController<Model extends object = ModelRecord> extends TemplateScreen<Model> {
  static readonly TYPE_PARALLEL_CHILD = TYPE_PARALLEL_CHILD;
  static readonly TYPE_ITEM_VIEW = TYPE_ITEM_VIEW;

  /** An item's value has changed, other than by typing. Raised with a `SettingChange`. */
  static readonly EVENT_MODEL_PROPERTY_CHANGE = 'settingsViewController.propertyChange';
  /** An item's value has changed by typing. An owner that derives something from the model needs both events. */
  static readonly EVENT_MODEL_INPUT = 'settingInput';

  allNoneButtonsTabBar?: AllNoneLabels | boolean;
  headersHidden: boolean;
  /** The screen leaves its stack as soon as a single choice is made. */
  isChild = false;
  /** Absent when the template has a holder. */
  scroller?: Scroller;

  protected form?: SettingsForm;

  /** Lets several screens listen to one model. */
  private readonly namespace = `.${UidUtil.generateUID()}`;
  private _groups: Specifier[];
  private index = new Map<string, Specifier>();
  private observedRecords: object[] = [];
  private isCreated = false;
  /** The path that is being written from a field. */
  private changingPath?: string;
  private $allNoneBar?: JQuery;

  constructor(options: SettingsViewControllerOptions<Model> = {}) {
    super(options);
    this._groups = options.groups ?? [];
    this.allNoneButtonsTabBar = options.allNoneButtonsTabBar;
    this.headersHidden = options.headersHidden ?? false;
  }

  /** Assigning refreshes every row, and raises a change event for each. */
  override get model(): Model {
    return this._model;
  }

  override set model(model: Model) {
    this._model = model;
    if (!this.form) return;
    this._setModelEvents(true);
    for (const path of this.index.keys()) this._modelPropertyChangeHandler(path, readPath(model, path));
  }

  get sanitizedModel(): Record<string, unknown> {
    return ObjectUtil.sanitize(this._model);
  }

  /** Assigning builds the form again, if there is a view. */
  get groups(): Specifier[] {
    return this._groups;
  }

  set groups(groups: Specifier[]) {
    this._groups = groups;
    if (this.isCreated) this.initialize();
  }

  allButtonTouchUpInside(): void {}

  noneButtonTouchUpInside(): void {}

  override onCreateView(): void {
    this.isCreated = true;
    super.onCreateView();
  }

  /** Builds the form from `groups`, in place of the one before. */
  override initialize(): void {
    if (!this.isCreated) return;
    this.discardForm();
    this.index = indexSpecifiers(this._groups);
    this._setModelEvents(true);
    this.form = new SettingsForm(this._groups, this.headersHidden, this.asFormOwner());

    const $el = this.$el.addClass('settings-view-controller');
    const $holder = $el.find('[data-part-id="holder"]').first();
    if ($holder.length > 0) {
      $holder.empty().append(this.form.$el);
    } else {
      this.scroller = new Scroller();
      this.scroller.scrollContents = this.form.$el;
      $el.empty().append(this.scroller.el);
    }
    if (this.allNoneButtonsTabBar) this.$allNoneBar = this.createBar().appendTo($el);
    if ($el[0].isConnected) this.requestLayout();
  }

  override onDestroyView(): void {
    this.isCreated = false;
    this.discardForm();
    super.onDestroyView();
  }

  /** A popover that wraps the screen takes the form's own size. */
  override measure(width: RequestedSize = '100%', height: RequestedSize = '100%'): void {
    const $form = this.form?.$el;
    super.measure(width, height);
    if (!$form || !this.scroller) return;
    if (width === 'auto') this.recordWidth(width, $form.outerWidth() ?? 0);
    if (height === 'auto') this.recordHeight(height, ($form.outerHeight() ?? 0) + this.barHeight);
  }

  override layout(): void {
    super.layout();
    this.scroller?.$el.css('height', `calc(100% - ${this.barHeight}px)`);
    this.scroller?.layout();
    this.form?.layout();
  }

  /** Writes the model observably. Every record on the way must exist. */
  protected _setSpecifierValue(path: string, value: unknown): void {
    const { owners, field } = splitPath(path);
    const owner = owners.reduce<unknown>((record, name) => {
      const next = memberOf(record, name);
      if (next == null) throw new Error(`Uninitialized model path: ${path} at ${name}`);
      return next;
    }, this._model);
    $.observable(owner).setProperty(field, value);
  }

  private get barHeight(): number {
    return this.$allNoneBar?.outerHeight() ?? 0;
  }

  private createBar(): JQuery {
    const labels: AllNoneLabels = typeof this.allNoneButtonsTabBar === 'object' ? this.allNoneButtonsTabBar : {};
    const { allLabel = getString('All'), noneLabel = getString('None') } = labels;
    return createAllNoneBar(
      { allLabel, noneLabel },
      () => this.allButtonTouchUpInside(),
      () => this.noneButtonTouchUpInside(),
    );
  }

  private discardForm(): void {
    this._setModelEvents(false);
    this.form?.destroy();
    this.scroller?.destroy();
    this.$allNoneBar?.remove();
    this.form = this.scroller = this.$allNoneBar = undefined;
  }

  private asFormOwner(): FormOwner {
    return {
      currentModel: () => this._model,
      resized: () => this.requestLayout(),
      actionsFor: (specifier, path) => ({
        read: (from = specifier.key && path) => (from ? readPath(this._model, from) : undefined),
        write: (value) => this._setSpecifierValue(path, value),
        writeTyped: (value) => this.writeTyped(path, value),
        press: () => this.trigger('button', specifier.key),
        openChild: () => this.openChild(specifier, path),
        openChoices: () => this.openChoices(specifier, path),
        open: (screen) => this.push(screen),
        chosen: () => this.leaveIfChild(),
      }),
    };
  }

  private writeTyped(path: string, value: unknown): void {
    this.changingPath = path;
    try {
      this._setSpecifierValue(path, value);
    } finally {
      this.changingPath = undefined;
    }
  }

  /** A change is announced on the record that holds the value, so each such record is listened to, and made if missing. */
  private _setModelEvents(isOn: boolean): void {
    $(this.observedRecords).off(this.namespace);
    this.observedRecords = [];
    if (!isOn) return;
    const bases = new Set(['']);
    for (const path of this.index.keys()) {
      if (path.startsWith('.')) throw new Error(`Invalid groups configuration at ${path}`);
      bases.add(splitPath(path).owners.join('.'));
    }
    for (const base of bases) {
      const record = ensureRecord(this._model, base ? base.split('.') : []);
      this.observedRecords.push(record);
      $([record]).on(`propertyChange${this.namespace}`, (_event, { path, value, oldValue }: PropertyChangeEvent) => {
        this._modelPropertyChangeHandler(joinPath(base, path), value, oldValue);
      });
    }
  }

  private _modelPropertyChangeHandler(path: string, value: unknown, oldValue?: unknown): void {
    this.form?.applyConditions();
    const specifier = this.index.get(path);
    if (!specifier) return;
    const change: SettingChange = { path, specifier, value, oldValue };
    if (path === this.changingPath) {
      this.trigger(SettingsViewController.EVENT_MODEL_INPUT, change);
      return;
    }
    this.form?.show(path, StringUtil.sanitize(value));
    this.trigger(SettingsViewController.EVENT_MODEL_PROPERTY_CHANGE, change);
  }

  private openChoices({ type, title, titles, values, readonly }: Specifier, path: string): void {
    const groups = [{ type: SpecifierType.TYPE_GROUP, items: [{ key: path, type, titles, values, readonly }] }];
    const child = new SettingsViewController({ title, groups, model: this._model, classes: CHILD_CLASSES });
    child.isChild = type === SpecifierType.TYPE_RADIO;
    this.push(child);
  }

  private leaveIfChild(): void {
    if (!this.isChild) return;
    // A second tap during the slide must not pop the parent too.
    this.isChild = false;
    getParentNavController(this)?.popViewController();
  }

  private openChild(specifier: Specifier, path: string): void {
    const { key, title, groups, viewController, args = [] } = specifier;
    if (groups) {
      const model = ensureRecord(this._model, key ? path.split('.') : []);
      const classes = `${specifier.classes ?? specifier.className ?? ''} ${CHILD_CLASSES}`.trim();
      this.showChild(new SettingsViewController({ title, groups, model, classes }), specifier);
    } else if (typeof viewController === 'string') {
      void loadModule(viewController).then((Screen) => this.push(new (Screen as ScreenClass)(...args)));
    } else if (typeof viewController === 'function') {
      this.push(Reflect.apply(viewController, undefined, args));
    } else if (viewController) {
      this.showChild(viewController, specifier);
    } else {
      this.trigger('child', key);
    }
  }

  private showChild(child: ViewController, { modalTransitionStyle, modalPresentationStyle }: Specifier): void {
    if (modalTransitionStyle) {
      this.presentViewController(child);
    } else if (modalPresentationStyle) {
      const popover = new Popover();
      popover.modal = true;
      popover.content = child;
      child.off(CHILD_DISMISS).on(CHILD_DISMISS, () => popover.dismiss());
      popover.show();
    } else {
      this.push(child);
    }
  }

  private push(screen: ViewController): void {
    const navigation = getParentNavController(this);
    if (!navigation) throw new Error('No navigation controller found!');
    navigation.pushViewController(screen);
  }
}
