import 'css/search-input.css';
import { debounce } from 'es-toolkit';
import type { EventType } from 'qv/events/event-source';
import { keepFocus } from 'qv/ui/controlClasses/keep-focus';
import { findPart } from 'qv/ui/controlClasses/parts';
import { SpinView } from 'qv/ui/spin-view';
import { View2, type View2Options } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import searchTemplate from 'templates/qv/ui/search-input.html';

const TYPING_PAUSE_MS = 300;

export interface SearchDelegate {
  search?(text: string): void;
  clear?(): void;
}

export interface SearchCellOptions extends View2Options {
  /** Takes the place of the template's clear button. */
  $clearButton?: JQuery;
  /** The clear button is always there, and only enabled and disabled. */
  useToggledClearButton?: boolean;
}

/** A search field that asks its delegate to search when the user pauses, and to clear when the text gets too short. */
export class TableViewSearchCell extends View2 {
  static readonly EVENT_SEARCH: EventType<[text: string]> = 'search';
  static readonly EVENT_SEARCH_RESET: EventType = 'searchReset';
  static readonly EVENT_FOCUS: EventType = 'focus';
  static readonly EVENT_BLUR: EventType = 'blur';

  minimumSearchLength = 2;
  delegate: SearchDelegate = {};
  useToggledClearButton: boolean;

  private readonly $givenClearButton?: JQuery;
  private isSearching = false;
  private spinner?: SpinView;

  constructor({ tmplModel, $clearButton, useToggledClearButton = false, ...options }: SearchCellOptions = {}) {
    super({ tmpl: searchTemplate, ...options });
    this.$givenClearButton = $clearButton;
    this.useToggledClearButton = useToggledClearButton;
    this.tmplModel = { ...tmplModel, placeholder: getString('veveravod_client.Search') };
  }

  get $clearButton(): JQuery {
    return this.$givenClearButton ?? this.$el.find('.clear-button');
  }

  get enabled(): boolean {
    return !this.$input.hasClass('state-disabled');
  }

  set enabled(enabled: boolean) {
    // What was typed last would stand in the field, and not have been searched for.
    if (!enabled) this.onTypingPause.flush();
    this.$input.toggleClass('state-disabled', !enabled).attr('disabled', enabled ? null : 'true');
  }

  override initialize(): void {
    super.initialize();
    if (this.useToggledClearButton) this.$clearButton.show();
    keepFocus(this.getPart('clearButton')).on('tap', () => this.clearInput());
    this.$input.on('input', () => this.onTypingPause()).on('focus blur', (event) => void this.trigger(event.type));
  }

  /** Looked up afresh on every call. */
  override getPart(partID: string): JQuery {
    return findPart(this.$el, partID);
  }

  getSearchText(): string {
    return String(this.$input.val() ?? '');
  }

  focusInput(): void {
    this.$input[0]?.focus();
  }

  /** Tells the delegate and the listeners even when no search was running. */
  clearInput(): void {
    if (!this.enabled) return;
    this.$input.val('');
    this.reset();
    this.offerClearing(false);
  }

  enableClearButton(): void {
    this.$clearButton.addClass('state-enabled').removeClass('disabled state-disabled');
  }

  disableClearButton(): void {
    this.$clearButton.removeClass('state-enabled').addClass('disabled state-disabled');
  }

  showSpinner(): void {
    this.$el.addClass('state-searching');
    this.spinner = SpinView.show(this.getPart('spin')[0], undefined, SpinView.SIZE_SMALL);
  }

  hideSpinner(): void {
    this.$el.removeClass('state-searching');
    this.spinner?.hide();
    this.spinner = undefined;
  }

  override destroy(): this {
    this.onTypingPause.cancel();
    this.hideSpinner();
    this.$input.add(this.getPart('clearButton')).off();
    return super.destroy();
  }

  private get $input(): JQuery {
    return this.$el.find('input');
  }

  private offerClearing(hasText: boolean): void {
    if (!this.useToggledClearButton) this.$clearButton.toggle(hasText);
    else if (hasText) this.enableClearButton();
    else this.disableClearButton();
  }

  private reset(): void {
    this.isSearching = false;
    this.delegate.clear?.();
    this.trigger(TableViewSearchCell.EVENT_SEARCH_RESET);
  }

  private readonly onTypingPause = debounce(() => {
    if (!this.enabled) return;
    const text = this.getSearchText();
    this.offerClearing(text !== '');
    if (text.length >= this.minimumSearchLength) {
      this.isSearching = true;
      this.delegate.search?.(text);
      this.trigger(TableViewSearchCell.EVENT_SEARCH, text);
    } else if (this.isSearching) {
      this.reset();
    }
  }, TYPING_PAUSE_MS);
}
