import { swallowEvent } from 'qv/utils/swallow-event';

/** Keeps the pointer, and clicks that are already on their way, from an element, or lets them in again. */
export function setInputBlocked(element: HTMLElement, isBlocked: boolean): void {
  element.style.pointerEvents = isBlocked ? 'none' : '';
  if (isBlocked) element.addEventListener('click', swallowEvent, true);
  else element.removeEventListener('click', swallowEvent, true);
}

/** Blocks the input of these elements. Returns what undoes it. */
export function blockInput($elements: JQuery): () => void {
  for (const element of $elements) setInputBlocked(element, true);
  return () => {
    for (const element of $elements) setInputBlocked(element, false);
  };
}
