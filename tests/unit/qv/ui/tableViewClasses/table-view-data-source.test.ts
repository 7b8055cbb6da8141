/*
 * Checks that a TableViewDataSource keeps four things in step: the flat item list, the section
 * records, the lists it was given and the selected indices. sourceOf() turns each text into a
 * section with one cell per letter, so results can be compared as texts. The later tests cover the
 * order of selection events, the selection limits and the conversion of flat indices.
 */
import { ArrayList } from 'qv/collections/array-list';
import type { CollectionEvent } from 'qv/events/collection-event';
import { TableViewDataSource } from 'qv/ui/tableViewClasses/table-view-data-source';
import { TableViewUtil } from 'qv/ui/tableViewClasses/table-view-util';
import { recordEvents } from 'support/screens';
import { expect, test } from 'vitest';

type Source = TableViewDataSource<string>;

function sourceOf(...sections: string[]): Source {
  const source = new TableViewDataSource<string>();
  // The second section gets an ArrayList and the others plain arrays, so that changes must reach
  // both kinds.
  source.hierarchicalData = sections.map((items, index) => ({
    headerText: items,
    data: index === 1 ? new ArrayList([...items]) : [...items],
  }));
  return source;
}

test.each<[string, (source: Source) => void, string[], string]>([
  ['a move within a section', (source) => source.reorderCell(0, 0, 0, 2), ['bca', 'def', 'gh'], 'aeh'],
  ['a move to a later section', (source) => source.reorderCell(0, 0, 1, 1), ['bc', 'daef', 'gh'], 'aeh'],
  ['a move to an earlier section', (source) => source.reorderCell(2, 1, 0, 1), ['ahbc', 'def', 'g'], 'aeh'],
  ['moving a section up', (source) => source.reorderSection(2, 0), ['gh', 'abc', 'def'], 'aeh'],
  ['moving a section down', (source) => source.reorderSection(0, 1), ['def', 'abc', 'gh'], 'aeh'],
  ['deleting a cell', (source) => source.deleteCell(4), ['abc', 'df', 'gh'], 'ah'],
  ['deleting a section', (source) => source.deleteSection(0), ['def', 'gh'], 'eh'],
])(
  '%s keeps the items, the records, the given lists and the selection in step',
  (_name, change, sections, selected) => {
    const source = sourceOf('abc', 'def', 'gh');
    // In "abcdefgh" these are a, e and h.
    source.selectedIndices = [0, 4, 7];
    change(source);
    const items = source.data?.join('') ?? '';
    // Cutting the flat list by the start and length of each record shows whether the records still
    // match the items.
    expect(source.sections?.map(({ start, length = 0 }) => items.slice(start, start + length))).toEqual(sections);
    expect(source.hierarchicalData?.map(({ data }) => [...(data as string[])].join(''))).toEqual(sections);
    // The order counts too. Once h has moved in front of e the result is still "aeh", so the
    // indices keep their order and are not sorted.
    expect(source.selectedIndices.map((index) => items[index]).join('')).toBe(selected);
  },
);

test('a single selection announces the old cell, the new cell and the header', () => {
  const source = sourceOf('abcd');
  source.headerRendererFunction = (data) => ({ data });
  source.selectCell(1);
  const log = recordEvents(source, ['propertyChange']);
  // Cells report their selected flag, and false passes the first operator. Headers have none, so
  // their selectionState is logged.
  source.on('collectionChange', (_event, { location, items }: CollectionEvent<Record<string, unknown>>) => {
    log.push(`${location} ${items?.[0].selected ?? items?.[0].selectionState}`);
  });
  source.selectCell(3);
  expect(log).toEqual(['1 false', '3 true', 'propertyChange', '0 partiallySelected']);
});

test('toggling a section stops at the limits, and says so', () => {
  const source = Object.assign(sourceOf('a', 'bcde'), { multipleSelectionEnabled: true, maxSelections: 3 });
  const log = recordEvents(source, ['selectionPrevent', 'deselectionPrevent']);
  source.selectCell(0);
  source.selectSection(1);
  // Index 0 is taken, so a maximum of 3 lets in only 1 and 2 of section 1. Without a maximum the
  // next call adds 3 and 4. The last one removes cells from the front until the minimum of 2 is
  // reached, which leaves 0 and 4.
  expect(source.selectedIndices).toEqual([0, 1, 2]);
  Object.assign(source, { maxSelections: -1, minSelections: 2 }).selectSection(1);
  source.selectSection(1);
  expect(source.selectedIndices).toEqual([0, 4]);
  expect(log).toEqual(['selectionPrevent', 'deselectionPrevent']);
});

test('flat indices skip empty sections, and are refused past the end', () => {
  const source = sourceOf('ab', '', 'cde');
  // Indices 0 and 1 belong to the first section and the second has none, so 2 is the first cell of
  // the third.
  expect(TableViewUtil.toSectionAndCellIndex(2, source)).toEqual({ sectionIndex: 2, cellIndex: 0 });
  expect(source.getSectionForIndex(2)).toBe(2);
  expect(() => TableViewUtil.toSectionAndCellIndex(5, source)).toThrow('Invalid index: 5.  Only 5 cells total.');
  expect(() => source.deleteSection(3)).toThrow('Invalid sectionIndex: 3.  Only 3 sections total.');
});
