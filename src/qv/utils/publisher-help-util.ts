import { escape } from 'es-toolkit';
import { clientText, getString } from 'qv/utils/localization-string-handler';

/** How the older string library marks a key that has no text. */
const PLACEHOLDER_START = 't(';

/** Links to the help pages of the publishing side, whose addresses are localized texts. */
export const PublisherHelpUtil = {
  getHelpUrl(bundle: string, topic: string): string {
    const url = getString(`${bundle}.help.${topic.toLowerCase()}_url`);
    return url.startsWith(PLACEHOLDER_START) ? getString(`${bundle}.help.default_url`) : url;
  },

  /** The HTML of a round help button. */
  getVeveravodHelpButton(topic: string): string {
    const href = escape(PublisherHelpUtil.getHelpUrl('veveravod_publisher', topic));
    const name = escape(clientText('Help'));
    return `<a class="qv-button help font-icon help-icon center" href="${href}" target="_blank" aria-label="${name}"><span class="qv-icon"></span></a>`;
  },
};
