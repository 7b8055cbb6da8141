import { $ } from 'platform/page';
import { EventSource } from 'qv/events/event-source';
import type { NavigationController } from 'qv/ui/navigation-controller';
import type { ElementSource } from 'qv/ui/viewClasses/elements';
import { BindingUtil } from 'qv/utils/binding-util';
import { register } from 'qv/utils/register';

/** What stands in one part of the bar. A text is always shown as text; in the middle it becomes the title. */
export type NavigationContent = ElementSource | string | null | undefined;

export type NavigationPart = 'leftContent' | 'middleContent' | 'rightContent';

/** What a screen shows in the navigation bar. The bar follows every change of the three parts. */
export class NavigationItem extends EventSource {
  /** A page-library event on the item. */
  static readonly EVENT_ITEM_UPDATED = 'navigation_item_updated';

  static {
    BindingUtil.setup(NavigationItem, ['leftContent', 'middleContent', 'rightContent']);
  }

  hidesBackButton = false;
  /** The label of the back button that leads here from the next screen. */
  backButtonLabel?: string;
  /** Runs in place of the pop when this item's back button is tapped. */
  backButtonAction?: (this: NavigationController) => void;

  private readonly parts: Partial<Record<NavigationPart, NavigationContent>> = {};

  /** Called once the bar has put the item's parts into their holders. */
  onItemAttach?(): void;

  get leftContent(): NavigationContent {
    return this.parts.leftContent;
  }

  set leftContent(content: NavigationContent) {
    this.setPart('leftContent', content);
  }

  get middleContent(): NavigationContent {
    return this.parts.middleContent;
  }

  set middleContent(content: NavigationContent) {
    this.setPart('middleContent', content);
  }

  get rightContent(): NavigationContent {
    return this.parts.rightContent;
  }

  set rightContent(content: NavigationContent) {
    this.setPart('rightContent', content);
  }

  /** The elements of a part, to search in or to anchor a popover at; an empty set for a text or for nothing. */
  elementsOf(part: NavigationPart): JQuery {
    const content = this.parts[part];
    return content && typeof content !== 'string' ? $(content) : $();
  }

  private setPart(part: NavigationPart, content: NavigationContent): void {
    if (content === this.parts[part]) return;
    this.parts[part] = content;
    $(this).triggerHandler(NavigationItem.EVENT_ITEM_UPDATED);
  }
}

register('qv.ui.NavigationItem', NavigationItem);
