import 'css/shell/screen-notice.css';
import { TemplateViewController } from 'qv/ui/template-view-controller';
import errorTemplate from 'templates/qv/storage/connection-error-view-controller.html';

/** Stands in for a server's contents while the device is offline, and asks for them once it is back online. */
export class ConnectionErrorViewController extends TemplateViewController {
  private readonly connectionWatch = new AbortController();

  constructor(retry: () => void) {
    super({ title: '', tmpl: errorTemplate });
    addEventListener('online', retry, { once: true, signal: this.connectionWatch.signal });
  }

  override destroy(): void {
    this.connectionWatch.abort();
    super.destroy();
  }
}
