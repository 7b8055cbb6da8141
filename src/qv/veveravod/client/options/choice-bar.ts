/*
 * Puts a segmented button bar into a full-width row and turns its property changes into one
 * callback with the chosen value.
 */
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Button, type ButtonOptions } from 'qv/ui/button';
import { ButtonBar } from 'qv/ui/button-bar';
import { View2 } from 'qv/ui/view2';
import { FULL_ROW } from 'qv/veveravod/client/options/rows';

/** A row that holds a segmented control. */
export class ChoiceBar<Value> extends View2 {
  readonly bar: ButtonBar<Value>;
  private readonly buttons: Button<Value>[];

  constructor(key: string, choices: ButtonOptions<Value>[], selected: Value, onChoice: (value: Value) => void) {
    super({ ...FULL_ROW, className: 'choice-bar' });
    this.bar = new ButtonBar({ key });
    this.buttons = choices.map((choice) => new Button(choice));
    for (const button of this.buttons) this.bar.addChild(button);
    // Selected before the listener is attached, so the initial choice does not call `onChoice`.
    this.bar.selectedValue = selected;
    this.bar.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path }) => {
      const value = this.bar.selectedValue;
      // Only a change under the bar's own key counts, and an empty selection (null) is not passed
      // on.
      if (path === key && value !== null) onChoice(value);
    });
    this.addChild(this.bar);
  }

  override destroy(): this {
    for (const part of [this.bar, ...this.buttons]) part.destroy();
    return super.destroy();
  }
}
