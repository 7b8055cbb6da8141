/*
 * Lists the parameter sets kept in a library item and acts as delegate for the screen that edits
 * one. Operations mark a set with a status, store the list back in the item and let failures
 * change it later. The item's change event redraws the rows, whose status texts, deletability and
 * progress bar are derived from the sets. Tapping a row switches the document to that set or
 * requests its file, while the accessory opens the set for viewing or editing.
 */
import 'css/options/parameters.css';
import type { ParameterRecord } from 'platform/engine-protocol/document';
import { setProperties } from 'platform/set-properties';
import { ParametersApi } from 'qv/api/parameters-api';
import type { AppServiceResource } from 'qv/client/appService/app-service-resource';
import { isPhone } from 'qv/data/device/form-factor';
import { ParameterSet, type ParameterSetStatus } from 'qv/data/parameters/parameter-set';
import { Library } from 'qv/library/library';
import { LibraryItem } from 'qv/library/library-item';
import { explanationOf } from 'qv/storage/download-failure';
import { Alert } from 'qv/ui/alert';
import { ProgressBar } from 'qv/ui/progress-bar';
import { iconButton } from 'qv/ui/screens/bar-button';
import { CellAccessoryType } from 'qv/ui/tableViewClasses/cell-accessory-type';
import { CellEditingStyle } from 'qv/ui/tableViewClasses/cell-editing-style';
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { SelectionMode } from 'qv/ui/tableViewClasses/selection-mode';
import type { TableViewCell2 } from 'qv/ui/tableViewClasses/table-view-cell2';
import { TableViewEvent } from 'qv/ui/tableViewClasses/table-view-event';
import { clientText, getString } from 'qv/utils/localization-string-handler';
import { TableScreen } from 'qv/veveravod/client/options/table-screen';
import { ParameterSetViewController } from 'qv/veveravod/client/parameters/parameter-set-view-controller';
import { afterFailure, currentSets, isBusy } from 'qv/veveravod/client/parameters/parameter-sets';

export interface ParameterSetsOptions {
  libraryItem: LibraryItem;
  /** The open document's, of which the original set is made. */
  parameters?: ParameterRecord[];
  appServiceResource?: AppServiceResource | null;
}

interface SetRow {
  label: string | null;
  detailLabel?: string;
  set: ParameterSet;
}

const STATUS_KEYS: Record<ParameterSetStatus, string> = {
  added: 'Getting new parameter set from server',
  deleted: 'Removing parameter set',
  updated: 'Updating parameter set',
  error: 'Server could not complete the request',
};
/**
 * The answer that stands for the first of the alert's `otherButtons`.
 */
const TRY_LATER = 0;

/**
 * The original set and the one in use can be viewed, but neither changed nor deleted.
 */
const isLocked = (set: ParameterSet) => set.original || set.selected;
/** A download that outlived its set would leave a file that nothing names. */
const isDeletable = (set: ParameterSet) => !isLocked(set) && !isBusy(set);

/** A document's parameter sets, to switch between, open, delete and add to. Every change is saved in the item. */
export class ParameterSetsViewController extends TableScreen<SetRow> {
  readonly libraryItem: LibraryItem;
  /** True once the possible values have been fetched; they are then on the original set's parameters. */
  currentValues = false;

  private readonly appServiceResource?: AppServiceResource | null;
  /**
   * The bar is kept with the download it belongs to, so that redrawing the rows can tell whether
   * it is still the right one.
   */
  private progress?: { download: JQuery.Promise<unknown>; bar: ProgressBar };

  constructor({ libraryItem, parameters, appServiceResource }: ParameterSetsOptions) {
    super({ title: clientText('Parameters'), classes: 'parameter-sets-view-controller' });
    this.libraryItem = libraryItem;
    this.appServiceResource = appServiceResource;
    if (parameters) this.parameterSets = currentSets(libraryItem, parameters);
    // Registered with this screen as context, which lets `destroy` remove its listener without
    // touching others on the item.
    libraryItem.on(LibraryItem.EVENT_CHANGE, () => this.showRows(), this);

    const $add = iconButton('part-action-add add-icon', 'Add', () => this.createSet());
    const $edit = iconButton('part-action-edit edit-icon', 'Edit', () => this.toggleEditing());
    if (!isPhone()) this.navigationItem.leftContent = $edit;
    this.navigationItem.rightContent = isPhone() ? $add.add($edit) : $add;
    this.$editButton = $edit;
  }

  get parameterSets(): ParameterSet[] {
    return this.libraryItem.parameterSets;
  }

  set parameterSets(sets: ParameterSet[]) {
    this.libraryItem.parameterSets = sets;
  }

  /** Shows the set's status while the operation runs, and offers a retry if it fails. See `afterFailure`. */
  applyPendingOperation(operation: JQuery.Promise<unknown>, set: ParameterSet): void {
    // The status was changed on a set in place, so a new array is assigned to pass the list
    // through the item's setter.
    this.parameterSets = [...this.parameterSets];
    // Read now, because the set's status may be different by the time the operation fails.
    const { status } = set;
    // A removal gets no failure handler, and so no alert.
    if (status === ParameterSet.STATUS_DELETE) return;
    operation.fail(async (failure: unknown) => {
      const outcome = `${clientText('The parameters could not be').trimEnd()} ${clientText(status ?? ParameterSet.STATUS_UPDATE)}`;
      const answer = await Alert.show({
        title: clientText('Download Failed'),
        message: [outcome, explanationOf(failure)].join('\n\n').trimEnd(),
        cancelButton: getString('Cancel'),
        otherButtons: [clientText('Try Later')],
      });
      // The list is read again after the answer, since it may have changed while the alert was
      // open.
      this.parameterSets = afterFailure(this.parameterSets, set, answer === TRY_LATER);
    });
  }

