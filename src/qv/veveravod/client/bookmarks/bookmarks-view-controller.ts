/*
 * Lists a document's bookmarks and lets the user open, delete or add one. It edits the bookmark
 * array itself when deleting, but leaves opening and adding to the delegate, which stands for the
 * document's view. After a deletion the rows, the edit button and the empty notice are brought up
 * to date from the array before the delegate hears of it.
 */
import 'css/shell/document-menus.css';
import { setProperties } from 'platform/set-properties';
import type { WidgetBookmark } from 'qv/data/bookmarks/widget-bookmark';
import { NavigationItem } from 'qv/ui/navigation-item';
import { RowScreen } from 'qv/ui/screens/row-screen';
import { createNotice } from 'qv/ui/screens/screen-notice';
import { CellEditingStyle } from 'qv/ui/tableViewClasses/cell-editing-style';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import type { ViewControllerOptions } from 'qv/ui/view-controller';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { getString } from 'qv/utils/localization-string-handler';
import { TableViewCellData } from 'qv/veveravod/client/bookmarks/table-view-cell-data';
import navigationItemTemplate from 'templates/qv/storage/bookmarks-navigation-item.html';

export type BookmarkRow = TableViewCellData<WidgetBookmark>;

/** The open document's view, as the bookmark list sees it. */
export interface BookmarksDelegate {
  bookmarkSelected(row: BookmarkRow): void;
  /** The bookmark has already left the list. */
  bookmarkDeleted(): void;
  newBookmarkButtonTouchUpInside(): void;
}

export interface BookmarksOptions extends ViewControllerOptions {
  delegate: BookmarksDelegate;
  /** The document's own list, which deleting edits in place. */
  bookmarks?: WidgetBookmark[];
  /** The bar's left part is taken by a close or back button. */
  isPresented?: boolean;
}

const ROW_HEIGHT = 40;

/**
 * The bookmark itself travels in data, so the delegate gets it back from a tapped row.
 */
function toRow(bookmark: WidgetBookmark): BookmarkRow {
  const { name: label, details: detailLabel } = bookmark;
  return setProperties(new TableViewCellData<WidgetBookmark>(), { data: bookmark, label, detailLabel });
}

/** A document's bookmarks, to open, delete and add to. */
export class BookmarksViewController extends RowScreen<BookmarkRow> {
  private readonly delegate: BookmarksDelegate;
  /**
   * The caller's array and not a copy, so deletions show there too. Without one, the list starts
   * with an empty array of its own.
   */
  private readonly bookmarks: WidgetBookmark[];
  private readonly $emptyNotice: JQuery;

  constructor({ delegate, bookmarks = [], isPresented, ...options }: BookmarksOptions) {
    super({ ...options, title: getString('veveravod_client.Bookmarks'), classes: 'bookmarks-view-controller' });
    this.delegate = delegate;
    this.bookmarks = bookmarks;
    this.$emptyNotice = createNotice(
      'bookmark-icon',
      getString('veveravod_client.No Bookmarks'),
      getString('veveravod_client.Add a bookmark to come back to this view later'),
    );

    const $buttons = parseMarkup(navigationItemTemplate({ hasAddButton: true, hasEditButton: true })).find(
      '.rightContent',
    );
    $buttons.find('.part-action-add').on('tap', () => delegate.newBookmarkButtonTouchUpInside());
    this.$editButton = $buttons.find('.part-action-edit').on('tap', () => this.editModeButtonTouchUpInside());
    const item = new NavigationItem();
    // The edit button moves to the left only where that side is free. Unlike remove, jQuery's
    // detach keeps the tap handler attached just above.
    if (!isPresented) item.leftContent = this.$editButton.detach();
    item.rightContent = $buttons;
    this.navigationItem = item;
  }

  editModeButtonTouchUpInside(): void {
    this.toggleEditing();
  }

  override onCreateView(): void {
    const table = this.ownTable({
      rowHeight: ROW_HEIGHT,
      decorate: (cell) => Object.assign(cell, { editingStyle: CellEditingStyle.DELETE }),
    });
    table.onRow(TableViewEvent.CELL_TAPPED, (row) => this.delegate.bookmarkSelected(row));
    table.onRow(TableViewEvent.DELETE, (_row, index) => {
      // Rows are made one for one and in order from the bookmarks, so a row's index is also the
      // bookmark's.
      this.bookmarks.splice(index, 1);
      this.showBookmarks();
      this.delegate.bookmarkDeleted();
    });
    this.$el.append(table.el, this.$emptyNotice);
    this.showBookmarks();
  }

  /**
   * Rebuilds every row from the array. Once the last bookmark is gone, editing is no longer
   * offered and the notice takes the list's place.
   */
  private showBookmarks(): void {
    const isEmpty = this.bookmarks.length === 0;
    if (this.table) this.table.rows = this.bookmarks.map(toRow);
    this.setEditable(!isEmpty);
    this.$emptyNotice.toggle(isEmpty);
  }
}
