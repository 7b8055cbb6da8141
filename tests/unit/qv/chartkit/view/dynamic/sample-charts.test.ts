/*
 * Draws the charts of a sample dashboard from real records and checks that their texts can be
 * read. The document gives the configurations, one request fetches the data for their ids, and
 * each chart is then built, drawn, read and destroyed in turn.
 */
import { setProperties } from 'platform/set-properties';
import { DynamicChart } from 'qv/chartkit/view/dynamic/DynamicChart';
import { ChartData } from 'qv/chartkit/view/dynamic/data/ChartData';
import { OrlaniData } from 'qv/data/orlani-data';
import { openDocument } from 'support/documents';
import { chartDef, textsOf } from 'support/dynamic-charts';
import { loadStrings } from 'support/strings';
import { expect, test } from 'vitest';

test('every chart of the sample dashboard draws from the engine’s record, with readable labels', async () => {
  await loadStrings();
  const { reportID, widgetMetadata } = await openDocument('ROVEN');
  const charts = widgetMetadata.stravelConfiguration.dataObjects.filter(({ type }) => type === 'CHART');
  const node = await OrlaniData.node(
    reportID,
    { id: 0 },
    charts.map(({ id }) => id),
  );
  // Without charts the loop below would pass without checking anything.
  expect(charts).not.toHaveLength(0);

  for (const configuration of charts) {
    const data = setProperties(new ChartData(), { data: node.data?.[configuration.id], configuration, widgetMetadata });
    const chart = new DynamicChart(chartDef(configuration.chartType ?? 'LINE_CHART'));
    // With transitions off, a direct validation draws the final state at once, so no frames are
    // needed.
    Object.assign(chart, { width: 380, height: 240, transitionsEnabled: false, data }).validate();
    const texts = textsOf(chart);
    chart.destroy();
    expect(texts.length, configuration.id).toBeGreaterThan(3);
    // Seven digits in a row mean a number that was neither grouped nor abbreviated.
    expect(texts.join(' '), configuration.id).not.toMatch(/NaN|\d{7}/);
  }
});
