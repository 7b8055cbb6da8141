// Part of the start pages themselves: when their first scripts cannot be loaded, nothing else is there to say so.
import { LOADING_FAILED } from 'qv/veveravod/client/appService/loading-failed';

/** The style sheets, and so the tokens, may be missing as well. */
const STYLE = `
  position: fixed;
  inset: calc(50% + 68px) 24px auto;
  margin: 0;
  color: var(--color-danger, #c22a21);
  font: 16px/1.3 var(--font-family, sans-serif);
  text-align: center;`;

function onError({ target }: Event): void {
  // The pages' own scripts are modules. The client runs without any other.
  if (!(target instanceof HTMLScriptElement) || target.type !== 'module') return;
  const message = document.createElement('p');
  message.textContent = LOADING_FAILED;
  message.style.cssText = STYLE;
  (document.getElementById('splash') ?? document.body).append(message);
}

// An element's "error" does not bubble.
addEventListener('error', onError, true);
