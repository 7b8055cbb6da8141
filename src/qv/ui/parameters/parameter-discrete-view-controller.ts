/*
 * Lists a parameter's values for a single or a multiple choice. The model holds the choice as
 * texts under one key, and each change of the model is matched against the parameter's values to
 * give its current values. A custom value must therefore join the parameter's values before it is
 * selected, or the match would not find it. The parameter is changed in place.
 */
import { uniq } from 'es-toolkit';
import type { ParameterRecord, ParameterValueRecord } from 'platform/engine-protocol/document';
import { setProperties } from 'platform/set-properties';
import { DataType } from 'qv/data/data-type';
import { ParameterType } from 'qv/data/parameters/parameter-type';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { ParameterCustomValueViewController } from 'qv/ui/parameters/parameter-custom-value-view-controller';
import { SettingsViewController2 } from 'qv/ui/settings-view-controller2';
import { ViewController } from 'qv/ui/view-controller';
import type { View2 } from 'qv/ui/view2';
import { getString } from 'qv/utils/localization-string-handler';
import { createLinkCell } from 'qv/veveravod/client/options/rows';

/**
 * One key for both kinds of list: a multiple choice keeps an array under it, a single choice one
 * text.
 */
const KEY = 'multiSelect';

/** The document may give as a number what the server lists as a text. */
const keyOf = ({ value }: ParameterValueRecord) => String(value);

/** Picks one or several of a parameter's values. Unless it is constrained, the user may add to them. */
export class ParameterDiscreteViewController extends SettingsViewController2 {
  private readonly parameter: ParameterRecord;
  private addCell?: View2;

  constructor({ parameter }: { parameter: ParameterRecord }) {
    super({ fullScreenView: true, classes: 'parameter-discrete-view-controller' });
    this.parameter = parameter;
    // Selecting before the listener is added means that opening the screen does not write to the
    // parameter.
    this.select(parameter.currentValues?.map(keyOf) ?? []);
    this.model.on(PropertyChangeEvent.PROPERTY_CHANGE, () => this.onSelection());
  }

  override onCreateView(): void {
    const { isMultiple, parameter } = this;
    if (!parameter.isConstrained) {
      this.addCell = createLinkCell(getString('veveravod_client.Add Custom Value'), () => this.askForValue());
    }
    const requirement = getString('veveravod_client.Requires minimum one active Parameter');
    this.groups = [
      {
        type: isMultiple ? SettingsViewController2.TYPE_MULTI : SettingsViewController2.TYPE_RADIO,
        key: KEY,
        ...this.choices,
        tabBar: isMultiple ? {} : null,
        header: this.addCell,
        footerText: parameter.isOptional === false ? requirement : undefined,
      },
    ];
    super.onCreateView();
  }

  /**
   * Each onCreateView of an unconstrained parameter makes a new cell, so the old one goes with the
   * view.
   */
  override onDestroyView(): void {
    super.onDestroyView();
    this.addCell?.destroy();
  }

  private get isMultiple(): boolean {
    return this.parameter.type === ParameterType.MULTIPLE_DISCRETE_VALUE;
  }

  private get values(): ParameterValueRecord[] {
    return this.parameter.values ?? [];
  }

  /**
   * Titles and values run in parallel, so both must come from the same array in the same order.
   */
  private get choices() {
    return {
      titles: this.values.map(({ description, value }) => description ?? value),
      values: this.values.map(keyOf),
    };
  }

  private get selection(): string[] {
    // Brings the forms to one: "a" becomes ["a"], an array stays as it is, and no choice gives an
    // empty array.
    return [this.model.get<string | string[]>(KEY) ?? []].flat();
  }

  private select(keys: string[]): void {
    this.model.set(KEY, this.isMultiple ? keys : keys[0]);
  }

  private onSelection(): void {
    const { values, parameter } = this;
    // Filtering the values, not the keys, keeps the parameter's order: with values 1, 2, 3 and the
    // keys "3" and "1", the result is 1, 3. A key that matches no value drops out.
    const chosen = new Set(this.selection);
    // A required parameter falls back to its first value. This branch stores nothing itself; it
    // counts on the change made by select to lead back here with one key. Without any values there
    // is nothing to fall back to, and an empty list is stored.
    if (chosen.size === 0 && parameter.isOptional === false && values.length > 0) this.select([keyOf(values[0])]);
    else parameter.currentValues = values.filter((value) => chosen.has(keyOf(value)));
  }

  private askForValue(): void {
    const screen = new ParameterCustomValueViewController({ numeric: this.parameter.dataType === DataType.NUMBER });
    // The text is read once the screen has gone, not at each key. It is undefined if the user
    // typed nothing, and then nothing is added.
    screen.on(ViewController.EVENT_VIEW_DID_DISAPPEAR, () => {
      const { customInput } = screen.model;
      if (customInput !== undefined) this.addValue(customInput);
    });
    this.presentingNavigationController?.pushViewController(screen);
  }

  private addValue(value: string): void {
    const { parameter } = this;
    // A known value is not listed twice but only selected; "5" also matches a 5 that the document
    // gives as a number.
    if (!this.values.some((known) => keyOf(known) === value)) {
      const custom = { value, description: value, dataType: parameter.dataType, paramterId: String(parameter.id) };
      parameter.values = [...this.values, custom];
    }
    // Read again here, since the getter now includes the added value.
    const { titles: labels, values } = this.choices;
    setProperties(this.listFor(KEY) ?? {}, { labels, values });
    // This comes last, because onSelection looks the value up in the parameter. A multiple choice
    // keeps what was selected, a single one is replaced.
    this.select(this.isMultiple ? uniq([...this.selection, value]) : [value]);
  }
}
