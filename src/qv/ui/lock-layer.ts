import 'css/locks.css';
import { $ } from 'platform/page';

const LAYER = 'lock-layer';

/**
 * Covers the app with the content, until the layer that it answers is removed. The layer is a modal dialog, so all
 * that lies beneath it, or comes later, is out of reach of pointers, the keyboard and screen readers.
 */
export function showLockLayer($content: JQuery): JQuery {
  const layer = Object.assign(document.createElement('dialog'), { className: LAYER, tabIndex: -1 });
  const show = () => {
    layer.showModal();
    // A button that had the focus would be pressed by the Enter that submits.
    layer.focus();
  };
  layer.setAttribute('closedby', 'none');
  // Browsers that don't know that attribute let Escape close any dialog.
  layer.onclose = () => layer.isConnected && show();
  const $layer = $(layer).append($content).appendTo(document.body);
  show();
  return $layer;
}

/** Whether a lock covers the app. */
export function isLocked(): boolean {
  return document.querySelector(`.${LAYER}`) !== null;
}
