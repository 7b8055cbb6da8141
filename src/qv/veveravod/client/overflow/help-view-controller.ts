/*
 * Shows a static help page in an iframe, chosen by view type and by the language of the document.
 * The constructor works out the address and hands it to the template as its model. Once the
 * element exists, `initialize` wires up the frame for the Escape key and the dark skin.
 */
import 'css/shell/document-menus.css';
import { languageOf } from 'platform/languages';
import { ViewType } from 'qv/data/view-type';
import { Environment } from 'qv/environment/environment';
import { FilePaths } from 'qv/storage/file-paths';
import { isDarkSkin } from 'qv/styles/skin';
import { hearEscapeIn } from 'qv/ui/layers';
import { TemplateViewController } from 'qv/ui/template-view-controller';
import type { ViewControllerOptions } from 'qv/ui/view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import helpTemplate from 'templates/qv/veveravod/client/overflow/help-roven.html';

const DEFAULT_PAGE = 'helpRovens.html';

const PAGES = new Map<unknown, string>([
  [ViewType.GRAVO, 'helpGravo.html'],
  [ViewType.STRAVEL, 'helpFeldra.html'],
  [ViewType.ZOLTA, 'helpZolta.html'],
  [ViewType.MARLIX, 'helpMarlix.html'],
  [ViewType.DORVAN, 'helpDorvan.html'],
  [ViewType.NOVAR, 'helpNovarCompare.html'],
  [ViewType.QUENTO, 'helpQuento.html'],
  [ViewType.VESK, 'helpVesk.html'],
  [ViewType.TESSIM, 'helpTessim.html'],
  [ViewType.KIRVO, 'helpNovarCompare.html'],
]);

export interface HelpOptions extends ViewControllerOptions {
  viewType?: string | null;
  isPresented?: boolean;
}

/** An installed app keeps its pages in the folder "www"; a web server has them beside the start page. */
function addressOf(page: string): string {
  // If `languageOf` gives "de", the page for ZOLTA is "help/de/ipad/helpZolta.html".
  const path = `help/${languageOf(document.documentElement.lang)}/ipad/${page}`;
  // The prefix test covers both "http:" and "https:".
  const isInstalled = !Environment.isChrome() && !location.protocol.startsWith('http');
  return isInstalled ? FilePaths.relativeToAbsolute(`www/${path}`) : path;
}

/** The tips for a view type, in a frame. */
export class HelpViewController extends TemplateViewController<{ sourceUrl: string }> {
  constructor({ viewType, ...options }: HelpOptions = {}) {
    // A view type that is null, missing or not in the map gets the default page.
    const sourceUrl = addressOf(PAGES.get(viewType) ?? DEFAULT_PAGE);
    super({ ...options, title: getString('Help'), tmpl: helpTemplate, model: { sourceUrl } });
  }

  override initialize(): void {
    const frame = this._$el?.find('iframe')[0];
    if (!frame) return;
    hearEscapeIn(frame);
    // Posted only after loading, because a message sent earlier would find no listener in the
    // page.
    frame.onload = () => {
      if (isDarkSkin()) frame.contentWindow?.postMessage('dark', '*');
    };
  }
}