  override onCreateView(): void {
    this.createTable({ rowHeight: CellHeight.SINGLE, decorate: (cell, { set }) => this.decorate(cell, set) })
      .onRow(TableViewEvent.CELL_TAPPED, ({ set }) => this.choose(set))
      .onRow(TableViewEvent.ACCESSORY_TAPPED, ({ set }) => this.openSet(set))
      .onRow(TableViewEvent.DELETE, ({ set }) => {
        // Marked before the call, because `applyPendingOperation` recognises a removal by this
        // status.
        set.status = ParameterSet.STATUS_DELETE;
        this.applyPendingOperation(ParametersApi.removeParameterSet(this.libraryItem, set), set);
      });
  }

  override destroy(): void {
    this.libraryItem.off(LibraryItem.EVENT_CHANGE, null, this);
    this.progress?.bar.destroy();
    super.destroy();
  }

  protected get rows(): SetRow[] {
    return this.parameterSets.map((set) => ({
      label: set.name,
      detailLabel: set.status ? clientText(STATUS_KEYS[set.status]) : undefined,
      set,
    }));
  }

  protected override showRows(): void {
    // Detached before the rows are made again: jQuery's `detach` keeps the element's handlers and
    // data, and `decorate` puts it into its new cell.
    this.progress?.bar.$el.detach();
    super.showRows();
    // Editing is offered only while at least one set can be deleted.
    this.setEditable(this.parameterSets.some(isDeletable));
  }

  private decorate(cell: TableViewCell2, set: ParameterSet): void {
    cell.accessoryType = CellAccessoryType.DETAIL_DISCLOSURE_BUTTON;
    cell.selectionMode = SelectionMode.SINGLE;
    cell.selected = set.selected;
    cell.editingStyle = isDeletable(set) ? CellEditingStyle.DELETE : CellEditingStyle.NONE;
    cell.className = set.status === ParameterSet.STATUS_ERROR ? 'state-error' : null;
    // There is a single bar, so with several busy sets only the last in the list shows it.
    const showsProgress = set === this.parameterSets.findLast(isBusy);
    const bar = showsProgress ? this.progressBar() : undefined;
    if (bar) cell.$el.append(bar.el);
  }

  /** The one bar, which follows the item's latest download for as long as that runs. */
  private progressBar(): ProgressBar | undefined {
    const download = ParametersApi.getProgressPromise(this.libraryItem);
    // Also covers the case of no download at all, where the state is undefined.
    if (download?.state() !== 'pending') return undefined;
    // Redrawing during the same download reuses its bar and adds no further handlers.
    if (this.progress?.download === download) return this.progress.bar;

    const bar = setProperties(new ProgressBar({ label: getString('Downloading') }), { indefinite: true });
    this.progress?.bar.destroy();
    this.progress = { download, bar };
    // The handlers hold their own `bar`, so a late event of an earlier download cannot move the
    // current one.
    download.always(() => bar.$el.detach());
    download.progress(({ loaded, total }: ProgressEvent) => {
      // 50 of 200 bytes gives 0.25.
      bar.progress = loaded / total;
    });
    return bar;
  }

  private choose(set: ParameterSet): void {
    // A tap while the set is being fetched does nothing, which avoids a second request.
    if (ParametersApi.isFetching(set)) return;
    // A failed set, or one without a file yet, is requested again instead of opened. Otherwise
    // only an idle set that is not already in use is switched to.
    if (set.status === ParameterSet.STATUS_ERROR || !set.path) {
      set.status = ParameterSet.STATUS_UPDATE;
      this.applyPendingOperation(ParametersApi.updateParameterSet(this.libraryItem, set), set);
    } else if (!set.status && !set.selected) {
      this.switchTo(set);
    }
  }

  private switchTo(chosen: ParameterSet): void {
    const { libraryItem: item, appServiceResource } = this;
    // Compared by identity, so exactly the tapped object ends up selected and the flag is cleared
    // on the others.
    this.parameterSets = this.parameterSets.map((set) => Object.assign(set, { selected: set === chosen }));
    // `choose` gets here only with a set that has a path, which is what ties a set to its entry in
    // `files`.
    item.selectedFileIndex = item.files.findIndex(({ path }) => path === chosen.path);
    Library.getInstance().reopenDocument(item, appServiceResource);
  }

  private openSet(set: ParameterSet): void {
    // A set with a running operation does not open, but a failed one does, so that its values can
    // be corrected.
    if (set.status && set.status !== ParameterSet.STATUS_ERROR) return;
    this.push(new ParameterSetViewController({ delegate: this, parameterSet: set, readOnly: isLocked(set) }));
  }

  private createSet(): void {
    // A new set starts from the first set's parameters, the same set that receives the fetched
    // values.
    const { parameters } = this.parameterSets[0] ?? {};
    this.push(new ParameterSetViewController({ delegate: this, parameters }));
  }
}
