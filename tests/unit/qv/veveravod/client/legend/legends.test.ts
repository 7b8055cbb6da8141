/*
 * Reads the legends of charts and comparisons as the texts a user would see, with data from the
 * shop document extended by a ratio field and three charts. The read helper opens that document
 * and returns the metadata for a legend's constructor together with the content to set on it. The
 * tests show the legend and poll, since its lists fill in later. Some of them change the content
 * before it is set, to reach cases that the shop's own figures do not have.
 */
import type { DescriptionSource } from 'engine/format/description';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { OrlaniData } from 'qv/data/orlani-data';
import { ChartLegendViewController } from 'qv/veveravod/client/legend/chart-legend-view-controller';
import { ComparisonLegendViewController } from 'qv/veveravod/client/legend/comparison-legend-view-controller';
import { LegendList } from 'qv/veveravod/client/legend/legend-screen';
import { useDeviceHost } from 'support/device';
import { shop } from 'support/document-fixtures';
import { openDocument } from 'support/documents';
import { showScreen, tapText, textsOf } from 'support/option-screens';
import { loadStrings } from 'support/strings';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';

const CHARTS: NonNullable<DescriptionSource['dataObjects']> = [
  { id: 'pie', type: 'CHART', chartType: 'PIE_CHART', dimensions: ['region'], measures: ['sales'] },
  {
    id: 'points',
    type: 'CHART',
    chartType: 'BUBBLE_CHART',
    dimensions: ['region'],
    measures: ['sales', 'share', 'plan'],
  },
  { id: 'parts', type: 'CHART', chartType: 'PIE_COMPARE', measures: ['sales', 'share', 'plan'] },
];

async function read(id: string) {
  const { fields, dataObjects = [] } = shop().description;
  const share = { id: 'share', name: 'Share', of: 'sales', per: 'plan', format: '0%' };
  const fixture = shop({ fields: [...fields, share], dataObjects: [...dataObjects, ...CHARTS] });
  const { reportID, widgetMetadata } = await openDocument(fixture);
  const data = await OrlaniData.getDataAtNode(reportID, id);
  // The data object is the very one held by the metadata, so a change made to it by a test or a
  // legend is seen through both.
  return { widgetMetadata, content: { data, dataObject: widgetMetadata.dataObjects[id] } };
}

useDeviceHost();
beforeAll(() => loadStrings());

test('picking a series announces it, and rebuilds the values and the preview', async () => {
  const { widgetMetadata, content } = await read('trend');
  // This indicator gives the preview its trend, from the first month to the last.
  Object.assign(content.dataObject ?? {}, { indicators: [{ calculationOriginIndex: 0 }] });
  const changed = vi.fn();
  const legend = setProperties(new ChartLegendViewController({ widgetMetadata }), content, { preview: true });
  showScreen(legend.on('propertyChange', (_event, change) => changed(change)));
  await expect.poll(() => textsOf('.trends-view article')).toEqual(['From Jan 2025', 'To Feb 2025']);
  await expect.poll(() => textsOf('.data-legend article')).toEqual(['Jan 2025 $65', 'Feb 2025 $98']);

  await tapText('Plan');
  await expect.poll(() => textsOf('.data-legend article')).toEqual(['Jan 2025 $70', 'Feb 2025 $85']);
  // Picking Plan must raise a single change, so setting the content and showing the legend may not
  // raise any. The choice is also written to the data object, as the next check shows.
  expect(changed.mock.calls).toMatchObject([[{ path: 'selectedSeriesIndex', value: 1 }]]);
  expect(content.dataObject?.labelSeries).toBe(1);
});

test('a legend opens with the first series that its row has, and announces no choice', async () => {
  const { widgetMetadata, content } = await read('trend');
  const [month, sales, plan] = content.data.fields;
  // Sales gets a copy with no value in either month, and the loaded data stays as it was. The
  // legend then has to pass over series 0 and open with Plan.
  const data = { ...content.data, fields: [month, { ...sales, values: [null, null] }, plan] };
  const changed = vi.fn();
  const legend = setProperties(new ChartLegendViewController({ widgetMetadata }), content, { data });
  showScreen(legend.on('propertyChange', changed));
  await expect.poll(() => textsOf('.data-legend article')).toEqual(['Jan 2025 $70', 'Feb 2025 $85']);
  expect(changed).not.toHaveBeenCalled();
});

