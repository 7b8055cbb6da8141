import 'css/launcher/product-name.css';
import 'css/launcher/unsupported-browser.css';
import { Deployment } from 'qv/api/deployment';
import { type LauncherPlatform, MIN_VERSION } from 'qv/veveravod/client/appService/browser-support';

const REQUIREMENTS = {
  browser: {
    name: 'a browser that supports WebAssembly',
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
    const element = document.createElement('div');
    element.className = 'unsupported-browser-view';
    element.innerHTML = `
      <h4 class="font-icon left orlani-icon" title="Orlani Zaderudar"><span></span><b aria-hidden="true">O&nbsp;</b></h4>
      <img src="image/veveravod/client/loader/viewer-laptop.png" width="480" height="280" alt="" />
      <h3>This Orlani View Requires <a target="_blank">${name}</a>${suffix}</h3>
      <p>View samples and access all of your Orlani content from your browser <small>${versions}</small></p>
      <div class="more">More info <a></a></div>`;
    const [download, site] = element.querySelectorAll('a');
    download.href = Deployment.browserDownloadURL;
    site.href = site.textContent = Deployment.siteURL;
    return element;
  }
}
