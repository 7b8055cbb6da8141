import { SpecifierType } from 'qv/data/settings/specifier-type';
import { TextSpecifier } from 'qv/data/settings/text-specifier';

/** A field for an address. */
export class UrlSpecifier extends TextSpecifier {
  override type: string = SpecifierType.TYPE_URL;
}
