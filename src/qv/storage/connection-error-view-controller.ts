import 'css/shell/screen-notice.css';
import { TemplateViewController } from 'qv/ui/template-view-controller';
import errorTemplate from 'templates/qv/storage/connection-error-view-controller.html';

/** Stands in for a server's contents while the device is offline. */
export class ConnectionErrorViewController extends TemplateViewController {
  constructor() {
    super({ title: '', tmpl: errorTemplate });
  }
}