test('a list of two years’ weeks shows every one of them', async () => {
  const titles = Array.from({ length: 104 }, (_, index) => `Week ${index + 1}`);
  const list = new LegendList(
    'data-legend',
    titles.map((title) => ({ title })),
  );
  // The list stands in the page without a screen around it, so the test has to ask for its layout
  // and remove it afterwards.
  document.body.append(list.el);
  onTestFinished(() => void list.destroy().$el.remove());
  list.invalidateLayout();
  await expect.poll(() => textsOf('.data-legend article')).toEqual(titles);
});

test('a pie lists its slices in colours of their own, and no table', async () => {
  const { widgetMetadata, content } = await read('pie');
  showScreen(setProperties(new ChartLegendViewController({ widgetMetadata }), content));
  await expect.poll(() => textsOf('.legend article')).toEqual(['North $43', 'South $120']);
  const colors = [...$('.label-color')].map((swatch) => getComputedStyle(swatch).backgroundColor);
  // Two slices and the transparent colour make three different entries. A swatch without a colour,
  // or two swatches of the same one, would lower the count.
  expect(new Set([...colors, 'rgba(0, 0, 0, 0)']).size).toBe(3);
});

// Sales and plan are written as money and share as a percentage. For North that is 43 / 60, or
// 72%, and for South 120 / 95, or 126%.
test('each coordinate of a bubble is written in its own format', async () => {
  const { widgetMetadata, content } = await read('points');
  showScreen(setProperties(new ChartLegendViewController({ widgetMetadata }), content));
  await expect
    .poll(() => textsOf('.data-legend article'))
    .toEqual(['North $43 / 72% / $60', 'South $120 / 126% / $95']);
});

// Plan, the last measure, is the target and stays in the list whichever slice is picked. The share
// of the whole shop is 163 / 155, rounded to 105%.
test.each([
  { selectedSeriesIndex: 0, slice: 'Sales $163' },
  { selectedSeriesIndex: 1, slice: 'Share 105%' },
])('a pie against a target lists the picked slice, $slice, and the target', async ({ selectedSeriesIndex, slice }) => {
  const { widgetMetadata, content } = await read('parts');
  showScreen(setProperties(new ChartLegendViewController({ widgetMetadata }), { ...content, selectedSeriesIndex }));
  await expect.poll(() => textsOf('.data-legend article')).toEqual([slice, 'Plan $155']);
});

// The variance is divided by the size of the target: 8 / 155 gives 5,16%, and -100 / 200 gives
// -50%, where dividing by -200 would turn the sign. A target of 0 has no percentage and reads "-",
// while the alert still follows the variance of 200.
test.each([
  { values: [163, 155], texts: ['Sales $163', 'Plan $155', 'Var $8', 'Var % +5,16%'], alert: 'good' },
  { values: [-300, -200], texts: ['Sales -$300', 'Plan -$200', 'Var -$100', 'Var % -50%'], alert: 'bad' },
  { values: [200, 0], texts: ['Sales $200', 'Plan $0', 'Var $200', 'Var % -'], alert: 'good' },
])('a comparison of $values reads $texts', async ({ values, texts, alert }) => {
  const { widgetMetadata, content } = await read('toPlan');
  // Every field keeps its format but gets one value of its own and a decimal comma.
  const fields = content.data.fields.map((field, index) => ({
    ...field,
    decimalSeparator: ',',
    values: [values[index]],
  }));
  const legend = new ComparisonLegendViewController({ widgetMetadata });
  showScreen(Object.assign(legend, content, { data: { fields } }));
  await expect.poll(() => textsOf('.legend article')).toEqual(texts);
  expect($('.legend .alertType').is(`.${alert}`)).toBe(true);
  // The alert's colour has to reach the row as an inline custom property, not just as a class
  // name.
  expect($('.legend .alertType')[0].style.getPropertyValue('--row-color')).toMatch(/^rgb/);
});
