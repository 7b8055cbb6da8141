// The developers' page: /dev.html?specimen=popover&skin=dark&language=de. Add "&bare" to hide its bar.
import 'css/base.css';
import 'dev/dev.css';
import type { Specimen } from 'dev/specimen';
import { ResourceManager } from 'qv/managers/resource-manager2';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

const SKINS = ['light', 'dark'];

/**
 * The glob yields functions that import a module when called, so only the chosen specimen is
 * loaded. "./specimens/popover.ts" is listed as "popover".
 */
const specimens = new Map(
  Object.entries(import.meta.glob<Specimen>('./specimens/*.ts')).map(([path, load]) => [
    path.replace(/^.*\/|\.ts$/g, ''),
    load,
  ]),
);
const query = new URLSearchParams(location.search);

/** A menu that reloads the page with another value of a query parameter. */
function chooser(parameter: string, values: string[], current: string): HTMLElement {
  const select = document.createElement('select');
  select.ariaLabel = parameter;
  select.append(...values.map((value) => new Option(value, value, false, value === current)));
  select.addEventListener('change', () => {
    // The other parameters stay in `query`, so choosing a skin keeps the specimen and the
    // language.
    query.set(parameter, select.value);
    location.search = query.toString();
  });
  return select;
}

async function loadStrings(language: string): Promise<void> {
  const resources = ResourceManager.getInstance();
  resources.localeChain = [language];
  resources.supportedLocales = ['en', language];
  try {
    await resources.load(['_root', 'veveravod_client']);
  } catch (error) {
    // The page goes on without the bundles, since a specimen can be shown with keys for texts.
    console.warn('The string bundles could not be loaded; keys are shown instead.', error);
  }
}

/** The default theme in the chosen skin, for what is drawn on canvases. */
async function loadTheme(skin: string): Promise<void> {
  const themes = ThemeManager.getInstance();
  const theme = await themes.getTheme();
  // Any skin other than "dark" gets the light theme here.
  theme.skin = skin === 'dark' ? ThemeManager.DARK_THEME : ThemeManager.LIGHT_THEME;
  themes.theme = theme;
}

const name = query.get('specimen') ?? 'icons';
const skin = query.get('skin') ?? SKINS[0];
document.body.classList.add(`qv-theme-${skin}`);

if (!query.has('bare')) {
  const bar = document.createElement('nav');
  bar.className = 'dev-bar';
  bar.append(chooser('specimen', [...specimens.keys()], name), chooser('skin', SKINS, skin));
  document.body.prepend(bar);
}

const holder = document.getElementById('holder');
const load = specimens.get(name);
// The bar is already in place, so after a mistyped name another specimen can still be picked.
if (!holder || !load) throw new Error(`There is no specimen "${name}".`);

// All of this must be ready before the specimen draws: a canvas does not repaint itself when a
// font or theme arrives late.
await Promise.all([
  loadTheme(skin),
  loadStrings(query.get('language') ?? 'en'),
  document.fonts.load('1em "Brenic Icons Thin"'),
]);
await (await load()).show(holder);
// Set only once `show` has finished, so a failure on the way leaves the page unmarked.
document.body.dataset.ready = 'true';
