/*
 * Turns menu items and plain records into the records the template reads, renders them as one row,
 * and reports a click or an activation key by the index of its entry. Such a choice marks nothing
 * by itself; after rendering, the mark moves only through markSelected. The row listens to its
 * menu items until destroy, so whoever makes a row must also destroy it.
 */
import 'css/button-bar.css';
import { $ } from 'platform/page';
import type { Template } from 'qv/core/template';
import { onActivationKey } from 'qv/ui/controlClasses/keys';
import { MenuItem } from 'qv/ui/menu-item';
import { parseMarkup } from 'qv/ui/viewClasses/elements';

/** One button, as the button-bar template reads it. */
export interface ButtonRecord {
  id?: string;
  label?: string;
  /** Shown as a badge. */
  detailLabel?: unknown;
  className?: string;
  icon?: { className: string };
  selected?: boolean;
  data?: { dataAttributes?: { name: string; value: unknown }[] };
}

/** One rendering of a row of tabs. A tab that is described by a menu item follows that item's badge. */
export class TabBar {
  readonly $el: JQuery;

  private readonly $entries: JQuery;
  private readonly items: MenuItem[];

  constructor(template: Template, tabs: readonly (MenuItem | ButtonRecord)[], onSelect: (index: number) => void) {
    this.$el = parseMarkup(template({ buttons: tabs.map(toRecord) })).attr('role', 'tablist');
    this.$entries = this.$el.find('li').attr({ role: 'tab', tabindex: 0 });
    // The index is the entry's place among the rendered li elements, so it fits `tabs` only while
    // the template writes one li per button, in order.
    const select = (entry: HTMLElement) => onSelect(this.$entries.index(entry));
    this.$entries.on('click', (event) => select(event.currentTarget)).on('keydown', onActivationKey(select));
    this.items = tabs.filter((tab) => tab instanceof MenuItem);
    for (const item of this.items) item.on(MenuItem.EVENT_ITEM_UPDATED, this.drawBadges);
  }

  markSelected(index: number): void {
    this.$entries.removeClass('state-selected').attr('aria-selected', 'false');
    this.$entries.eq(index).addClass('state-selected').attr('aria-selected', 'true');
  }

  destroy(): void {
    for (const item of this.items) item.off(MenuItem.EVENT_ITEM_UPDATED, this.drawBadges);
    this.$el.remove();
  }

  /**
   * An arrow field keeps `this` and gives on and off the same function, without which destroy
   * could not remove the listener.
   */
  private readonly drawBadges = (): void => {
    this.$entries.find('.qv-badge').remove();
    for (const [index, { detailLabel }] of this.items.entries()) {
      if (detailLabel) this.$entries.eq(index).prepend($('<div class="qv-badge">').text(String(detailLabel)));
    }
  };
}

function toRecord(tab: MenuItem | ButtonRecord): ButtonRecord {
  if (!(tab instanceof MenuItem)) return tab;
  // A label that is an object is reduced to its text, as the record takes a string.
  const { classes, icon, label, detailLabel } = tab;
  return {
    className: classes,
    icon: icon ? { className: icon } : undefined,
    label: typeof label === 'object' ? $(label).text() : label,
    detailLabel,
  };
}
