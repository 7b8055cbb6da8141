/** A "keydown" handler that lets Enter and the space bar press an element that is no native button. */
export function onActivationKey(press: (element: HTMLElement) => void): (event: JQuery.KeyDownEvent) => void {
  return (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    // A scroll view would take the space bar for "page down".
    event.stopPropagation();
    press(event.currentTarget);
  };
}
