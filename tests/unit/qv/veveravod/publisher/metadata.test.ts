/*
 * Checks how stored metadata is read into a Document and written back, and how mappings onto a
 * cube turn into members, series and preview values. Some tests read a single source with read and
 * question it directly. The others go through design, which loads the metadata into the one shared
 * Document; ChartDataUtil and DataUtil are handed no document, so design has to run before they
 * are called. The fixtures are functions, so each use gets an object that no earlier reading has
 * touched.
 */
import type { MappingContextRecord } from 'platform/engine-protocol/configuration';
import { Zaderudar } from 'qv/api/veveravod';
import { Operation } from 'qv/execution/operation';
import { ChartDataUtil } from 'qv/utils/chart-data-util';
import { DataUtil } from 'qv/utils/data-util';
import { Document } from 'qv/veveravod/publisher/document';
import { CubeMetadata } from 'qv/veveravod/publisher/metadata/cube-metadata';
import { read } from 'qv/veveravod/publisher/metadata/cube-parts';
import { FormattedMetadata } from 'qv/veveravod/publisher/metadata/formatted-metadata';
import { readMetadata, type StoredMetadata } from 'qv/veveravod/publisher/read-metadata';
import { describe, expect, test, vi } from 'vitest';

/**
 * The visible group G holds f1 and f3, the hidden one f2 and f4, so the two alternate in field
 * order. Only f2 is a STRING, which makes the hidden group mixed.
 */
const formatted = () => ({
  type: 'csv',
  structureType: 'formatted',
  fields: ['f1', 'f2', 'f3', 'f4'].map((id) => ({ id, dataType: id === 'f2' ? 'STRING' : 'NUMBER' })),
  fieldGroups: [
    { id: 'g', name: 'G', fields: ['f1', 'f3'] },
    { id: 'h', name: '__hidden__', fields: ['f2', 'f4'] },
  ],
});

/**
 * Levels 1 to 3 share one hierarchy and level 4, with the attribute a, stands in another. The
 * property unknownToUs is there to show that reading and writing keep what the code has no use
 * for.
 */
const cube = () => ({
  type: 'olap',
  fields: [],
  attributes: [],
  measures: [
    { measureId: 'units', name: 'Units', dataType: 'NUMBER', unknownToUs: true },
    { measureId: 'sales', name: 'Sales', dataType: 'CURRENCY' },
  ],
  dimensions: [
    { name: 'Time', hierarchies: [{ levels: [{ dimensionId: 1 }, { dimensionId: 2 }, { dimensionId: 3 }] }] },
    {
      name: 'Place',
      hierarchies: [{ levels: [{ dimensionId: 4, attributes: [{ attributeId: 'a', name: 'Area' }] }] }],
    },
  ],
});

/**
 * The instance is shared between tests, so it is cleared of the previous design first. The flag is
 * assigned after the clearing, which might drop it, and before the metadata is read.
 */
function design(metadata: StoredMetadata, isTransactional: boolean): Document {
  const document = Document.getInstance();
  document.clear();
  document.assign({ isTransactional });
  readMetadata(document, metadata);
  return document;
}

