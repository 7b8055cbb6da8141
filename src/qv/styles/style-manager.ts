import { register } from 'qv/utils/register';

function findSheet(address: string): CSSStyleSheet | undefined {
  return [...document.styleSheets].find((sheet) => sheet.href?.includes(address));
}

function styleRules(sheet: CSSStyleSheet, filter?: string | null): CSSStyleRule[] {
  const rules = [...sheet.cssRules].filter((rule) => rule instanceof CSSStyleRule);
  return filter ? rules.filter((rule) => rule.selectorText.startsWith(filter)) : rules;
}

function selectorsOf(rule: CSSStyleRule): string[] {
  return rule.selectorText.split(',').map((selector) => selector.trim());
}

function requireText(selector: unknown, operation: string): void {
  if (typeof selector !== 'string') {
    throw new TypeError(`StyleManager.${operation}: selector parameter must be of type string.`);
  }
}

/**
 * A table from selector texts to declarations, filled from a style sheet that the page has loaded. It lets code read
 * values that designers keep in CSS. The declarations are live: changing one changes the page. With an element id, the
 * rules are copied into a sheet of the manager's own, where they apply inside that element only.
 */
export class StyleManager {
  private static defaultManager: StyleManager | undefined;

  private readonly ownElement = document.head.appendChild(document.createElement('style'));
  private readonly declarations = new Map<string, CSSStyleDeclaration>();
  private readonly prefix: string;

  /** `address` is any part of the sheet's address; `filter` keeps the rules whose selector text starts with it. */
  constructor(address?: string | null, id?: string | null, filter?: string | null) {
    this.prefix = id && !id.startsWith('#') ? `#${id} ` : (id ?? '');
    this.loadStyleDeclarations(address, filter);
  }

  static get_default(): StyleManager {
    StyleManager.defaultManager ??= new StyleManager();
    return StyleManager.defaultManager;
  }

  loadStyleDeclarations(address?: string | null, filter?: string | null): void {
    if (!address) return;
    requireText(filter ?? '', 'loadStyleDeclaration');
    const sheet = findSheet(address);
    if (!sheet) throw new Error('StyleManager.loadStyleDeclaration: stylesheetUrl not found.');
    for (const rule of styleRules(sheet, filter)) {
      for (const selector of selectorsOf(rule)) this.enter(this.prefix + selector, rule.style);
    }
  }

  /** Forgets the rules of a loaded sheet or, without an address, deletes those of the manager's own. */
  unloadStyleDeclarations(address?: string | null, filter?: string | null): void {
    requireText(filter ?? '', 'unloadStyleDeclarations');
    const sheet = address ? findSheet(address) : this.ownElement.sheet;
    if (address && !sheet) throw new Error('StyleManager.unloadStyleDeclaration: stylesheetUrl not found.');
    for (const rule of sheet ? styleRules(sheet, filter) : []) {
      for (const selector of selectorsOf(rule)) this.declarations.delete(address ? this.prefix + selector : selector);
      this.deleteOwnRule(rule);
    }
  }

  unloadAllStyleDeclarations(): void {
    this.unloadStyleDeclarations();
    this.declarations.clear();
  }

  /** For an unknown selector, a new empty rule is added to the page on every call. To only read, use `getValue`. */
  get_styleDeclaration(selector: string): CSSStyleDeclaration | null {
    requireText(selector, 'get_styleDeclaration');
    return this.declarations.get(this.prefix + selector) ?? this.addOwnRule(this.prefix + selector);
  }

  /** Appends to the selector's declaration, or enters the given one for a new selector. */
  set_styleDeclaration(selector: string, declaration: CSSStyleDeclaration | null | undefined): void {
    requireText(selector, 'set_styleDeclaration');
    if (!declaration) throw new Error('StyleManager.set_styleDeclaration: styleDeclaration must be specified.');
    const held = this.declarations.get(this.prefix + selector);
    if (held) held.cssText += declaration.cssText;
    else this.declarations.set(this.prefix + selector, declaration);
  }

  clearStyleDeclaration(selector: string): void {
    requireText(selector, 'clearStyleDeclaration');
    const rule = this.declarations.get(this.prefix + selector)?.parentRule;
    this.declarations.delete(this.prefix + selector);
    if (rule) this.deleteOwnRule(rule);
  }

  get_selectors(): string[] {
    return [...this.declarations.keys()];
  }

  /** The value that the selector's rule declares for a CSS property, if it does. */
  getValue(selector: string, property: string): string | undefined {
    return this.declarations.get(this.prefix + selector)?.getPropertyValue(property) || undefined;
  }

  /** Takes the manager's own sheet out of the page. What it has loaded stays readable. */
  destroy(): void {
    this.ownElement.remove();
  }

  private enter(selector: string, style: CSSStyleDeclaration): void {
    const target = this.declarations.get(selector) ?? (this.prefix ? this.addOwnRule(selector) : null);
    if (target) target.cssText += style.cssText;
    this.declarations.set(selector, target ?? style);
  }

  private addOwnRule(selector: string): CSSStyleDeclaration | null {
    const { sheet } = this.ownElement;
    const rule = sheet?.cssRules[sheet.insertRule(`${selector} {}`, 0)];
    return rule instanceof CSSStyleRule ? rule.style : null;
  }

  private deleteOwnRule(rule: CSSRule): void {
    const { sheet } = this.ownElement;
    if (sheet && rule.parentStyleSheet === sheet) sheet.deleteRule([...sheet.cssRules].indexOf(rule));
  }
}

register('qv.styles.StyleManager', StyleManager);
