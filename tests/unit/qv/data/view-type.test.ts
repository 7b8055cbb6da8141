/*
 * Checks that a view type is found only by its exact word, so even the inherited object key
 * 'constructor' gives undefined, and that a container fails validation.
 */
import { ViewType } from 'qv/data/view-type';
import { expect, test } from 'vitest';

test('only exact words name a view type, and a container is not a valid one', () => {
  const types = ['CATALOG_CUBE', 'QUENTO', 'roven', 'constructor'].map(ViewType.fromZPXViewType);
  expect(types).toEqual([ViewType.DORVAN, undefined, undefined, undefined]);
  expect(() => ViewType.validate(ViewType.CONTAINER)).toThrow('InvalidType');
  expect(ViewType.prettify('CATALOG_CUBE')).toBe('CatalogCube');
  expect(ViewType.classify('CATALOG_SIMPLE_LIST')).toBe('catalog-simple_list');
});
