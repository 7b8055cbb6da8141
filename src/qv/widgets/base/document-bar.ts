import 'css/document-bar.css';
import { $ } from 'platform/page';
import { NavigationItem } from 'qv/ui/navigation-item';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { getString } from 'qv/utils/localization-string-handler';
import { type ItemCallback, NavigationControllerItem } from 'qv/widgets/navigation-controller-item';
import titleButtonTemplate from 'templates/qv/widgets/title-button.html';

export interface TitleButtonModel {
  title?: string;
  /** The class of the icon before the title. */
  icon: string;
  /** Keeps a second line for the subtitle. */
  filtered: boolean;
}

const { ICON_WIDTH } = NavigationControllerItem;
const FILTER_SEPARATOR = ' : ';
const PLACE_SEPARATOR = ' :: ';

/** The items in bar order: each one that asks for a position is put there, the later before the earlier. */
export function inBarOrder<Item extends { index?: number }>(items: readonly Item[]): Item[] {
  const ordered = items.filter(({ index }) => index === undefined);
  for (const item of items) {
    if (item.index !== undefined) ordered.splice(item.index, 0, item);
  }
  return ordered;
}

/** How many buttons, More included, stand beside the title. A limit of 0 or less is none. */
export function buttonCount(barWidth: number, titleWidth: number, limit: number): number {
  const fitting = Math.trunc((barWidth - titleWidth - ICON_WIDTH) / ICON_WIDTH);
  return limit > 0 ? Math.min(limit, fitting) : fitting;
}

/** Writes a path in one line. Where that has no room, what leads to the last part is cut before that part itself. */
function writePath($line: JQuery, path: readonly string[], separator: string): JQuery {
  const parts = path.length > 1 ? [path.slice(0, -1).join(separator), path[path.length - 1]] : path;
  const nodes = parts.flatMap((part, index) => {
    const [name] = $('<span>').text(part);
    // Inside an Arabic name, the separator would change sides.
    return index === 0 ? [name] : [document.createTextNode(separator), name];
  });
  return $line.empty().append(nodes);
}

/** What a document shows in the navigation bar: its title on the left, and on the right the items that fit. */
export class DocumentBar {
  readonly navigationItem = new NavigationItem();
  readonly $titleButton: JQuery;
  readonly more: NavigationControllerItem;
  /** The most buttons to show, however wide the bar is. */
  limit = 0;

  private readonly $subtitle: JQuery;
  private readonly $buttons = $('<div class="document-items">');
  /** A bar gives an item without a middle the screen's title, which is in the button already. */
  private readonly $emptyMiddle = $('<span>');
  private items: readonly NavigationControllerItem[] = [];

  constructor(title: TitleButtonModel, showMore: ItemCallback) {
    this.$titleButton = parseMarkup(titleButtonTemplate(title));
    this.$subtitle = this.$titleButton.find('.subtitle');
    this.more = new NavigationControllerItem({
      label: getString('More'),
      icon: 'part-action-overflow more-icon',
      callback: showMore,
    });
    this.navigationItem.leftContent = this.$titleButton;
    this.navigationItem.middleContent = this.$emptyMiddle;
    this.navigationItem.rightContent = this.$buttons;
  }

  get buttonCount(): number {
    return buttonCount(window.innerWidth, this.$titleButton.outerWidth() ?? 0, this.limit);
  }

  /** The items for which there is no room. */
  get overflow(): NavigationControllerItem[] {
    return this.items.slice(Math.max(0, this.buttonCount - 1));
  }

  /** The path to the selected member. */
  set subtitle(path: readonly string[]) {
    writePath(this.$subtitle, path, FILTER_SEPARATOR);
  }

  /** For a title without a filter: it has a second line only while there is something to say. */
  set note(path: readonly string[]) {
    this.$titleButton
      .toggleClass('filtered', path.length > 0)
      .children('.subtitle')
      .remove();
    if (path.length === 0) return;
    const $note = $('<span data-part-id="subtitle" class="subtitle">').appendTo(this.$titleButton);
    writePath($note, path, PLACE_SEPARATOR);
  }

  /** Makes the buttons, once. */
  place(items: readonly NavigationControllerItem[]): void {
    this.items = items;
    for (const item of [...items, this.more]) {
      item.$button.on('tap', (event) => void (item.enabled && item.callback?.(event))).appendTo(this.$buttons);
    }
    this.fit();
  }

  /** Shows the buttons that fit the window as it is now. */
  fit(): void {
    const { overflow } = this;
    for (const item of this.items) item.$button.prop('hidden', overflow.includes(item));
    this.more.$button.prop('hidden', overflow.length === 0);
    this.navigationItem.middleContent = this.$emptyMiddle;
  }

  /** Where a popover for the button of this class points: at the button, or at More when that stands in for it. */
  anchorFor(className: string): JQuery {
    const $button = this.$buttons.children(`.${className}:not([hidden])`);
    return $button.length > 0 ? $button : this.more.$button;
  }
}
