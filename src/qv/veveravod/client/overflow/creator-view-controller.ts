/*
 * Shows a contact record as a settings screen, with a header cell first and a group of phone and
 * e-mail rows below. The constructor builds both once from the record. The header is created here,
 * so it is also destroyed here.
 */
import type { CreatorRecord } from 'platform/engine-protocol/document';
import { SettingsViewController } from 'qv/ui/settings-view-controller';
import { getString } from 'qv/utils/localization-string-handler';
import { ContactHeaderCell } from 'qv/veveravod/client/contact-header-cell';

const { TYPE_GROUP, TYPE_GROUP_VIEW, TYPE_TITLE } = SettingsViewController;

/** The contact details of a document's author. */
export class CreatorViewController extends SettingsViewController {
  readonly contact: CreatorRecord;
  private readonly header: ContactHeaderCell;

  constructor({ model = {} }: { model?: CreatorRecord } = {}) {
    // The settings model is a shallow copy, so replacing one of its fields leaves the record in
    // `contact` as it was.
    super({
      model: { ...model },
      title: getString('veveravod_client.Creator'),
      classes: 'veveravod-detail-view analytics-details-view-controller',
    });
    this.contact = model;
    this.header = new ContactHeaderCell({ model });
    // A record with only an e-mail gives one row. With neither detail the list is empty, and the
    // group is left out below.
    const items = [
      ...(this.phoneNumber ? [{ type: TYPE_TITLE, title: getString('main'), key: 'phoneNumber', readonly: true }] : []),
      ...(this.email ? [{ type: TYPE_TITLE, title: getString('work'), key: 'email' }] : []),
    ];
    this.groups = [
      { type: TYPE_GROUP_VIEW, el: this.header.el },
      ...(items.length ? [{ type: TYPE_GROUP, items }] : []),
    ];
  }

  get email(): string | undefined {
    return this.contact.email;
  }

  get phoneNumber(): string | undefined {
    return this.contact.phoneNumber;
  }

  override destroy(): void {
    this.header.destroy();
    super.destroy();
  }
}
