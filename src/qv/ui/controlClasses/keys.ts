import { $ } from 'platform/page';

/** The code of every key that an input method has taken for itself. */
const INPUT_METHOD_KEY = 229;

/** A "keydown" handler that lets Enter and the space bar press an element that is no native button. */
export function onActivationKey(press: (element: HTMLElement) => void): (event: JQuery.KeyDownEvent) => void {
  return (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // A control inside has keys of its own.
    if (event.target !== event.currentTarget) return;
    event.preventDefault();
    // A scroll view would take the space bar for "page down".
    event.stopPropagation();
    press(event.currentTarget);
  };
}

/** The same, for an element that listens to taps. */
export const tapOnKey = onActivationKey((element) => void $(element).trigger('tap'));

/**
 * Calls back when Enter has been pressed and released in a field. A release alone doesn't count: its press may have
 * confirmed a word of an input method, or worked the button that then handed the focus to the field.
 */
export function onEnterKey($field: JQuery, callback: () => void): void {
  let isPressed = false;
  $field.on('keydown', ({ key, which, originalEvent }) => {
    if (key === 'Enter' && !originalEvent?.repeat) isPressed = which !== INPUT_METHOD_KEY;
  });
  $field.on('keyup', ({ key }) => {
    if (key !== 'Enter' || !isPressed) return;
    isPressed = false;
    callback();
  });
}
