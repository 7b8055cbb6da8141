/*
 * Builds, on the first read of `el`, the notice naming the browsers that can run the engine, and
 * keeps that element for later reads. The platform given at construction picks the requirements
 * that fill the markup, and the two links get their addresses afterwards.
 */
import 'css/launcher/product-name.css';
import 'css/launcher/unsupported-browser.css';
import { Deployment } from 'qv/api/deployment';
import { type LauncherPlatform, MIN_VERSION } from 'qv/veveravod/client/appService/browser-support';
import { LABELS } from 'qv/veveravod/client/appService/launcher-words';

const REQUIREMENTS = {
  browser: {
    name: LABELS.capableBrowser,
    suffix: '',
    versions: 'Chrome 60+, Safari 11+, Firefox 55+',
  },
  chrome: { name: 'Google Chrome', suffix: ' Browser', versions: `(version ${MIN_VERSION.chrome}+)` },
};

/** What the launcher shows in place of the client when the browser cannot run the engine. */
export class UnsupportedBrowserView {
  private element?: HTMLElement;

  constructor(private readonly _platform: LauncherPlatform) {}

  get el(): HTMLElement {
    this.element ??= this.build();
    return this.element;
  }

  private build(): HTMLElement {
    const { name, suffix, versions } = REQUIREMENTS[this._platform];
    // The suffix stays outside the link: for `chrome`, "Google Chrome" can be clicked and "
    // Browser" is plain text after it.
    const link = `<a target="_blank">${name}</a>${suffix}`;
    const element = document.createElement('div');
    element.className = 'unsupported-browser-view';
    element.innerHTML = `
      <h4 class="font-icon left orlani-icon" title="Orlani Zaderudar"><span></span><b aria-hidden="true">O&nbsp;</b></h4>
      <img src="image/veveravod/client/loader/viewer-laptop.png" width="480" height="280" alt="" />
      <h3>${LABELS.requires.replace('%', link)}</h3>
      <p>${LABELS.invitation} <small>${versions}</small></p>
      <div class="more">${LABELS.moreInfo} <a></a></div>`;
    // Document order tells the links apart: the one replacing `%` in the heading comes first, the
    // empty one below second. An anchor added before either would shift the addresses.
    const [download, site] = element.querySelectorAll('a');
    download.href = Deployment.browserDownloadURL;
    site.href = site.textContent = Deployment.siteURL;
    return element;
  }
}
