/*
 * Shows two contents side by side, each in a column that takes plain elements, a view or a whole
 * screen. The content setters all lead to fill, which records the elements per side, and the
 * controller too when the content is one. Attaching, measuring, layout and destruction are passed
 * on to those controllers, while other contents are only placed in the page. The layout rule and
 * the fixed width come together in applyWidths, which writes them to the columns as classes and
 * inline styles. Contents may be set before the view exists, because onCreateView appends whatever
 * the columns hold by then.
 */
import 'css/split-view-controller.css';
import { $ } from 'platform/page';
import type { Template } from 'qv/core/template';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { type ElementSource, elementsOf, parseMarkup } from 'qv/ui/viewClasses/elements';
import type { RequestedSize } from 'qv/ui/viewClasses/size-limits';
import type { Length } from 'qv/ui/viewClasses/validating-view';
import { register } from 'qv/utils/register';
import splitViewControllerTemplate from 'templates/qv/ui/split-view-controller.html';

export type LayoutRule = 'static' | 'fluid';

/** Elements, a view or a screen. */
export type ColumnContent = ElementSource | { $el: JQuery } | null | undefined;

export interface SplitViewControllerOptions extends ViewControllerOptions {
  tmpl?: Template;
  layoutRule?: LayoutRule;
  staticWidth?: Length;
}

const SIDES = ['left', 'right'] as const;
/**
 * The namespace is shared by all instances, so off is also given the handler and leaves the
 * listeners of other split views bound.
 */
const WINDOW_RESIZE = 'resize.split-view-controller';

type Side = (typeof SIDES)[number];

/**
 * The controller is set only when the content is a ViewController; its elements are then in
 * $content as well.
 */
interface Column {
  $content?: JQuery;
  controller?: ViewController;
}

/** Two contents side by side: one column has a fixed width and the other fills the rest. */
export class SplitViewController extends ViewController {
  /** The left column is the fixed one. */
  static readonly STATIC_LAYOUT_RULE = 'static';
  /**
   * The right column is the fixed one.
   */
  static readonly FLUID_LAYOUT_RULE = 'fluid';

  tmpl?: Template;

  private readonly columns: Record<Side, Column> = { left: {}, right: {} };
  private _layoutRule: LayoutRule;
  private _staticWidth?: Length | null;
  /**
   * The window size at the last measuring. No window is -1 wide, so a resize before the first
   * measuring does ask for a layout.
   */
  private measuredFor = { width: -1, height: -1 };

  constructor(options: SplitViewControllerOptions = {}) {
    super(options);
    this.tmpl = options.tmpl ?? splitViewControllerTemplate;
    this._layoutRule = options.layoutRule ?? SplitViewController.STATIC_LAYOUT_RULE;
    this._staticWidth = options.staticWidth;
    // Comes last, because onCreateView reads the template, the rule and the width set above, and
    // the columns, whose initializer runs only after super has returned.
    this._initView();
  }

  get leftContent(): JQuery | undefined {
    return this.columns.left.$content;
  }

  set leftContent(content: ColumnContent) {
    this.fill('left', content);
  }

  get rightContent(): JQuery | undefined {
    return this.columns.right.$content;
  }

  set rightContent(content: ColumnContent) {
    this.fill('right', content);
  }

  /**
   * Undefined when the column holds plain elements or another kind of view, even though
   * leftContent then has a value.
   */
  get leftViewController(): ViewController | undefined {
    return this.columns.left.controller;
  }

  set leftViewController(content: ColumnContent) {
    this.fill('left', content);
  }

  get rightViewController(): ViewController | undefined {
    return this.columns.right.controller;
  }

  set rightViewController(content: ColumnContent) {
    this.fill('right', content);
  }

  get layoutRule(): LayoutRule {
    return this._layoutRule;
  }

  set layoutRule(rule: LayoutRule) {
    if (rule === this._layoutRule) return;
    this._layoutRule = rule;
    this.applyWidths();
    this.requestLayout();
  }

  /** The width of the fixed column. Without one, the style sheet decides. */
  get staticWidth(): Length | null | undefined {
    return this._staticWidth;
  }

