/*
 * Describes a form entry that holds further entries in `items`, which may themselves be groups.
 */
import { SettingsSpecifier } from 'qv/data/settings/settings-specifier';
import { SpecifierType } from 'qv/data/settings/specifier-type';

/** Settings under one heading. */
export class GroupSpecifier extends SettingsSpecifier {
  override type: string = SpecifierType.TYPE_GROUP;
  items?: SettingsSpecifier[];
  footerText?: string;
}
