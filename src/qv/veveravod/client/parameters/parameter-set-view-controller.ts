/*
 * Edits one parameter set, or a new one, on working copies of its parameters. The copies come from
 * the given set, from the delegate's first set once possible values are known, or from the server,
 * during which a spinner stands in for the rows. Apply writes the copies into a set, starts the
 * server operation and gives both to the delegate, which tracks the outcome; the screen itself
 * leaves without waiting. Each return to the screen rebuilds the rows, so that values changed in a
 * parameter's own screen show up.
 */
import 'css/options/parameters.css';
import type { ParameterRecord } from 'platform/engine-protocol/document';
import { ParametersApi } from 'qv/api/parameters-api';
import { DataType } from 'qv/data/data-type';
import { ParameterSet } from 'qv/data/parameters/parameter-set';
import { ParameterType } from 'qv/data/parameters/parameter-type';
import { ParametersUtil } from 'qv/data/parameters/parameters-util';
import type { LibraryItem } from 'qv/library/library-item';
import { isDarkSkin } from 'qv/styles/skin';
import { Alert } from 'qv/ui/alert';
import { ParameterViewController } from 'qv/ui/parameters/parameter-view-controller';
import { SettingsViewController, type Specifier } from 'qv/ui/settings-view-controller';
import { SpinView } from 'qv/ui/spin-view';
import { ViewController } from 'qv/ui/view-controller';
import { ButtonFactory } from 'qv/utils/button-factory';
import { clientText, getString } from 'qv/utils/localization-string-handler';

/** The list of sets, as one set's screen sees it. */
export interface ParameterSetDelegate {
  readonly libraryItem: LibraryItem;
  parameterSets: ParameterSet[];
  /**
   * Set here after a successful fetch, so that the next new set can start from the first set
   * without asking the server.
   */
  currentValues: boolean;
  /**
   * The set's status must already be assigned when this is called, since the list reads it to
   * decide how to treat a failure.
   */
  applyPendingOperation(operation: JQuery.Promise<unknown>, set: ParameterSet): void;
}

export interface ParameterSetOptions {
  delegate: ParameterSetDelegate;
  readOnly?: boolean;
  /** The set to show or change. */
  parameterSet?: ParameterSet;
  /** Without a set, what a new one starts from. */
  parameters?: ParameterRecord[];
}

const { TYPE_GROUP, TYPE_TEXT, TYPE_TITLE, TYPE_CHILD, TYPE_BUTTON } = SettingsViewController;

/**
 * Descriptions come first: two values described as "A" and "B" give "A, B". Only a range without a
 * description is put into words from its bounds, as dates or as numbers depending on the data
 * type.
 */
function valueText({ type, dataType, currentValues = [] }: ParameterRecord): string {
  const described = currentValues.map(({ description }) => description).join(', ');
  if (described || type !== ParameterType.SINGLE_RANGE_VALUE) return described;
  // A range without any current value leaves both bounds undefined instead of throwing.
  const { lowerValue, upperValue } = currentValues[0] ?? {};
  const { fromSeconds, GetDateRangeDescription, GetNumericRangeDescription } = ParametersUtil;
  return dataType === DataType.DATE
    ? GetDateRangeDescription(fromSeconds(lowerValue), fromSeconds(upperValue))
    : GetNumericRangeDescription(lowerValue, upperValue);
}

/** A parameter whose possible values are not known can at least keep those that it has. */
function workingCopy(parameter: ParameterRecord): ParameterRecord {
  // With `values` empty and one current value, the copy offers that one value. The `slice` matters
  // because `structuredClone` preserves shared references: without it both properties of the clone
  // would be the same array, and adding to one would change the other.
  const { values, currentValues } = parameter;
  return structuredClone({ ...parameter, values: values?.length ? values : currentValues?.slice() });
}

