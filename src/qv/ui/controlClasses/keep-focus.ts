/** Lets a press on the button leave the focus where it is, so that a user who clears a field goes on typing in it. */
export function keepFocus($button: JQuery): JQuery {
  return $button.on('mousedown tap', (event) => event.preventDefault());
}
