import 'css/locks.css';
import { $ } from 'platform/page';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { raiseLayer } from 'qv/ui/layers';

/** The page beneath is hidden for as long as there is a lock. Both may be up at once. */
function hideLockedPage(): void {
  document.body.classList.toggle('locked', document.querySelector('.lock-layer') !== null);
}

/**
 * Covers the app with the content, until the function that it answers is called. The layer is a modal dialog, so all
 * that lies beneath it, or comes later, is out of reach of pointers, the keyboard and screen readers. Back does nothing.
 */
export function showLockLayer($content: JQuery): () => void {
  const layer = Object.assign(document.createElement('dialog'), { className: 'lock-layer', tabIndex: -1 });
  const show = () => {
    layer.showModal();
    // A button that had the focus would be pressed by the Enter that submits.
    layer.focus();
  };
  layer.setAttribute('closedby', 'none');
  // Browsers that don't know that attribute let Escape close any dialog.
  layer.onclose = () => layer.isConnected && show();
  $(layer).append($content).appendTo(document.body);
  hideLockedPage();
  const leaveLayer = raiseLayer({ element: layer, isModal: true });
  BackButtonController2.sharedInstence().push(() => {}, layer);
  show();
  return () => {
    leaveLayer();
    layer.remove();
    hideLockedPage();
  };
}