describe('data sources', () => {
  test.each([
    { kind: 'formatted', stored: formatted, isTransactional: false },
    { kind: 'cube', stored: cube, isTransactional: true },
  ])('a $kind source goes back to the server as it came', ({ stored, isTransactional }) => {
    // The second source has nothing but an id, and must come through untouched beside the one that
    // is read.
    const document = design({ dataSources: [stored(), { id: 'inactive' }] }, isTransactional);
    expect(Document.writeExternal(document)).toEqual({ dataSources: [stored(), { id: 'inactive' }] });
  });

  test('fields outside visible groups are keys, and split the groups around them', () => {
    const source = read(FormattedMetadata, formatted());
    expect(source.fields.filter((field) => field.key).map((field) => field.id)).toEqual(['f2', 'f4']);
    // The groups follow the order of the fields: f1 is in G, f2 is a key, f3 is in G again and f4
    // is a key. G therefore appears twice, with a nameless group after each part.
    expect(source.getFieldsByFieldGroup().map(({ name }) => name)).toEqual(['G', '', 'G', '']);
    // A group of one data type answers with that type, a mixed group with false, and an unknown id
    // with undefined, so a caller must tell false from undefined.
    expect(['g', 'h', 'none'].map((id) => source.isFieldGroupHomogeneous(id))).toEqual(['NUMBER', false, undefined]);
  });

  test('a group finds its fields, and they it, whether an id is a number or its text', () => {
    const fieldGroups = [{ id: 'g', name: 'G', fields: ['1'] }];
    // The group names its field as the text '1' while the field's id is the number 1. Field 1 must
    // still be found in the group, and field 2, which is in none, must not count as a non-key
    // field.
    const source = read(FormattedMetadata, { fields: [{ id: 1 }, { id: 2 }], fieldGroups });
    expect([source.getFieldsInFieldGroupID('g'), source.nonKeyFields]).toEqual([[{ id: 1 }], [{ id: 1 }]]);
  });

  test('levels know their relatives and their attributes', () => {
    const source = read(CubeMetadata, cube());
    // The answer says what the first level is to the second: 1 is the PARENT of 2, and 3 a
    // DESCENDANT of 1. The text '2' serves as well as the number. Levels of different hierarchies
    // give NONE; for two unknown ids there is no answer, which join writes as nothing after the
    // last comma.
    const pairs = [
      [1, '2'],
      [2, 1],
      [1, 3],
      [3, 1],
      [1, 1],
      [1, 4],
      [8, 9],
    ];
    expect(pairs.map(([a, b]) => source.getLevelRelationship(a, b)).join()).toBe(
      'PARENT,CHILD,ANCESTOR,DESCENDANT,EQUAL,NONE,',
    );
    expect(source.getLevelForAttribute('a')?.id).toBe(4);
  });

  test('numbered data objects get uids, which their layout items and groups share', () => {
    // The id '12' is all digits and is replaced; 'x12' is not and stays. The layout item and the
    // GROUP follow the new uid because they refer to the data object. The MEASURE group keeps
    // '12', since its id only happens to be the same.
    const configuration = {
      hierarchy: [],
      dataObjects: ['12', 'x12'].map((id) => ({ id, type: 'CHART' as const })),
      roven: { items: [{ id: '12' }, { id: 'x12' }] },
      swipeGroups: ['GROUP', 'MEASURE'].map((type) => ({ id: '12', type, title: '' })),
    };
    // The configuration is changed in place, so the new ids are read from the object that was
    // passed in.
    design({ configuration }, false);
    const [uid, kept] = configuration.dataObjects.map(({ id }) => id);
    expect([uid.length, kept]).toEqual([36, 'x12']);
    expect([...configuration.roven.items, ...configuration.swipeGroups].map(({ id }) => id)).toEqual([
      uid,
      'x12',
      uid,
      '12',
    ]);
  });
});

/** What the server facade gives for an answer. */
const toOperation = <T>(answer: T) => new Operation<T>(() => answer).execute();

