/*
 * Shows a text field under a navigation bar and reports the result to a delegate. Save and the
 * Enter key both lead to the same method, which passes on a name, while the close button reports a
 * cancellation. Neither path closes the screen here, so the delegate has to. The field exists only
 * between the creation and the destruction of the view.
 */
import 'css/shell/document-menus.css';
import { onEnterKey } from 'qv/ui/controlClasses/keys';
import { NavigationBar } from 'qv/ui/navigation-bar';
import { TemplateNavigationItem } from 'qv/ui/template-navigation-item';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { getString } from 'qv/utils/localization-string-handler';
import navigationItemTemplate from 'templates/qv/storage/bookmarks-navigation-item.html';
import nameFieldTemplate from 'templates/qv/ui/bookmark-text-input.html';

/** Hears the outcome, and dismisses the screen. */
export interface NewBookmarkDelegate {
  newBookmarkCreated(name: string): void;
  newBookmarkCancelled(): void;
}

export interface NewBookmarkOptions extends ViewControllerOptions {
  delegate: NewBookmarkDelegate;
  /**
   * Serves as the field's placeholder and as the name that is saved when nothing is typed.
   */
  defaultBookmarkName?: string;
  isPresented?: boolean;
}

/** Asks for a new bookmark's name. It is presented over the menu, and so brings a bar of its own. */
export class NewBookmarkViewController extends ViewController {
  static readonly newBookmarkViewControllerEvent = {
    NEW_BOOKMARK_CREATED: 'new-bookmark-created',
    NEW_BOOKMARK_CANCELED: 'new-bookmark-canceled',
  } as const;

  private readonly delegate: NewBookmarkDelegate;
  private readonly defaultBookmarkName: string;
  private bar?: NavigationBar;
  private field?: HTMLInputElement;

  constructor({ delegate, defaultBookmarkName = '', ...options }: NewBookmarkOptions) {
    super({ ...options, title: getString('veveravod_client.Add Bookmark'), classes: 'new-bookmark-view-controller' });
    this.delegate = delegate;
    this.defaultBookmarkName = defaultBookmarkName;
    // Focus has to wait until the field is on the page, and must not scroll the screen.
    this.on(ViewController.EVENT_VIEW_DID_APPEAR, () => this.field?.focus({ preventScroll: true }));
  }

  saveButtonTouchUpInside(): void {
    // An empty string also falls back, which `??` would not do: with the default "Page 3", an
    // untouched field saves "Page 3". Without a default the delegate gets an empty name. Spaces
    // alone count as a name, as nothing is trimmed.
    this.delegate.newBookmarkCreated(this.field?.value || this.defaultBookmarkName);
  }

  cancelButtonTouchUpInside(): void {
    this.delegate.newBookmarkCancelled();
  }

  override onCreateView(): void {
    const item = new TemplateNavigationItem({
      tmpl: navigationItemTemplate,
      tmplModel: {
        hasSaveButton: true,
        hasCloseButton: true,
        closeLabel: getString('Cancel'),
        saveLabel: getString('Save'),
      },
      events: {
        'tap .part-action-save': () => this.saveButtonTouchUpInside(),
        'tap .part-action-close': () => this.cancelButtonTouchUpInside(),
      },
    });
    item.middleContent = this.title;
    this.bar = new NavigationBar();
    this.bar.pushNavigationItem(item, null);

    const $field = parseMarkup(nameFieldTemplate({ placeholder: this.defaultBookmarkName, value: '' }));
    const $input = $field.find('input');
    onEnterKey($input, () => this.saveButtonTouchUpInside());
    [this.field] = $input;
    this.$el.append(this.bar.$el, $field);
  }

  override onDestroyView(): void {
    this.bar?.empty();
    // From here on, a save would report the default name, whatever had been typed.
    this.bar = this.field = undefined;
    super.onDestroyView();
  }
}
