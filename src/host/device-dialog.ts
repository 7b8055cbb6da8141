/** What the app listens for on the whole document. To its popovers, a press in a dialog would be a press outside. */
const APP_INPUT = ['mousedown', 'touchstart', 'keydown'];

/**
 * Shows a dialog of the device above the app, which hears nothing of its presses and keys, nor of Back.
 * Returns what takes it away again.
 */
export function showDeviceDialog(dialog: HTMLDialogElement, onBack?: () => void): () => void {
  const takeBack = (event: Event) => {
    event.stopPropagation();
    onBack?.();
  };
  for (const type of APP_INPUT) dialog.addEventListener(type, (event) => event.stopPropagation());
  addEventListener('backbutton', takeBack, true);
  document.body.append(dialog);
  dialog.showModal();

  return () => {
    removeEventListener('backbutton', takeBack, true);
    dialog.remove();
  };
}
