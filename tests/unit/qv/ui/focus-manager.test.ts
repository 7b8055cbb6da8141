/*
 * Runs the focus history on plain objects that carry just the two flags. A request moves the focus
 * flag to the new view, and a resignation hands it back along the history.
 */
import { FocusManager } from 'qv/ui/focus-manager';
import { expect, test } from 'vitest';

const views = (count: number) => Array.from({ length: count }, () => ({ focus: false, focusable: true }));

test('the focus goes back to the nearest earlier view that can still take it', () => {
  const manager = new FocusManager();
  const [a, b, c] = views(3);
  for (const view of [a, b, c]) manager.requestFocus(view);
  expect([a.focus, b.focus, c.focus]).toEqual([false, false, true]);

  // With true as second argument, b is out for good: c's resignation skips it, and its own later
  // request is ignored.
  manager.resignFocus(b, true);
  expect(c.focus).toBe(true);
  manager.resignFocus(c);
  expect(manager.focusedView).toBe(a);
  manager.requestFocus(b);
  expect([a.focus, b.focus, c.focus]).toEqual([true, false, false]);
});

test('the history forgets all but the last 50 views', () => {
  const manager = new FocusManager();
  const [first, ...rest] = views(51);
  for (const view of [first, ...rest]) manager.requestFocus(view);
  // Resigning from the newest back empties the 50 remembered views; the first of the 51 has
  // already dropped out.
  for (const view of rest.reverse()) manager.resignFocus(view, true);
  expect(manager.focusedView).toBeUndefined();
  expect(first.focus).toBe(false);
});
