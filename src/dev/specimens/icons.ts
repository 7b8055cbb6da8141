/*
 * Shows each icon class found in the generated stylesheet, with its name as the label.
 */
import { section } from 'dev/specimen';
import sheet from 'generated/icons.css?raw';
import { $ } from 'platform/page';

export function show(holder: HTMLElement): void {
  // Only class selectors at the very start of a line match, so `.add-icon::before` yields
  // 'add-icon'.
  const classes = Array.from(sheet.matchAll(/^\.([\w-]+)/gm), ([, name]) => name);
  $(section(holder, 'Icons'))
    .addClass('dev-icons')
    .append(classes.map((name) => $('<div>', { class: `font-icon top ${name}`, text: name })));
}