  set staticWidth(width: Length | null | undefined) {
    if (width === this._staticWidth) return;
    this._staticWidth = width;
    this.applyWidths();
    this.requestLayout();
  }

  override onCreateView(): void {
    if (!this.tmpl) throw new Error('SplitViewController: Template function not specified.');
    this.$el = parseMarkup(this.tmpl({}));
    this.applyWidths();
    // Puts in contents that were set before there was a view, and puts them back when the view is
    // built again.
    for (const side of SIDES) this.columnElement(side).append(this.columns[side].$content ?? []);
    $(window).on(WINDOW_RESIZE, this.onWindowResize);
  }

  override onAttachView(): void {
    for (const controller of this.controllers) controller._handleAttachView();
  }

  /** The contents outlive the view, with their handlers. */
  override onDestroyView(): void {
    // Unlike remove, detach keeps jQuery data and handlers, so the same elements can go into the
    // next view.
    for (const side of SIDES) this.columns[side].$content?.detach();
    $(window).off(WINDOW_RESIZE, this.onWindowResize);
    super.onDestroyView();
  }

  override measure(width?: RequestedSize, height?: RequestedSize): void {
    super.measure(width, height);
    this.measuredFor = { width: window.innerWidth, height: window.innerHeight };
    // The columns decide the widths, so none is passed on and each controller falls back on its
    // own default, such as "100%" in TabViewController.
    for (const controller of this.controllers) controller.measure(undefined, height);
  }

  override layout(): void {
    super.layout();
    for (const controller of this.controllers) controller.layout();
  }

  override destroy(): void {
    super.destroy();
    for (const controller of this.controllers) controller.destroy();
    // Cleared last, since the loop above finds the controllers through the columns.
    for (const side of SIDES) this.columns[side] = {};
  }

  private get controllers(): ViewController[] {
    return SIDES.flatMap((side) => this.columns[side].controller ?? []);
  }

  private columnElement(side: Side): JQuery {
    // Looks at direct children only, so the columns of a split view nested inside are not matched.
    // Before the view exists the set is empty, and calls chained on it do nothing.
    return this._$el?.children(`.${side}`) ?? $();
  }

  private fill(side: Side, content: ColumnContent): void {
    const complaint = 'SplitViewController: Content must be an element or a valid wrapped element set.';
    const $content = content ? elementsOf(content, complaint) : undefined;
    const controller = content instanceof ViewController ? content : undefined;
    // Elements that also belong to the new content are spared, because remove would strip their
    // handlers. A replaced controller loses its elements here but is not destroyed.
    this.columns[side].$content?.not($content ?? []).remove();
    this.columns[side] = { $content, controller };
    if (controller) controller.parentViewController = this;
    controller?.trigger(ViewController.EVENT_VIEW_WILL_APPEAR);
    this.columnElement(side).append($content ?? []);
    controller?._handleAttachView();
    controller?.trigger(ViewController.EVENT_VIEW_DID_APPEAR);
  }

  /**
   * With a width of 200, the static rule gives the left column width 200 and the right column left
   * 200; the fluid rule gives the right column width 200 and the left column right 200. An empty
   * string removes the inline value, which leaves the matter to the style sheet.
   */
  private applyWidths(): void {
    const width = this._staticWidth ?? '';
    const fixedSide = this._layoutRule === SplitViewController.STATIC_LAYOUT_RULE ? 'left' : 'right';
    for (const side of SIDES) {
      // All three properties are cleared first, or a change of rule would leave the offset or
      // width of the former role behind.
      const isFixed = side === fixedSide;
      this.columnElement(side)
        .toggleClass('static', isFixed)
        .toggleClass('fluid', !isFixed)
        .css({ width: '', left: '', right: '' })
        .css(isFixed ? 'width' : fixedSide, width);
    }
  }

  private readonly onWindowResize = () => {
    const { width, height } = this.measuredFor;
    // Resize events that leave the window at the size last measured for are ignored.
    if (window.innerWidth !== width || window.innerHeight !== height) this.requestLayout();
  };
}

register('qv.ui.SplitViewController', SplitViewController);
