import type { EmailComposer, EmailDraft } from 'platform/native/plugins';

const BLOCK_ELEMENTS = 'p, div, h1, h2, h3, h4, h5, h6, li, tr';
const ATTACHMENT = /^base64:(.+?)\/\/(.*)$/s;
const DOWNLOAD_LIFETIME_MS = 60_000;

/** The text of an HTML body, with its paragraphs and the addresses of its links. */
function toPlainText(html: string): string {
  const { body } = new DOMParser().parseFromString(html.replace(/\s+/g, ' '), 'text/html');
  for (const hidden of body.querySelectorAll('style, script')) hidden.remove();
  for (const lineBreak of body.querySelectorAll('br')) lineBreak.replaceWith('\n');
  for (const block of body.querySelectorAll(BLOCK_ELEMENTS)) block.after('\n\n');
  for (const link of body.querySelectorAll('a[href]')) {
    const address = link.getAttribute('href');
    if (link.textContent.trim() !== address) link.after(` (${address})`);
  }
  return body.textContent
    .replace(/ *\n */g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

function addressList(addresses: readonly string[] = []): string {
  return addresses.map((address) => encodeURIComponent(address).replaceAll('%40', '@')).join(',');
}

/** The draft as a "mailto:" link, which can carry neither HTML nor attachments. */
export function toMailtoLink({ to, cc, bcc, subject = '', body = '', isHtml }: EmailDraft): string {
  const fields = {
    cc: addressList(cc),
    bcc: addressList(bcc),
    subject: encodeURIComponent(subject),
    body: encodeURIComponent((isHtml ? toPlainText(body) : body).replace(/\r?\n/g, '\r\n')),
  };
  const query = Object.entries(fields).flatMap(([name, value]) => (value ? `${name}=${value}` : []));
  return `mailto:${addressList(to)}?${query.join('&')}`;
}

function follow(link: Partial<HTMLAnchorElement>): void {
  Object.assign(document.createElement('a'), link).click();
}

function offerDownload(attachment: string): void {
  const [, name, base64] = ATTACHMENT.exec(attachment) ?? [];
  if (!name) throw new Error('An attachment must be "base64:", a file name, "//" and the content.');
  const href = URL.createObjectURL(new Blob([Uint8Array.from(atob(base64), (byte) => byte.charCodeAt(0))]));
  follow({ href, download: name });
  setTimeout(() => URL.revokeObjectURL(href), DOWNLOAD_LIFETIME_MS);
}

/** Hands a draft to the user's mail program. Attachments are downloaded, for the user to add. */
export const emailComposer: EmailComposer = {
  open(draft) {
    for (const attachment of draft.attachments ?? []) offerDownload(attachment);
    follow({ href: toMailtoLink(draft) });
  },
};
