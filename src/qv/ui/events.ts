import { $ } from 'platform/page';
import { register } from 'qv/utils/register';

/** The layout notices that controllers, popovers and scrollers send to each other's elements. They never bubble. */
export const Events = {
  /** The space around a component has changed. Reaches the handlers of the two names below as well. */
  EVENT_LAYOUT_CHANGED: 'layout_changed',
  /** A container that wraps its content tells its host element its width and height. */
  EVENT_LAYOUT_CHANGED_CONTAINER: 'layout_changed.container',
  /** A scroller should measure its viewport and its content again. */
  EVENT_LAYOUT_CHANGED_SCROLLER: 'layout_changed.scroller',
} as const;

/** Asks every component and then every scroller inside `$root` to lay out again. */
export function notifyLayoutChanged($root: JQuery, $except: JQuery = $()): void {
  for (const component of $root.find('[data-ui-component]').not($except)) {
    $(component).triggerHandler(Events.EVENT_LAYOUT_CHANGED);
  }
  for (const scroller of $root.find('.qv-scroller')) {
    $(scroller).triggerHandler(Events.EVENT_LAYOUT_CHANGED_SCROLLER);
  }
}

for (const [name, value] of Object.entries(Events)) register(`qv.ui.${name}`, value);
