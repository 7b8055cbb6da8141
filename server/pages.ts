import { type Call, escapeMarkup, html, type Reply } from './http';
import { type Word, wordsFor } from './words';

/** The app's page that passes a link on to the running app. */
const LANDING_PAGE = '/open.html';

const STYLE = `
  :root { color-scheme: light dark; --accent: #0374b0; --line: light-dark(#c9ced6, #454b55); }
  * { box-sizing: border-box; }
  body { display: grid; place-items: center; min-height: 100vh; margin: 0; padding: 24px;
    font: 16px/1.45 -apple-system, 'Segoe UI', Roboto, system-ui, sans-serif;
    color: light-dark(#1b1f26, #eef0f3); background: light-dark(#fff, #17191d); }
  :lang(ja) { word-break: auto-phrase; }
  :lang(ko) { word-break: keep-all; }
  main { width: min(100%, 340px); }
  svg { display: block; margin-bottom: 20px; }
  h1 { margin: 0 0 4px; font-size: 24px; font-weight: 650; line-height: 1.25; text-wrap: balance; }
  p { margin: 0 0 24px; color: light-dark(#5b6370, #a4abb6); }
  [role=alert] { margin: 0 0 16px; color: light-dark(#c0271d, #ff8f85); }
  label { display: block; margin-bottom: 16px; font-size: 14px; font-weight: 550; }
  input, .button { width: 100%; height: 44px; border-radius: 10px; font: inherit; font-size: 16px; }
  input { margin-top: 6px; padding: 0 12px; border: 1px solid var(--line); font-weight: 400; color: inherit; background: none; }
  .button { display: grid; place-items: center; margin-top: 24px; border: 0; font-weight: 600; color: #fff;
    background: var(--accent); text-decoration: none; cursor: pointer; }
  :focus-visible { outline: 2px solid var(--accent); outline-offset: 1px; }
  input:focus-visible { outline-offset: -1px; }
  @media (height < 460px) { svg, h1 + p { display: none; } body { padding-block: 12px; } h1 { margin-bottom: 12px; } }`;

const MARK = `<svg width="44" height="44" viewBox="0 0 44 44" aria-hidden="true">
  <rect width="44" height="44" rx="11" fill="#0380c2"/>
  <path d="M13 14h10m-10 8h18m-18 8h5" stroke="#fff" stroke-width="5" stroke-linecap="round"/></svg>`;

function page(language: string, title: string, lead: string, content = ''): string {
  return `<!doctype html><html lang="${language}"><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeMarkup(title)}</title><style>${STYLE}</style>
<main>${MARK}<h1>${escapeMarkup(title)}</h1><p>${escapeMarkup(lead)}</p>${content}</main></html>`;
}

/** A page that only says something. */
export function messagePage(call: Call, title: Word, message: Word, status = 200): Reply {
  const words = wordsFor(call);
  return html(page(words.language, words[title], words[message]), status);
}

/** A user name and password form that posts to its own address. */
export function signInPage(call: Call, lead: string, userName: string, failed: boolean): Reply {
  const words = wordsFor(call);
  const form = `<form method="post">
    ${failed ? `<p role="alert">${words.wrong}</p>` : ''}
    <label>${words.userName}<input name="username" value="${escapeMarkup(userName)}" autocomplete="username"
      autocapitalize="none" required ${userName ? '' : 'autofocus'}></label>
    <label>${words.password}<input name="password" type="password" autocomplete="current-password" required
      ${userName ? 'autofocus' : ''}></label>
    <button class="button">${words.signIn}</button></form>`;
  return html(page(words.language, words.signIn, lead, form));
}

/**
 * The last page of a sign-in. A web page cannot see a redirect to the app's own scheme, so the address is handed
 * over: whole to the frame's parent, as its query to an opener, and as a plain redirect inside a native shell.
 * Messages go to this origin only.
 */
export function handOverPage(call: Call, address: string, headers: Record<string, string> = {}): Reply {
  const words = wordsFor(call);
  const script = `<script data-address="${escapeMarkup(address)}">
    const { address } = document.currentScript.dataset;
    if (parent !== window) parent.postMessage({ type: 'orlani:navigate', url: address }, location.origin);
    else if (opener) opener.postMessage(address.split('?')[1], location.origin);
    else location.replace(address);
  </script>`;
  return html(page(words.language, words.oneMoment, words.returning, script), 200, headers);
}

/** The address at which a browser opens a link of the app's scheme. */
export function landingAddress(link: string): string {
  return `${LANDING_PAGE}#${encodeURIComponent(link)}`;
}

/** The page behind a share link. Anybody may see it, so it holds no more than the caller's address did. */
export function sharePage(call: Call, link: string): Reply {
  const words = wordsFor(call);
  const button = `<a class="button" href="${escapeMarkup(landingAddress(link))}">${words.open}</a>`;
  return html(page(words.language, words.shared, words.mayAsk, button));
}
