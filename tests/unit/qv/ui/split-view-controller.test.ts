/*
 * Checks the two columns of a split view: how they share the width, what content they accept, and
 * how a screen placed in one follows the life cycle of the whole.
 */
import { $ } from 'platform/page';
import { SplitViewController } from 'qv/ui/split-view-controller';
import { LIFE_CYCLE, plainScreen, recordEvents, useStage } from 'support/screens';
import { expect, test } from 'vitest';

test('the fixed column follows the rule and the width', () => {
  const split = new SplitViewController({ staticWidth: 280 });
  useStage({ width: 800 }).append(split.el);
  const widths = () => Array.from(split.$el.children(), (column) => column.offsetWidth);
  expect(widths()).toEqual([280, 520]);
  split.layoutRule = 'fluid';
  // Under this rule the second column has the fixed 280 px and the first takes the rest of the
  // 800.
  expect(widths()).toEqual([520, 280]);
  split.staticWidth = null;
  // Without a fixed width the columns share the 800 px as 60 to 40 percent.
  expect(widths()).toEqual([480, 320]);
  split.destroy();
});

test('a column takes a screen or an element, refuses anything else, and its screen is destroyed with it', () => {
  const split = new SplitViewController();
  const screen = plainScreen('Portals');
  const log = recordEvents(screen, [...LIFE_CYCLE, 'view_destroyed']);
  split.leftContent = screen;
  split.rightContent = $('<p>Old</p>');
  // Replaces the earlier paragraph, so Old must no longer appear in the column.
  split.rightContent = $('<p>Folders</p>')[0];
  expect(() => Object.assign(split, { leftContent: 'text' })).toThrow(TypeError);
  expect(Array.from(split.$el.children(), (column) => column.textContent)).toEqual(['Portals', 'Folders']);
  expect(screen.parentViewController).toBe(split);
  split.destroy();
  expect(log).toEqual(['view_will_appear', 'view_did_appear', 'view_destroyed']);
});
