import 'css/host-browser.css';
import { element } from 'host/element';

/** The browser belongs to the device, and so do its words. */
const WORDS: Record<string, [close: string, unreachable: string, openOutside: string]> = {
  en: ['Close', 'The page cannot be reached.', 'Continue in the browser'],
  de: ['Schließen', 'Die Seite ist nicht erreichbar.', 'Im Browser fortfahren'],
  es: ['Cerrar', 'No se puede acceder a la página.', 'Continuar en el navegador'],
  fr: ['Fermer', 'La page est inaccessible.', 'Continuer dans le navigateur'],
  it: ['Chiudi', 'Impossibile raggiungere la pagina.', 'Continua nel browser'],
  ja: ['閉じる', 'ページにアクセスできません。', 'ブラウザで続ける'],
  ko: ['닫기', '페이지에 연결할 수 없습니다.', '브라우저에서 계속'],
  pt: ['Fechar', 'Não é possível acessar a página.', 'Continuar no navegador'],
  ru: ['Закрыть', 'Страница недоступна.', 'Продолжить в браузере'],
  tr: ['Kapat', 'Sayfaya ulaşılamıyor.', 'Tarayıcıda devam et'],
  zh: ['关闭', '无法访问该页面。', '在浏览器中继续'],
};

const [CLOSE, UNREACHABLE, OPEN_OUTSIDE] = WORDS[navigator.language.split('-')[0]] ?? WORDS.en;

/** The in-app browser's window: a bar with the site's name and a close button, above everything that the app shows. */
export class BrowserSheet {
  private readonly dialog = element('dialog', { className: 'host-browser' });
  private readonly content = element('div', { className: 'host-browser-content' });
  private readonly listeners = new AbortController();

  /** Without `onLeave` there is no bar and no way out: the page fills the screen until the app closes it. */
  constructor(site: string, onLeave?: () => void) {
    const { dialog } = this;
    if (onLeave) {
      const bar = element('header', {});
      bar.append(element('span', { textContent: site }), element('button', { textContent: CLOSE, onclick: onLeave }));
      dialog.append(bar);
    }
    dialog.append(this.content);
    dialog.ariaLabel = site;
    dialog.setAttribute('closedby', onLeave ? 'closerequest' : 'none');
    dialog.onclose = onLeave ?? null;
    // To the app's popovers, a press in here would be a press outside them.
    for (const type of ['mousedown', 'touchstart']) dialog.addEventListener(type, (event) => event.stopPropagation());

    const onBack = (event: Event) => {
      event.stopPropagation();
      onLeave?.();
    };
    addEventListener('backbutton', onBack, { capture: true, signal: this.listeners.signal });
    document.body.append(dialog);
    dialog.showModal();
  }

  show(frame: HTMLIFrameElement): void {
    this.content.replaceChildren(frame);
    frame.focus();
  }

  showUnreachable(): void {
    this.content.replaceChildren(element('p', { textContent: UNREACHABLE, role: 'alert' }));
  }

  /** Offers a link in place of a page. */
  showLink(href: string, onclick: () => void): void {
    this.dialog.classList.add('compact');
    const link = element('a', { href, target: '_blank', textContent: OPEN_OUTSIDE, onclick });
    this.content.replaceChildren(link);
    link.focus();
  }

  remove(): void {
    this.listeners.abort();
    this.dialog.remove();
  }
}
