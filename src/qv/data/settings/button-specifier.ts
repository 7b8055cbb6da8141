import { SettingsSpecifier } from 'qv/data/settings/settings-specifier';
import { SpecifierType } from 'qv/data/settings/specifier-type';

/** A button row. */
export class ButtonSpecifier extends SettingsSpecifier {
  override type: string = SpecifierType.TYPE_BUTTON;
  /** Called on a tap, with the screen as its receiver. */
  callback?(event: JQuery.TriggeredEvent): unknown;
  /** Written to the model on a tap, when there is no callback. */
  value?: unknown;
}
