function cancel(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Keeps the pointer, and clicks that are already on their way, from these elements. Returns what undoes it. */
export function blockInput($elements: JQuery): () => void {
  $elements.css('pointer-events', 'none');
  for (const element of $elements) element.addEventListener('click', cancel, true);
  return () => {
    $elements.css('pointer-events', '');
    for (const element of $elements) element.removeEventListener('click', cancel, true);
  };
}
