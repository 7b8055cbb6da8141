import { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { SpinView } from 'qv/ui/spin-view';
import { ButtonFactory, type FactoryButton } from 'qv/utils/button-factory';
import { clientText } from 'qv/utils/localization-string-handler';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

/** The tap on an item's button; a row of the More list has none. */
export type ItemTap = JQuery.TriggeredEvent | null | undefined;

/** `pushed` asks for the item's screen to be pushed onto the More list that is open. */
export type ItemCallback = (event?: ItemTap, pushed?: boolean) => unknown;

export type NavigationControllerItemOptions = Partial<
  Pick<
    NavigationControllerItem,
    'label' | 'id' | 'icon' | 'callback' | 'action' | 'index' | 'enabled' | 'spinnerEnabled'
  >
>;

/** The spinner hides the icon behind a patch of the bar's colour. */
const SPINNER_BACKGROUND = 'var(--color-bar)';

/** One entry of a document's bar: an icon button while there is room for it, and else a row of the More list. */
export class NavigationControllerItem extends EventSource {
  /** The room that the bar keeps for each button. */
  static readonly ICON_WIDTH = 45;
  static readonly EVENT_CHANGE = 'change';

  label?: string;
  /** Compared without regard to case. */
  id = '';
  /** The button's classes. The first, "part-action-…", marks the button. */
  icon?: string;
  callback?: ItemCallback;
  /** It acts at once, instead of opening a screen. */
  action = false;
  /** Asks for this position in the bar. */
  index?: number;

  private isEnabled = true;
  private isSelected = false;
  private button?: FactoryButton;
  private spinner?: SpinView;

  constructor({ spinnerEnabled = false, ...options }: NavigationControllerItemOptions = {}) {
    super();
    Object.assign(this, options, { spinnerEnabled });
  }

  get enabled(): boolean {
    return this.isEnabled;
  }

  set enabled(value: boolean) {
    if (value === this.isEnabled) return;
    this.isEnabled = value;
    this.button?.[value ? 'enable' : 'disable']();
    const change = new PropertyChangeEvent({ path: 'enabled', value, oldValue: !value });
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, change);
  }

  /** Marks an item that is in force, such as a filter, in the bar and in the More list. */
  get selected(): boolean {
    return this.isSelected;
  }

  set selected(value: boolean) {
    this.isSelected = value;
    this.$button.toggleClass('state-selected', value).attr('aria-pressed', String(value));
  }

  /** Made on the first read, without a handler. */
  get $button(): FactoryButton {
    const { icon: classes, label: ariaLabel, enabled } = this;
    this.button ??= ButtonFactory.create({ type: ButtonFactory.TYPE_ICON, classes, ariaLabel, enabled });
    return this.button;
  }

  get spinnerEnabled(): boolean {
    return this.spinner !== undefined;
  }

  set spinnerEnabled(value: boolean) {
    if (value === this.spinnerEnabled) return;
    const look = { color: ThemeManager.isLightTheme() ? 'gray' : 'white', background: SPINNER_BACKGROUND };
    this.spinner?.hide();
    this.spinner = value ? SpinView.show(this.$button, null, SpinView.SIZE_MEDIUM, null, look) : undefined;
    this.$button.attr('aria-busy', String(value));
  }
}

/** An item that opens a screen. Its id is also the key of its label, and `name` gives its button's class and icon. */
export function barItem(
  id: string,
  callback: ItemCallback,
  { name = id.toLowerCase(), label = clientText(id) }: { name?: string; label?: string } = {},
): NavigationControllerItem {
  return new NavigationControllerItem({ id, label, icon: `part-action-${name} ${name}-icon`, callback });
}
