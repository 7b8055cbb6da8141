// Writes the help pages in every language, with their icons and sketches inline.
import { cpSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { range } from 'es-toolkit';
import { LANGUAGES, type Language } from '../../src/platform/languages.ts';
import { BUTTONS, type Button, HELP_PAGES, type HelpPage, type HelpTexts, type Sketch } from '../help/help-pages.ts';
import { ICONS } from '../icons/icon-table.ts';
import { BOX, outlineOf } from '../icons/pictures.ts';

const PUBLIC = new URL('../../public/', import.meta.url);
const TEXTS = new URL('../help/texts/', import.meta.url);

interface Tip {
  heading: string;
  text: string;
  icon?: string;
}

/** All that a page needs of one language. */
interface Wording {
  language: Language;
  texts: HelpTexts;
  /** The app's own strings, of both bundles. */
  labels: Record<string, string>;
}

const SKIN_SCRIPT = `<script>
addEventListener('message', ({ data }) => {
  if (data === 'dark') document.querySelector('link').href = '../css/help-dark.css';
});
</script>`;

const box = (kind: string, x: number, y: number, width: number, height: number) =>
  `<rect class="${kind}" x="${x}" y="${y}" width="${width}" height="${height}" rx="1.5"/>`;

/** Each fills a phone's screen, from (8, 20) to (56, 104). */
const SKETCHES: Record<Sketch, string[]> = {
  dashboard: [
    box('quiet', 8, 20, 22, 18),
    box('quiet', 34, 20, 22, 18),
    ...[14, 24, 19, 32, 27].map((height, index) => box('bold', 8 + index * 10, 78 - height, 8, height)),
    box('quiet', 8, 84, 48, 18),
  ],
  grid: range(7).flatMap((row) => [
    box('quiet', 8, 22 + row * 12, 14, 6),
    box('quiet', 26, 22 + row * 12, 10, 6),
    box('bold', 40, 22 + row * 12, 16 - ((row * 5) % 11), 6),
  ]),
  list: range(6).flatMap((row) => [box('quiet', 8, 22 + row * 14, 30, 8), box('bold', 44, 22 + row * 14, 12, 8)]),
  tiles: [
    ...range(4).map((tile) =>
      box(tile ? 'quiet' : 'bold', 8 + (tile % 2) * 26, 20 + Math.floor(tile / 2) * 24, 22, 20),
    ),
    ...range(3).map((row) => box('quiet', 8, 72 + row * 11, 48, 6)),
  ],
};

function readWording(language: Language): Wording {
  const read = (file: URL) => JSON.parse(readFileSync(file, 'utf8'));
  const bundle = (name: string) => read(new URL(`i18n/${language}/${name}.json`, PUBLIC));
  const labels = { ...bundle('_root'), ...bundle('veveravod_client') };
  return { language, texts: read(new URL(`${language}.json`, TEXTS)), labels };
}

function renderTip({ heading, text, icon }: Tip): string {
  const [picture] = icon ? [ICONS[icon]].flat() : [];
  const glyph = picture
    ? `<svg viewBox="0 0 ${BOX} ${BOX}" aria-hidden="true"><path d="${outlineOf(picture).path}"/></svg>`
    : '';
  return `<section>${glyph}<h3>${heading}</h3><p>${text}</p></section>`;
}

function renderSection(heading: string, tips?: Tip[]): string {
  return tips ? `<section><h2>${heading}</h2>\n${tips.map(renderTip).join('\n')}</section>\n` : '';
}

function renderSections({ name = '', gestures, buttons, tabs }: HelpPage, { texts, labels }: Wording): string {
  const buttonTip = (button: Button): Tip => {
    const { icon, label } = BUTTONS[button];
    return { heading: label ? labels[label] : texts.library, text: texts.buttonTips[button], icon };
  };
  const gestureTips = gestures?.map((gesture) => texts.gestureTips[gesture]);
  const sections = [
    renderSection(texts.gestures, gestureTips),
    renderSection(texts.buttons, buttons?.map(buttonTip)),
    renderSection(texts.tabs, tabs?.map(buttonTip)),
  ];
  const refusal = { heading: texts.notAvailable, text: texts.unsupported.replace('%s', name) };
  return sections.join('') || renderSection(texts.about, [refusal]);
}

function renderPage(page: HelpPage, wording: Wording): string {
  const { language, texts } = wording;
  const name = page.name ?? texts.library;
  return `<!doctype html>
<html lang="${language}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${texts.title.replace('%s', name)}</title>
<link rel="stylesheet" href="../css/help.css">
<header>
<svg viewBox="0 0 64 116" aria-hidden="true"><rect class="phone" x="1" y="1" width="62" height="114" rx="10"/>
${box('quiet', 24, 8, 16, 3)}${SKETCHES[page.sketch].join('')}</svg>
<h1>${name}</h1>
</header>
${renderSections(page, wording)}${page.gestures ? SKIN_SCRIPT : ''}
`;
}

export function generate(): void {
  for (const language of LANGUAGES) {
    const folder = new URL(`help/${language}/`, PUBLIC);
    const wording = readWording(language);
    mkdirSync(new URL('ipad/', folder), { recursive: true });
    for (const [file, page] of Object.entries(HELP_PAGES)) {
      writeFileSync(new URL(`ipad/${file}.html`, folder), renderPage(page, wording));
    }
    if (language !== 'en') cpSync(new URL('help/en/css/', PUBLIC), new URL('css/', folder), { recursive: true });
  }
}