/** The name and the values of one parameter set. It edits a copy, so nothing changes without Apply. */
export class ParameterSetViewController extends SettingsViewController<{ parameterSetName?: string }> {
  private readonly delegate: ParameterSetDelegate;
  private readonly parameterSet?: ParameterSet;
  private isReadOnly = false;
  /** Absent while the possible values are being fetched. */
  private parameters?: ParameterRecord[];
  private spinner?: SpinView;

  constructor({ delegate, readOnly = false, parameterSet, parameters }: ParameterSetOptions) {
    // One of the two is required, since there would otherwise be nothing to show or to fetch.
    if (!parameterSet && !parameters) throw 'Parameters (or ParameterSet) not assigned in constructor';
    super({
      title: parameterSet ? (parameterSet.name ?? '') : clientText('Create New'),
      classes: 'parameter-set-view-controller',
      model: { parameterSetName: parameterSet?.name ?? undefined },
    });
    this.delegate = delegate;
    this.parameterSet = parameterSet;
    this.readOnly = readOnly;
    this.on(ViewController.EVENT_VIEW_WILL_APPEAR, () => this.showParameters());
    // The key is the row's index as text, as `describeGroups` assigns it, so "2" opens the third
    // parameter.
    this.on('child', (_event, key: string) => this.openParameter(Number(key)));
    this.on('button', () => this.deleteSet());

    if (!parameterSet) {
      const $cancel = ButtonFactory.create(ButtonFactory.TYPE_CANCEL);
      this.navigationItem.leftContent = $cancel.on('tap', () => this.leave());
    }
    // A given set wins. For a new one, the first set serves only when its possible values have
    // been fetched; otherwise they are requested now.
    const known = parameterSet ?? (delegate.currentValues ? delegate.parameterSets[0] : undefined);
    if (known) this.parameters = known.parameters.map(workingCopy);
    else if (parameters) this.fetchValues(parameters);
  }

  get readOnly(): boolean {
    return this.isReadOnly;
  }

  set readOnly(readOnly: boolean) {
    this.isReadOnly = readOnly;
    // Changing the mode also swaps the button, so a read-only screen has no Apply. The rows follow
    // when they are next built.
    this.navigationItem.rightContent = readOnly
      ? null
      : ButtonFactory.create({ type: ButtonFactory.TYPE_DONE, label: getString('Apply') }).on('tap', () =>
          this.apply(),
        );
  }

  private fetchValues(parameters: ParameterRecord[]): void {
    const { delegate } = this;
    ParametersApi.getParameters(delegate.libraryItem, parameters)
      .done((filled) => {
        // The first set is updated in place and stays the same object, while the new array passes
        // through the delegate's setter.
        const [original, ...others] = delegate.parameterSets;
        delegate.parameterSets = [Object.assign(original, { parameters: filled }), ...others];
        delegate.currentValues = true;
        // Copied again, so that edits here do not reach the parameters just stored in the first
        // set.
        this.parameters = filled.map(workingCopy);
        this.showParameters();
      })
      .fail(() => {
        // The user has cancelled meanwhile.
        if (!this.parentViewController) return;
        Alert.show({
          title: clientText('Server Error'),
          message: clientText('An error occurred accessing parameter values from the server Please try again later'),
        });
        this.leave();
      });
  }

  private showParameters(): void {
    // This runs on each appearance and again when the values arrive, so a spinner from the earlier
    // run has to go first.
    this.spinner?.hide(0);
    this.spinner = undefined;
    // Without parameters the fetch is still running, and its success calls this method again.
    if (this.parameters) {
      this.groups = this.describeGroups(this.parameters);
      return;
    }
    const label = clientText('Loading parameter values from Orlani Server');
    this.spinner = SpinView.show(this.$el, label, SpinView.SIZE_LARGE, isDarkSkin() ? null : SpinView.THEME_LIGHT);
  }

