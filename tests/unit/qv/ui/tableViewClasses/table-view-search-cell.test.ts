/*
 * Tests the delayed search of a TableViewSearchCell with simulated time, and the key handling of a
 * SelectionManager.
 */
import { SelectionManager } from 'qv/ui/tableViewClasses/selection-manager';
import { TableViewSearchCell } from 'qv/ui/tableViewClasses/table-view-search-cell';
import { useFrames } from 'support/frames';
import { expect, test, vi } from 'vitest';

useFrames();

test('it searches once per pause, clears once when the text gets too short, and rests while disabled', () => {
  const cell = new TableViewSearchCell();
  const log: string[] = [];
  cell.delegate = { search: (text) => log.push(text), clear: () => log.push('clear') };
  const type = (...texts: string[]) => {
    for (const text of texts) {
      cell.getPart('inputField').val(text).trigger('input');
      // Each text stays 1 ms short of the 300 ms pause, so only the last one of a series is
      // searched.
      vi.advanceTimersByTime(299);
    }
    vi.advanceTimersByTime(1);
  };
  type('s', 'sa', 'sal');
  type('s');
  type('');
  cell.getPart('inputField').val('store').trigger('input');
  // The search for "store" is still waiting here and goes out nevertheless. The typing and
  // clearing that follow must log nothing.
  cell.enabled = false;
  type('sales');
  cell.clearInput();
  expect(log).toEqual(['sal', 'clear', 'store']);

  cell.enabled = true;
  cell.$clearButton.trigger('tap');
  expect([cell.getSearchText(), log.at(-1), log.length]).toEqual(['', 'clear', 4]);
});

test('the selection manager compares keys as texts', () => {
  const manager = new SelectionManager<string>();
  expect([manager.select(2), manager.select('2', 'late'), manager.toggle(1, 'one')]).toEqual([true, false, true]);
  // Selecting "2" again changed nothing, so its late data was not stored and key 2 adds no entry
  // to the data.
  expect([manager.toArray(), manager.toDataArray()]).toEqual([['1', '2'], ['one']]);
  expect([manager.toggle('1'), manager.deselect(2), manager.isEmpty()]).toEqual([false, true, true]);
});
