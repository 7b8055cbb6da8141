import type { ConfigurationRecord } from 'platform/engine-protocol/configuration';
import { SettingsViewController } from 'qv/ui/settings-view-controller';
import { clientText } from 'qv/utils/localization-string-handler';

/** The document's controller, as the screen sees it. */
export interface ColumnDelegate {
  readonly configuration: Pick<ConfigurationRecord, 'dataObjects' | 'columnDataObjects'>;
  /** The column that the current list shows. */
  readonly swipeID?: string;
}

/** Offers a list's columns, in the document's order of data objects. The choice is the model's "columnID". */
export class DorvanColumnViewController extends SettingsViewController<{ columnID?: string }> {
  constructor(options: { delegate: ColumnDelegate }) {
    if (!options?.delegate) throw 'Missing option: delegate (widget view controller)';
    const { configuration, swipeID } = options.delegate;
    const { dataObjects, columnDataObjects = [] } = configuration;
    const offered = dataObjects.filter(({ id }) => columnDataObjects.some((column) => column.id === id));
    const choice = {
      key: 'columnID',
      type: SettingsViewController.TYPE_RADIO,
      titles: offered.map(({ title = '' }) => title),
      values: offered.map(({ id }) => id),
    };
    super({
      title: clientText('Columns'),
      classes: 'column-view-controller',
      groups: [{ type: SettingsViewController.TYPE_GROUP, items: [choice] }],
      model: { columnID: swipeID },
    });
  }

  get selectedID(): string | undefined {
    return this.model.columnID;
  }
}
