import 'css/host-browser.css';
import { showDeviceDialog } from 'host/device-dialog';
import { element } from 'host/element';
import { words } from 'host/words';

/** The in-app browser's window: a bar with the site's name and a close button, above everything that the app shows. */
export class BrowserSheet {
  /** Takes the sheet out of the page. */
  readonly remove: () => void;
  private readonly dialog = element('dialog', { className: 'host-browser' });
  private readonly content = element('div', { className: 'host-browser-content' });

  /** Without `onLeave` there is no bar and no way out: the page fills the screen until the app closes it. */
  constructor(site: string, onLeave?: () => void) {
    const { dialog } = this;
    if (onLeave) {
      const bar = element('header', {});
      bar.append(
        element('span', { textContent: site }),
        element('button', { textContent: words.close, onclick: onLeave }),
      );
      dialog.append(bar);
    }
    dialog.append(this.content);
    dialog.ariaLabel = site;
    dialog.setAttribute('closedby', onLeave ? 'closerequest' : 'none');
    // Browsers that don't know that attribute let Escape close any dialog.
    dialog.onclose = onLeave ?? (() => dialog.isConnected && dialog.showModal());
    this.remove = showDeviceDialog(dialog, onLeave);
  }

  /** Shows a frame, and that it is busy until its first page has loaded. */
  show(frame: HTMLIFrameElement): void {
    frame.ariaBusy = 'true';
    frame.addEventListener('load', () => frame.removeAttribute('aria-busy'), { once: true });
    this.content.replaceChildren(frame);
    frame.focus();
  }

  showUnreachable(): void {
    this.content.replaceChildren(element('p', { textContent: words.unreachable, role: 'alert' }));
  }

  /** Offers a link in place of a page. */
  showLink(href: string, onclick: () => void): void {
    this.dialog.classList.add('compact');
    const link = element('a', { href, target: '_blank', textContent: words.openOutside, onclick });
    this.content.replaceChildren(link);
    link.focus();
  }
}
