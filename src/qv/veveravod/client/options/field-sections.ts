import { partition } from 'es-toolkit';
import type { FieldName } from 'platform/engine-protocol/state';
import { clientText } from 'qv/utils/localization-string-handler';

/** Fields under a heading. */
export interface FieldSection {
  name?: string;
  fields: Required<FieldName>[];
}

const repeatsItsField = ({ name, fields }: FieldSection) => fields.length === 1 && fields[0].name === name;

/** Gathers the columns of a single field into a first section, since their own headings would only repeat their rows. */
export function gatherPlainColumns(sections: FieldSection[]): FieldSection[] {
  const [plain, others] = partition(sections, repeatsItsField);
  if (plain.length === 0) return others;
  return [{ name: clientText('Columns'), fields: plain.flatMap(({ fields }) => fields) }, ...others];
}
