/*
 * Loads its stylesheet and fills an HTML template from a creator record, or from an empty one if
 * no model is given.
 */
import 'css/shell/document-menus.css';
import type { CreatorRecord } from 'platform/engine-protocol/document';
import { View2 } from 'qv/ui/view2';
import headerTemplate from 'templates/qv/veveravod/client/contact-header-cell.html';

/** A person's name, position and organization. */
export class ContactHeaderCell extends View2 {
  constructor({ model = {} }: { model?: CreatorRecord } = {}) {
    super({ tmpl: headerTemplate, tmplModel: model });
  }
}
