/*
 * Chooses a legend screen by the type of the column's data object and fills it with one row's
 * data. Comparisons get a legend that reports nothing back. Other types get a chart legend that
 * starts from the column's selected series and stays linked to the column through a listener.
 */
import type { DataRecord } from 'platform/engine-protocol/data';
import { setProperties } from 'platform/set-properties';
import { DataObjectTypes } from 'qv/data/data-object-types';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import type { ViewController } from 'qv/ui/view-controller';
import { ChartLegendViewController } from 'qv/veveravod/client/legend/chart-legend-view-controller';
import { ComparisonLegendViewController } from 'qv/veveravod/client/legend/comparison-legend-view-controller';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import type { SwipeColumn } from 'qv/widgets/dorvan/swipe-column';

/**
 * The screen that explains a column by the data of one row, the `subject`. The series chosen in a chart's legend goes to
 * every row.
 */
export function legendFor(
  column: SwipeColumn,
  data: DataRecord,
  subject: string,
  widgetMetadata: WidgetMetadata,
): ViewController {
  const { dataObject, selectedSeriesIndex } = column;
  if (dataObject.type === DataObjectTypes.COMPARE) {
    return setProperties(new ComparisonLegendViewController({ widgetMetadata }), { data, dataObject, subject });
  }
  const legend = new ChartLegendViewController({ widgetMetadata });
  Object.assign(legend, { data, dataObject, subject, selectedSeriesIndex, preview: true });
  // The listener is attached after the starting values are assigned, so filling the legend doesn't
  // write back to the column.
  return legend.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path }: PropertyChangeEvent) => {
    // Other property changes are ignored, because the column's setter redraws its rows and its
    // summary each time it is called.
    if (path === 'selectedSeriesIndex') column.selectedSeriesIndex = legend.selectedSeriesIndex;
  });
}
