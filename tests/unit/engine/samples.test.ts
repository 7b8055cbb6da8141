/*
 * Opens every catalog sample in a report and checks that what its configuration shows is backed by
 * data. The ids of the data objects go into two queries, one for a child node and one for a leaf,
 * and the fields that come back are compared with the definitions in the first data source.
 */
import { expect, test } from 'vitest';
import { packSample, SAMPLES } from '../../../samples/catalog';
import { open } from './harness';

test.each(Object.entries(SAMPLES))(
  'the %s sample has values and definitions for all that it shows',
  async (viewType, sample) => {
    const report = await open(packSample(sample));
    const { metadata, ...record } = await report.ask('document');
    const objects = metadata.configuration.dataObjects;
    const defined = metadata.dataSources[0].fields.map(({ id }) => id);
    expect(record.viewType).toBe(viewType);

    const query = { range: { location: 0, length: 1 }, dataObjects: objects.map(({ id }) => id) };
    const nodes = [...(await report.ask('children', query)).nodes, ...(await report.ask('leaves', query)).nodes];
    expect(nodes).toHaveLength(2);
    for (const { data = {} } of nodes) {
      for (const { id, series, chartType } of objects) {
        const { fields, children } = data[id];
        for (const field of children?.flatMap((child) => child.fields) ?? fields) {
          expect(defined).toContain(field.id);
          expect(
            field.values.some((value) => value !== null),
            `${id}: ${field.id}`,
          ).toBe(true);
        }
        // With children there is one series for each; a pie chart draws one per value, and
        // otherwise the first field is no series, so four fields need three.
        const drawn = children?.length ?? (chartType?.startsWith('PIE') ? fields[0].values.length : fields.length - 1);
        if (series) expect(series, id).toHaveLength(drawn);
      }
    }
  },
);

test('a sample comes out the same every time', () => {
  expect(Buffer.from(packSample(SAMPLES.KIRVO)).equals(packSample(SAMPLES.KIRVO))).toBe(true);
});
