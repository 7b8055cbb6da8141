import 'css/button.css';
import 'css/navigation.css';
import { $, transition } from 'platform/page';
import type { Template } from 'qv/core/template';
import { Events } from 'qv/ui/events';
import { type NavigationContent, NavigationItem } from 'qv/ui/navigation-item';
import { courseOf } from 'qv/ui/transitions/moves';
import { SlideTransition } from 'qv/ui/transitions/slide-transition';
import { DEFAULT_TRANSITION_MS, type ScreenTransition } from 'qv/ui/transitions/transition';
import { type ElementSource, parseMarkup } from 'qv/ui/viewClasses/elements';
import { register } from 'qv/utils/register';
import navigationBarTemplate from 'templates/qv/ui/navigation-bar.html';

export interface NavigationBarOptions {
  tmpl?: Template;
  id?: string;
  classes?: string;
  container?: ElementSource;
  hidden?: boolean;
}

/** The holders of one item's parts. */
export interface ItemElements {
  $leftEl?: JQuery;
  $middleEl?: JQuery;
  $rightEl?: JQuery;
}

/** The bar only reads a transition. An absent one is the default slide, and null is no movement. */
type Movement = Partial<Pick<ScreenTransition, 'type' | 'direction' | 'duration'>>;

/** `travel` is how far a part goes in a sideways slide, in percent of its own width. */
const PARTS = [
  { content: 'leftContent', holder: '$leftEl', id: 'nav-left-view', travel: 100 },
  { content: 'middleContent', holder: '$middleEl', id: 'nav-middle-view', travel: 50 },
  { content: 'rightContent', holder: '$rightEl', id: 'nav-right-view', travel: 0 },
] as const;

type Part = (typeof PARTS)[number];

/** Where an item stands relative to the top one. */
const COVERED = 1;
const INCOMING = -1;

const AT_ONCE = { duration: 0 };
const CROSS_FADE: Movement = { duration: DEFAULT_TRANSITION_MS };
const WINDOW_RESIZE = 'resize.navigation-bar';

/** The styles of a part that is out of sight, on one side or the other of a movement. */
function offStage(part: Part, movement: Movement, side: typeof COVERED | typeof INCOMING) {
  if (movement.type !== SlideTransition.TYPE) return { opacity: 0 };
  const { axis, sign } = courseOf(movement.direction);
  return { [axis]: `${side * sign * (axis === 'x' ? part.travel : 100)}%`, opacity: 0 };
}

function holdersOf(elements: ItemElements | undefined): [Part, JQuery][] {
  return PARTS.flatMap((part) => {
    const $holder = elements?.[part.holder];
    return $holder ? [[part, $holder]] : [];
  });
}

function makeHolder(part: Part, content: ElementSource | string): JQuery {
  const $holder = $('<div class="nav-stack-item">');
  if (typeof content !== 'string') return $holder.append(content);
  if (part.content !== 'middleContent') return $holder.text(content);
  return $holder.append($('<h4 class="navigation-bar-title">').text(content));
}

function holds($holder: JQuery, content: NavigationContent): boolean {
  if (!content || typeof content === 'string') return false;
  return $holder.children().length === $(content).length && $holder.children().not(content).length === 0;
}

/** The header of a navigation controller: a stack of items, of which it shows the top one. */
export class NavigationBar {
  readonly $el: JQuery;
  /** Bottom first. */
  readonly items: NavigationItem[] = [];
  readonly itemElements: ItemElements[] = [];

  private updating = false;
  private laidOutFor = { width: -1, height: -1 };

  constructor({ tmpl = navigationBarTemplate, id, classes = '', container, hidden }: NavigationBarOptions = {}) {
    this.$el = parseMarkup(tmpl({ hidden })).attr({ id, 'data-ui-component': 'navigation-bar' }).addClass(classes);
    if (container) this.$el.appendTo(container);
    this.$el.on(Events.EVENT_LAYOUT_CHANGED, (event) => {
      event.stopPropagation();
      this.layOut(this.itemElements.at(-1));
    });
    $(window).on(WINDOW_RESIZE, this.onWindowResize);
  }

  get el(): HTMLElement {
    return this.$el[0];
  }

  pushNavigationItem(item: NavigationItem, movement?: Movement | null): void {
    if (!item) throw new Error('NavigationBar.pushNavigationItem: navigationItem must be specified.');
    if (movement === undefined && this.items.length > 0) movement = new SlideTransition();

    const covered = this.itemElements.at(-1);
    const elements = this.buildHolders(item);
    this.items.push(item);
    this.itemElements.push(elements);
    this.layOut(elements);

    for (const [part, $holder] of holdersOf(covered)) {
      this.moveOut(part, $holder, movement, COVERED, () => {
        // A pop may have brought it back in the meantime.
        if (!this.isOnTop(part, $holder)) $holder.hide();
      });
    }
    for (const [part, $holder] of holdersOf(elements)) {
      if (movement) transition($holder, offStage(part, movement, INCOMING), AT_ONCE);
      this.moveIn(part, $holder, movement);
    }
    this.attach(item);
  }

  popNavigationItem(movement?: Movement | null): void {
    const below = this.items.at(-2);
    if (below) this.popToNavigationItem(below, movement);
  }

  popToRootNavigationItem(movement?: Movement | null): void {
    this.popToNavigationItem(this.items[0], movement);
  }