describe('mappings of a cube', () => {
  const measure = (id: string): MappingContextRecord => ({ type: 'MEASURE', id });
  // Refers to level 4 by the text '4' and picks two of its members, N and S. The filter type is in
  // lower case, and comes back in capitals after a round trip through series.
  const regions = {
    type: 'DIMENSION',
    id: '4',
    filters: [
      {
        type: 'equals',
        values: [
          { name: 'N', value: 'N' },
          { name: 'S', value: 'S' },
        ],
      },
    ],
  };

  test('preview one series per mapping and one value per category', async () => {
    design({ dataSources: [cube()] }, true);
    const series = [{ mappingContext: measure('units') }, { mappingContext: measure('sales'), axisAffinity: 1 }];
    const model = { type: 'CHART' as const, series, categoryAxis: { mappingContext: regions } };
    // Two series, each with a value for N and one for S.
    expect((await ChartDataUtil.mappingToData(model)).map((values) => values.length)).toEqual([2, 2]);
    // With sales, a CURRENCY, on affinity 1, units, a NUMBER, is offered affinity 0 alone.
    expect(ChartDataUtil.availableAffinitiesForSeries(model, series[0])).toEqual([0]);
  });

  test('a bubble chart of members with only its value axis mapped previews only y', async () => {
    design({ dataSources: [cube()] }, true);
    // Makes one series of each member, N and S; seriesToCategoryAxis below must put them together
    // again.
    const series = ChartDataUtil.categoryAxisToSeries(regions);
    const model = {
      type: 'CHART',
      chartType: 'BUBBLE_CHART',
      series,
      valueAxis: { mappingContext: measure('units') },
    } as const;
    // Each of the two series has a single point of x, y and size, where the unmapped x and size
    // are 0. A preview is thus possible although isMapped still says false.
    expect(await ChartDataUtil.mappingToData(model)).toEqual(Array(2).fill([[0, expect.any(Number), 0]]));
    expect(ChartDataUtil.isMapped(model)).toBe(false);
    expect(ChartDataUtil.seriesToCategoryAxis(series)).toEqual({
      ...regions,
      filters: [{ ...regions.filters[0], type: 'EQUALS' }],
    });
  });

  // A trusted EQUALS filter is taken at its word, 'gone' included, and asks nothing; an untrusted
  // one is checked against the server, which drops 'gone'. A count picks from the start of the
  // answer and stops at its end, so 5 of three members gives 3. Without a dimension id there are
  // no members and no question.
  test.each([
    { filters: undefined, members: 'N S W' },
    { filters: [{ type: 'EQUALS', values: [{ value: 'W' }, { value: 'gone' }] }], members: 'W gone', asks: false },
    { filters: [{ type: 'EQUALS', values: [{ value: 'W' }, { value: 'gone' }] }], trusting: false, members: 'W' },
    { filters: [{ type: 'best', count: 2 }], members: 'N S' },
    { filters: [{ type: 'WORST', count: 5 }], members: 'N S W' },
    { id: undefined, filters: [{ type: 'ALL' }], members: '', asks: false },
  ])('of the members N, S and W, %j chooses as many as it counts', async ({ members, asks = true, ...choice }) => {
    // Spreading choice copies a property even when it is undefined, so the last case really has no
    // id and does not fall back to 4.
    const { id: dimensionId, filters, trusting } = { id: 4, trusting: true, ...choice };
    const slot = { dimensionId, filters };
    const configuration = { hierarchy: [], dataObjects: [], filters: [] };
    // The document's id and the source's id are set because they are part of the questions that
    // the test expects.
    design({ dataSources: [{ ...cube(), id: 'source' }], configuration }, true).id = 'q1';
    const answer = ['N', 'S', 'W'].map((value) => ({ value }));
    const ask = vi.spyOn(Zaderudar.getInstance(), 'getDimensionMembers').mockReturnValue(toOperation([answer]));
    const count = vi.spyOn(Zaderudar.getInstance(), 'getDimensionMemberCount').mockReturnValue(toOperation(3));

    const found = await DataUtil.getMembersForDimensionSlotMapping(slot, trusting);
    expect(found.map(({ value }) => value).join(' ')).toBe(members);
    // The count is worked out separately from the list, and must agree with its length in each
    // case.
    expect(await DataUtil.getMemberCountForDimensionSlotMapping(slot, trusting)).toBe(found.length);
    // Joins the calls of both spies: one question for the list and one for the count, with the
    // same arguments, or none at all.
    const questions = [...ask.mock.calls, ...count.mock.calls];
    expect(questions).toEqual(Array(asks ? 2 : 0).fill([null, 'q1', 'source', 4, []]));
  });

  // A CUBE_AXIS needs at least one element, and here its measure and attribute are both known to
  // the cube. The FIELD with id '4' passes although the cube lists no fields.
  test.each<[MappingContextRecord, boolean]>([
    [{ type: 'FIELD', id: '4' }, true],
    [measure('gone'), false],
    [{ type: 'CUBE_AXIS', sets: [{ elements: [measure('units'), { attributeId: 'a', id: 'a' }] }] }, true],
    [{ type: 'CUBE_AXIS', sets: [{ elements: [] }] }, false],
  ])('%j is valid: %s', (context, isValid) => {
    design({ dataSources: [cube()] }, true);
    expect(DataUtil.isValidMappingContext(context)).toBe(isValid);
  });
});