  private describeGroups(parameters: ParameterRecord[]): Specifier[] {
    const { readOnly } = this;
    const placeholder = clientText('Unnamed Parameter Set');
    const name = { type: TYPE_TEXT, key: 'parameterSetName', placeholder, readonly: readOnly };
    // A row opens a screen of its own only if the set may be changed and the parameter can be
    // edited; any other row is a plain title.
    const rows = parameters.map((parameter, index) => ({
      type: readOnly || !ParameterViewController.canEdit(parameter) ? TYPE_TITLE : TYPE_CHILD,
      key: String(index),
      // Also a row that opens nothing has its values below the name, where there is room for them.
      classes: 'child-row',
      title: parameter.isOptional === false ? `* ${parameter.name}` : parameter.name,
      label: valueText(parameter),
    }));
    const footerText = clientText(readOnly ? 'This parameter set cannot be deleted' : '* Required Parameters');
    const remove = {
      type: TYPE_BUTTON,
      key: 'deleteParameter',
      title: clientText('Delete Parameters'),
      classes: 'delete',
    };
    // The delete group appears only for an existing set that may be changed, as a new one has
    // nothing to remove.
    return [
      { type: TYPE_GROUP, title: getString('Name'), items: [name] },
      { type: TYPE_GROUP, title: clientText('Parameters'), classes: 'parameters-group', items: rows, footerText },
      ...(this.parameterSet && !readOnly ? [{ type: TYPE_GROUP, items: [remove] }] : []),
    ];
  }

  private openParameter(index: number): void {
    const stack = this.presentingNavigationController;
    const parameter = this.parameters?.[index];
    // The parameter passed on is the working copy itself, so changes made in that screen are
    // already here on return.
    stack?.pushViewController(new ParameterViewController({ parameter, parentViewController: stack }));
  }

  private apply(): void {
    const { parameters, parameterSet, delegate } = this;
    // Covers both a tap while the values are still being fetched and a repeated tap after
    // applying.
    if (!parameters) return;
    // Stops before anything is changed or sent; the working copies stay, so the user can fill in
    // the value and apply again.
    if (parameters.some(({ isOptional, currentValues }) => !isOptional && currentValues?.length === 0)) {
      const message = clientText('Please enter a value for all required parameters');
      Alert.show({ title: clientText('Required Parameters'), message });
      return;
    }
    // A second tap, while the screen slides away, finds nothing to apply.
    this.parameters = undefined;
    const typed = this.model.parameterSetName;
    if (parameterSet) {
      const set = this.listed(parameterSet);
      // Remembers the parameters that the existing file was made with. Because of `??=`, a second
      // change before that is cleared keeps the first remembered values.
      if (set.path) set.valuesInFile ??= set.parameters;
      // Everything is assigned before the request is made, because the same object goes to the API
      // and then to the delegate. A cleared name is stored as an empty string here, whereas a new
      // set gets the placeholder name.
      Object.assign(set, { parameters, name: typed ?? '', status: ParameterSet.STATUS_UPDATE });
      delegate.applyPendingOperation(ParametersApi.updateParameterSet(delegate.libraryItem, set), set);
    } else {
      const name = typed || clientText('Unnamed Parameter Set');
      const set = new ParameterSet({ parameters, name, status: ParameterSet.STATUS_ADD });
      delegate.applyPendingOperation(ParametersApi.addParameterSet(delegate.libraryItem, set), set);
    }
    this.leave();
  }

  private deleteSet(): void {
    const { parameterSet: set, delegate } = this;
    // The status doubles as a guard, so a second tap does not send a second removal.
    if (!set || set.status === ParameterSet.STATUS_DELETE) return;
    set.status = ParameterSet.STATUS_DELETE;
    delegate.applyPendingOperation(ParametersApi.removeParameterSet(delegate.libraryItem, set), set);
    this.leave();
  }

  /** The item reads its sets anew when another holder of its record has changed them. */
  private listed(set: ParameterSet): ParameterSet {
    // Matched by id, since the list may hold new objects for the same sets. A set no longer listed
    // is used as it is.
    return this.delegate.parameterSets.find(({ id }) => id === set.id) ?? set;
  }

  private leave(): void {
    this.presentingNavigationController?.popViewController();
  }
}
