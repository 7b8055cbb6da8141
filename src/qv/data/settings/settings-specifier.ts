import type { Condition } from 'qv/data/settings/conditions';

/** Describes one setting or group of a form. The screens read fields only, so a plain record serves as well. */
export class SettingsSpecifier {
  /** A `SpecifierType`. */
  type?: string;
  /** The path of the value in the form's model. A group's key is put in front of its items' keys. */
  key?: string;
  title?: string;
  /** The detail of a title or child row, or the label of a button. */
  label?: string;
  className?: string;
  /** It is shown only while all of these hold. */
  conditions?: Condition[];
}
