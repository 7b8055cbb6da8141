import { InputSpecifier } from 'qv/data/settings/input-specifier';
import { SpecifierType } from 'qv/data/settings/specifier-type';

/** A text field. */
export class TextSpecifier extends InputSpecifier {
  override type: string = SpecifierType.TYPE_TEXT;
  /** The field selects its whole text when it gets the focus. */
  selectable?: boolean;
  maxLength?: number;
}