  /** @param movement the transition of the push that is undone, not a reversed one */
  popToNavigationItem(item: NavigationItem, movement: Movement | null = new SlideTransition()): void {
    if (!item) throw new Error('NavigationBar.popToNavigationItem: navigationItem must be specified.');
    const kept = this.items.lastIndexOf(item) + 1;
    for (const popped of this.items.splice(kept)) this.stopListening(popped);
    const popped = this.itemElements.splice(kept);
    for (const elements of popped) {
      const leaving = elements === popped.at(-1) ? movement : null;
      for (const [part, $holder] of holdersOf(elements)) {
        this.moveOut(part, $holder, leaving, INCOMING, () => $holder.detach());
      }
    }

    const revealed = this.itemElements.at(-1);
    for (const [, $holder] of holdersOf(revealed)) $holder.show();
    this.layOut(revealed);
    for (const [part, $holder] of holdersOf(revealed)) this.moveIn(part, $holder, movement);
  }

  /** Parts that stay the same are left where they are; on the top item, the others cross-fade. */
  replaceNavigationItemAt(item: NavigationItem, index: number): void {
    if (!item) throw new Error('NavigationBar.replaceNavigationItemAt: navigationItem must be defined.');
    const isTop = index === this.items.length - 1;
    const old = this.itemElements[index];
    const elements = this.buildHolders(item, old);
    this.stopListening(this.items[index]);
    this.items[index] = item;
    this.itemElements[index] = elements;
    this.layOut(elements);

    for (const [part, $holder] of holdersOf(old)) {
      if ($holder === elements[part.holder]) continue;
      this.moveOut(part, $holder, isTop ? CROSS_FADE : null, COVERED, () => $holder.detach());
    }
    for (const [part, $holder] of holdersOf(elements)) {
      if ($holder === old[part.holder]) continue;
      transition($holder, offStage(part, isTop ? CROSS_FADE : new SlideTransition(), COVERED), AT_ONCE);
      if (isTop) this.moveIn(part, $holder, CROSS_FADE);
      else $holder.hide();
    }
    this.attach(item);
  }

  /** Drops all items, and stops following the window's size. */
  empty(): void {
    for (const part of PARTS) this.partElement(part).children().detach();
    for (const item of this.items.splice(0)) this.stopListening(item);
    this.itemElements.length = 0;
    $(window).off(WINDOW_RESIZE, this.onWindowResize);
  }

  private partElement({ id }: Part): JQuery {
    return this.$el.find(`[data-part-id="${id}"]`);
  }

  private buildHolders(item: NavigationItem, reusable: ItemElements = {}): ItemElements {
    const elements: ItemElements = {};
    for (const part of PARTS) {
      const content = item[part.content];
      if (!content) continue;
      const $old = reusable[part.holder];
      const reused = $old && holds($old, content);
      elements[part.holder] = reused ? $old : makeHolder(part, content).appendTo(this.partElement(part));
    }
    return elements;
  }

  private isOnTop(part: Part, $holder: JQuery): boolean {
    return this.itemElements.at(-1)?.[part.holder] === $holder;
  }

  private moveOut(
    part: Part,
    $holder: JQuery,
    movement: Movement | null | undefined,
    side: typeof COVERED | typeof INCOMING,
    complete: () => void,
  ): void {
    $holder.prop('inert', true);
    if (movement) transition($holder, offStage(part, movement, side), { duration: movement.duration, complete });
    else complete();
  }

  private moveIn(part: Part, $holder: JQuery, movement: Movement | null | undefined): void {
    const complete = () => {
      if (this.isOnTop(part, $holder)) $holder.css({ opacity: '', transform: '' });
    };
    $holder.prop('inert', false);
    if (movement) transition($holder, { x: 0, y: 0, opacity: 1 }, { duration: movement.duration, complete });
    else complete();
  }

  /** Centres the title in what the wider of its two neighbours leaves free, or moves it aside if that shows more of it. */
  private layOut({ $leftEl, $middleEl, $rightEl }: ItemElements = {}): void {
    this.laidOutFor = { width: window.innerWidth, height: window.innerHeight };
    if (!$middleEl) return;
    const [left, right] = [$leftEl, $rightEl].map(($side) => Math.trunc($side?.outerWidth(true) ?? 0));
    const barWidth = this.$el.width() ?? 0;
    const centredWidth = Math.max(0, barWidth - 2 * Math.max(left, right));
    const wholeWidth = Math.ceil($middleEl.css('width', 'max-content').outerWidth() ?? 0);
    const width = Math.max(centredWidth, Math.min(wholeWidth, barWidth - left - right));
    const shift = (Math.sign(left - right) * (width - centredWidth)) / 2;
    $middleEl.css({ width, marginLeft: Math.trunc(shift - width / 2) });
  }

  private attach(item: NavigationItem): void {
    $(item).on(NavigationItem.EVENT_ITEM_UPDATED, this.onItemUpdated);
    item.onItemAttach?.();
  }

  private stopListening(item: NavigationItem): void {
    $(item).off(NavigationItem.EVENT_ITEM_UPDATED, this.onItemUpdated);
  }

  private _handleItemUpdate(item: NavigationItem): void {
    if (this.updating) return;
    const index = this.items.lastIndexOf(item);
    if (index < 0) throw new Error('NavigationBar._handleItemUpdate: NavigationItem dispatching update not found.');
    this.updating = true;
    try {
      this.replaceNavigationItemAt(item, index);
    } finally {
      this.updating = false;
    }
  }

  private readonly onItemUpdated = (event: JQuery.TriggeredEvent) => this._handleItemUpdate(event.target);

  private readonly onWindowResize = () => {
    const { width, height } = this.laidOutFor;
    if (window.innerWidth !== width || window.innerHeight !== height) this.layOut(this.itemElements.at(-1));
  };
}

register('qv.ui.NavigationBar', NavigationBar);
