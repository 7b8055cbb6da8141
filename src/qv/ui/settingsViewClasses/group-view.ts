/*
 * Stacks an optional header, one content view and an optional footer, and takes its size from
 * them. Measuring adds the heights up from the parts; layout goes the other way and gives the
 * content what the header, footer and borders leave. Texts for the header and footer create their
 * views on demand. Replacing any of the three parts detaches the old view, follows the new one and
 * puts the elements back in order.
 */
import 'css/settings.css';
import { View2, type View2Options, withClass } from 'qv/ui/view2';
import { FittingView } from 'qv/ui/viewClasses/fitting-view';
import { isSet } from 'qv/ui/viewClasses/validating-view';
import type { Optional } from 'qv/utils/optional';

const HEADER_HEIGHT = 30;

type Trim = 'header' | 'footer';

/**
 * Only the header has a fixed height; the footer's is left open, as its text may run over several
 * lines.
 */
const TRIM_OPTIONS: Record<Trim, View2Options> = {
  header: { tagName: 'header', className: 'part-group-view-header', width: '100%', height: HEADER_HEIGHT },
  footer: { tagName: 'footer', className: 'part-group-view-footer', width: '100%' },
};

/** One content view between a heading and a footnote. */
export class GroupView extends FittingView {
  /** "groupView" makes a settings screen show this view as one of its groups. */
  type?: string;

  /**
   * Kept apart from the views, so the getters return the assigned text even after a header or
   * footer view has been replaced.
   */
  private readonly texts: Partial<Record<Trim, Optional<string>>> = {};
  private readonly trims: Partial<Record<Trim, Optional<View2>>> = {};
  private _content?: View2;

  constructor(options: View2Options = {}) {
    super(withClass(options, 'part-group-view'));
  }

  /**
   * The order matters: `exchange` appends the elements in it. Parts that aren't set are left out.
   */
  get children(): View2[] {
    return [this.trims.header, this._content, this.trims.footer].filter(isSet);
  }

  get headerText(): Optional<string> {
    return this.texts.header;
  }

  set headerText(text: Optional<string>) {
    this.setText('header', text);
  }

  get footerText(): Optional<string> {
    return this.texts.footer;
  }

  set footerText(text: Optional<string>) {
    this.setText('footer', text);
  }

  /** Made from `headerText`, unless one is assigned. */
  get header(): Optional<View2> {
    return this.trims.header;
  }

  set header(view: Optional<View2>) {
    this.setTrim('header', view);
  }

  get footer(): Optional<View2> {
    return this.trims.footer;
  }

  set footer(view: Optional<View2>) {
    this.setTrim('footer', view);
  }

  /** It fills what the header and the footer leave of the group. */
  get content(): View2 | undefined {
    return this._content;
  }

  set content(content: View2 | undefined) {
    const previous = this._content;
    // Set before the exchange, which reads the new content through `children`.
    this._content = content;
    this.exchange(previous, content);
    content?.$el.addClass('part-group-view-content');
  }

  override measure(): void {
    this.measuredWidth = this._content?.measuredWidth ?? 0;
    // A content of 200 under a header of 30, with two borders of 1 and no footer, makes 232.
    this.measuredHeight = (this._content?.measuredHeight ?? 0) + this.trimHeight;
  }

  override layout(): void {
    super.layout();
    const { header, content, footer } = this;
    const top = header?.pixelHeight ?? 0;
    if (content) {
      // Assigning a width and height below changes the explicit sizes too. They are put back
      // afterwards, so that a height computed here isn't mistaken for one that the content's owner
      // asked for.
      const { explicitWidth, explicitHeight } = content;
      content.y = top;
      content.width = explicitWidth ?? '100%';
      // The reverse of measuring: 232 less 32 leaves 200. A group smaller than its header, footer
      // and borders gives 0, not a negative height.
      content.height = Math.max(0, this.pixelHeight - this.trimHeight);
      Object.assign(content, { explicitWidth, explicitHeight });
    }
    // Has to follow the content's new height, which decides where the footer begins.
    if (footer) footer.y = top + (content?.pixelHeight ?? 0);
    for (const child of this.children) {
      child.invalidateLayout();
      child.validate();
    }
  }

  /** The content's size is the layout's business. */
  protected override fit(child: View2): void {
    if (child === this._content) this.invalidateFit();
    else super.fit(child);
  }

  /** The height of all that isn't content. The styles space groups by borders, which count too. */
  private get trimHeight(): number {
    const { borderTopWidth, borderBottomWidth } = getComputedStyle(this.el);
    // The fallback covers the whole sum: an element outside the document has empty computed
    // styles, which parse to NaN.
    const borders = Number.parseFloat(borderTopWidth) + Number.parseFloat(borderBottomWidth) || 0;
    return borders + (this.header?.pixelHeight ?? 0) + (this.footer?.pixelHeight ?? 0);
  }

  private setText(trim: Trim, text: Optional<string>): void {
    this.texts[trim] = text;
    // An empty text creates no view. Clearing a text later empties the view but keeps it, and a
    // view that was assigned has its contents replaced by the text.
    if (text && !this.trims[trim]) this.setTrim(trim, new View2(TRIM_OPTIONS[trim]));
    this.trims[trim]?.$el.text(text ?? '');
    this.trims[trim]?.invalidateSize();
  }

  private setTrim(trim: Trim, view: Optional<View2>): void {
    const previous = this.trims[trim];
    this.trims[trim] = view;
    this.exchange(previous, view);
  }

  /**
   * The previous view is detached but not destroyed, which remains up to its owner.
   */
  private exchange(previous: Optional<View2>, next: Optional<View2>): void {
    if (previous) this.unfollow(previous);
    previous?.$el.detach();
    if (next) this.follow(next);
    // Appending an element that is already there moves it, so a header added last still ends up
    // first.
    this.$el.append(this.children.map((child) => child.el));
  }
}
