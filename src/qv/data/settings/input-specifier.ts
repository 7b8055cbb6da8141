import { SettingsSpecifier } from 'qv/data/settings/settings-specifier';

/** A setting whose value the user enters. */
export class InputSpecifier extends SettingsSpecifier {
  placeholder?: string;
}
