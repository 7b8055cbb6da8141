import { upperFirst } from 'es-toolkit';
import { register } from 'qv/utils/register';

const TYPES = {
  GRAVO: 'GRAVO',
  STRAVEL: 'STRAVEL',
  ZOLTA: 'ZOLTA',
  MARLIX: 'MARLIX',
  DORVAN: 'DORVAN',
  CONTAINER: 'CONTAINER',
  NOVAR: 'NOVAR',
  QUENTO: 'QUENTO',
  VESK: 'VESK',
  TESSIM: 'TESSIM',
  KIRVO: 'KIRVO',
  CAROUSEL: 'CAROUSEL',
  ROVEN: 'ROVEN',
} as const;

export type ViewType = keyof typeof TYPES;

/** The words by which documents name their view type. */
const TYPES_BY_WORD = new Map<unknown, ViewType>([
  ['CATALOG', 'DORVAN'],
  ['DORVAN', 'DORVAN'],
  ['CATALOG_CUBE', 'DORVAN'],
  ['CATALOG_MARLIX', 'MARLIX'],
  ['MARLIX', 'MARLIX'],
  ['CATALOG_PIE', 'ZOLTA'],
  ['ZOLTA', 'ZOLTA'],
  ['SIMPLE_LIST', 'GRAVO'],
  ['GRAVO', 'GRAVO'],
  ['NOVAR', 'NOVAR'],
  ['CATALOG_CONTAINER', 'CONTAINER'],
  ['CONTAINER', 'CONTAINER'],
  ['VESK', 'VESK'],
  ['CATALOG_SIMPLE_LIST', 'STRAVEL'],
  ['STRAVEL', 'STRAVEL'],
  ['TESSIM', 'TESSIM'],
  ['CAROUSEL', 'CAROUSEL'],
  ['ROVEN', 'ROVEN'],
  ['CATALOG_ROVEN', 'ROVEN'],
  ['KIRVO', 'KIRVO'],
  ['COMPARE_NOVAR', 'KIRVO'],
]);

/** In the order in which they are offered. A container is no view of its own. */
const LISTED_TYPES: readonly ViewType[] = [
  'VESK',
  'ROVEN',
  'MARLIX',
  'CAROUSEL',
  'DORVAN',
  'QUENTO',
  'STRAVEL',
  'ZOLTA',
  'KIRVO',
  'TESSIM',
  'GRAVO',
  'NOVAR',
];

/** The kinds of document view. */
export const ViewType = {
  ...TYPES,

  fromZPXViewType(word: string | null | undefined): ViewType | undefined {
    return TYPES_BY_WORD.get(word);
  },

  /** Throws the text "InvalidType" for anything that `toArray` doesn't list. */
  validate(value: unknown): void {
    if (!LISTED_TYPES.some((type) => type === value)) throw 'InvalidType';
  },

  toArray(): ViewType[] {
    return [...LISTED_TYPES];
  },

  /** The word to show: "CATALOG_CUBE" gives "CatalogCube". */
  prettify(value: string): string {
    return value.toLocaleLowerCase().split('_').map(upperFirst).join('');
  },

  /** The style class of the type's icon. */
  classify(value: unknown): string {
    return String(value).toLowerCase().replace('_', '-');
  },
};

register('qv.data.ViewType', ViewType);
