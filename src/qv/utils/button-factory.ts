/*
 * Turns a type and optional settings into a jQuery element built from a template. Options given as
 * an object are checked first; the type's entry in a style table then settles classes, label and
 * spoken name, which go both into the template and onto the element as properties. The element
 * itself holds the state: a class marks it disabled, and its stored `classes` tell a later change
 * of `type` what to take off.
 */
import 'css/button.css';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { getString } from 'qv/utils/localization-string-handler';
import buttonTemplate from 'templates/qv/ui/navigation-bar/button.html';

export type FactoryButtonCallback = (this: FactoryButton, event: JQuery.ClickEvent) => unknown;

export interface FactoryButtonOptions {
  /** One of the factory's types, in any case. */
  type: string;
  label?: string;
  classes?: string;
  className?: string;
  href?: string;
  openInNew?: boolean;
  enabled?: boolean;
  callback?: FactoryButtonCallback;
  dataPartId?: string;
  /** What assistive technology calls a button that shows only an icon. */
  ariaLabel?: string;
}

/** The button's element set. It also carries the options that it was made with; assigning `type` restyles it. */
export type FactoryButton = JQuery & FactoryButtonOptions & { enable(): void; disable(): void };

interface Style {
  /** The button's classes, from those that were given. */
  classes: (given: string) => string;
  /** String keys: of the default label, and of the name of a button that has none. */
  label?: string;
  name?: string;
}

/**
 * Keys are lower-case. Only the entries that use `given` keep the caller's classes: "icon" with
 * "gear" gives "font-icon center gear", while "back" ignores them.
 */
const STYLES = new Map<string, Style>([
  ['back', { classes: () => 'back', label: 'Back' }],
  ['edit', { classes: () => 'edit', label: 'Edit' }],
  ['close', { classes: (given) => given, label: 'Close' }],
  ['done', { classes: () => 'completion', label: 'Done' }],
  ['cancel', { classes: (given) => given, label: 'Cancel' }],
  ['plus', { classes: () => 'add font-icon add-icon center', name: 'Add' }],
  ['search', { classes: () => 'search', name: 'Search' }],
  ['save', { classes: () => 'completion', label: 'Save' }],
  ['help', { classes: () => 'qv-help help font-icon help-icon center', name: 'Help' }],
  ['icon', { classes: (given) => `font-icon center ${given}`.trim() }],
]);

/**
 * The click handler tests for `state-disabled`, so that class has to stay in this list.
 */
const DISABLED_CLASSES = 'disabled state-disabled';

/** Makes the buttons that stand in navigation bars. */
export const ButtonFactory = {
  TYPE_BACK: 'back',
  TYPE_EDIT: 'edit',
  TYPE_CLOSE: 'close',
  TYPE_DONE: 'done',
  TYPE_CANCEL: 'cancel',
  TYPE_PLUS: 'plus',
  TYPE_SEARCH: 'search',
  TYPE_SAVE: 'save',
  TYPE_HELP: 'help',
  TYPE_ICON: 'icon',

  /** The callback answers clicks for as long as the button is enabled. Faulty options throw a text. */
  create(typeOrOptions: string | FactoryButtonOptions, callback?: FactoryButtonCallback): FactoryButton {
    // A bare type text skips `checked` and is not lower-cased, so "Back" throws where { type:
    // 'Back' } works.
    const options = typeof typeOrOptions === 'string' ? { type: typeOrOptions } : checked(typeOrOptions, callback);
    // The look is spread last so that the resolved classes and label replace the given ones.
    const properties = { ...options, ...lookOf(options) };
    const $el = parseMarkup(buttonTemplate(properties));
    const button = Object.assign($el, properties, {
      enable: () => void $el.removeClass(DISABLED_CLASSES).removeAttr('aria-disabled'),
      disable: () => void $el.addClass(DISABLED_CLASSES).attr('aria-disabled', 'true'),
    });
    // This has to follow the assignment above, because it takes the starting type from the button.
    makeTypeAssignable(button);

    if (options.openInNew) button.attr('target', '_blank');
    if (options.href) button.attr('href', options.href);
    if (options.enabled === false) button.disable();
    const onClick = callback ?? options.callback;
    if (typeof onClick === 'function') {
      // The class is read at each click, so enabling or disabling needs no rebinding. The
      // callback's result goes back to jQuery, where false cancels the default action and the
      // bubbling.
      button.on('click', (event) => (button.hasClass('state-disabled') ? undefined : onClick.call(button, event)));
    }
    return button;
  },
} as const;

function checked(options: FactoryButtonOptions, callback?: FactoryButtonCallback): FactoryButtonOptions {
  const requireText = (name: string, ...values: unknown[]) => {
    // Falsy values pass, so null or an empty text counts as not given.
    if (values.some((value) => value && typeof value !== 'string')) {
      throw `InvalidParameterError: Parameter '${name}' must be of type 'string'`;
    }
  };
  if (typeof options?.type !== 'string') throw "MissingParameterError: Parameter 'type' of type 'string' is required";
  requireText('label', options.label);
  requireText('classes', options.classes, options.className);
  requireText('href', options.href);
  if (options.openInNew && !options.href) {
    throw "MissingParameterError: Parameter 'href' must be defined if parameter 'openInNew' is set to true";
  }
  if (options.callback && callback) {
    throw "InvalidParameterError: Parameter 'callback' is already defined in options object";
  }
  // A copy, so the caller's object keeps its own spelling of the type.
  return { ...options, type: options.type.toLowerCase() };
}

/**
 * An empty label falls back to the default, but an empty `ariaLabel` is kept. "plus" alone is
 * named by the string for "Add"; with a label it gets no name, as its text serves.
 */
function lookOf({ type, classes = '', label, ariaLabel }: FactoryButtonOptions) {
  const style = STYLES.get(type);
  if (!style) throw "InvalidParameterError: Parameter 'type' must be a valid button type";
  return {
    classes: style.classes(classes),
    label: label || (style.label && getString(style.label)),
    ariaLabel: ariaLabel ?? (style.name && !label ? getString(style.name) : undefined),
  };
}

function makeTypeAssignable(button: FactoryButton): void {
  let { type } = button;
  Object.defineProperty(button, 'type', {
    get: () => type,
    set(newType: string) {
      // An unknown type throws here, before the button has changed. Classes and label given at
      // creation are not passed on, so the new type's defaults apply.
      const look = lookOf({ type: newType });
      button.removeClass(button.classes).addClass(look.classes);
      // Null makes jQuery remove the attribute; undefined would leave the old name in place.
      button.attr('aria-label', look.ariaLabel ?? null);
      if (look.label) button.text(look.label);
      // Stores the new classes for the next restyling to remove, hence after `removeClass` has
      // used the old ones.
      Object.assign(button, look);
      type = newType;
    },
  });
}
