import { InputSpecifier } from 'qv/data/settings/input-specifier';
import { SpecifierType } from 'qv/data/settings/specifier-type';

/** A row with a switch. */
export class CheckboxSpecifier extends InputSpecifier {
  override type: string = SpecifierType.TYPE_CHECKBOX;
  /** The switch's state while the model holds no value. */
  checked?: boolean;
}
